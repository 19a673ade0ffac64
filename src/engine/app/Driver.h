// Plays a program from a script, one command a line, without a display and as fast as it can. The program runs in a
// process of its own, on a clock that moves with its frames.
//
//     start size=640x1136 seed=7
//     until PlayButton 10
//     tap PlayButton
//     shot level.png
//
// `drive` without a script prints all commands; `drive -` plays what is typed.
#pragma once

#include <filesystem>
#include <functional>
#include <iosfwd>
#include <span>
#include <string>

#include "engine/app/Launch.h"
#include "engine/base/DateTime.h"

namespace engine::Driver {

using Words = std::span<const std::string>;

// A command that runs inside the program. It answers what to print, and throws when it fails. Rooms add their own
// before the script starts.
void Register(const std::string& name, const std::string& usage, std::function<std::string(Words)> run);

// Work that a frame should wait for a little, such as open requests, so that runs repeat.
void AddWaiting(std::function<bool()> isBusy);

constexpr double FrameLength = 1.0 / 60;
// One frame, or as many as the engine time needs; for commands that wait.
void RunFrames(double seconds = FrameLength);

// What the answer to a tap says where something else has caught it. Until the next tap, a command that fails names this
// one, too.
constexpr const char* CaughtBy = ", caught by ";

// What a frame has cost, in seconds of the processor and without the graphics card, and when it came.
struct Frame {
    double cost = 0, time = 0;
};
// The slowest since the last call.
Frame TakeSlowestFrame();

// Puts the program's wall clock to that moment; it goes on from there, also in the next run.
void SetNow(DateTime now);
// The player sets the wall clock so much ahead of the true time, until the program ends.
void SetClockAhead(TimeSpan ahead);

// The words of a line; "quoted words" may hold blanks, \" and \n. A # begins a comment.
std::vector<std::string> SplitLine(const std::string& line);

// Makes the program for a run; destroying what it answers quits it properly.
using MakeProgram = std::function<std::shared_ptr<void>(const Launch&)>;

// Runs a script. Prints what it does, and the line and reason of the first command that fails. Answers whether all
// went well.
// A script named `Typed` comes from somebody who goes on after a mistake.
constexpr const char* Typed = "-";
bool Run(std::istream& script, const std::string& scriptName, const MakeProgram& makeProgram);
// The list of commands.
std::string Usage();

}  // namespace engine::Driver
