// The heart of the program: what happens in a frame, in which order. Rooms add their steps; each step has a guard.
//
// A frame: events, fixed steps (0.02 s each, at most 5), frame step, routines, tweens, draw, end of frame.
#pragma once

#include <functional>
#include <string>

#include "engine/base/Life.h"

namespace engine::MainLoop {

enum class Stage {
    Events,  // input has been read; answers of jobs and requests come in
    FixedStep,
    FrameStep,  // components and the application
    Routines,
    Tweens,
    Draw,        // fill the draw lists and draw them
    EndOfFrame,  // the picture stands
    Pause,       // minimised, or the phone left the program
    Resume,
    Quit,  // once, before the program ends; also on SIGTERM
};

// Steps of one stage run by `order`, equal ones in the order they were added. Answers an id for Remove.
int Add(Stage stage, int order, std::string name, std::function<void()> step);
void Remove(int id);

// One frame of that many seconds. The window's loop calls it; so does a test, without any window.
void RunFrame(double seconds);
// Runs the steps of Draw once more, in the frame that has just been run.
void Redraw();
// Runs the steps of Pause or Resume, once for each change.
void SetPaused(bool paused);
bool IsPaused();

// The game stands still: from now on a frame is only drawn, after it has read the input and run that step, until GoOn.
// The engine's time stands, too.
void StandStill(std::function<void()> step);
void GoOn();
bool StandsStill();

// Asks the program to end after this frame; then the steps of Quit run.
void RequestQuit();
bool QuitRequested();
// The player closes the window: the same, unless he is asked first.
void Close();
// Whoever has something to ask him then answers true, and requests the end himself.
void SetCloseQuestion(Callback<bool()> asks);
// Runs the steps of Quit, once.
void RunQuit();

// Frames a second that the window aims at; 60 at the start.
void SetTargetFrameRate(int framesPerSecond);
int TargetFrameRate();
// Half as many will do before the next frame, which shows nothing new but scenery.
void TakeTime();

// Forgets all steps and states; for tests.
void Reset();

}  // namespace engine::MainLoop
