// Shows what windows can be made of: showcase [size=1080x1920 …] opens a window, showcase SCRIPT plays a script on it.
#include <fstream>
#include <iostream>

#include "engine/app/Driver.h"
#include "engine/app/Input.h"
#include "engine/app/Program.h"
#include "engine/base/Place.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Button.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Motion.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Scene.h"
#include "engine/scene/ScrollView.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Toggle.h"

namespace {

using namespace engine;

// Builds a window with three pages from templates and ties actions to its controls. The handlers
// look up objects by name, so the names here and in the templates must agree. Many of them keep
// `this`, so the object may not move once it is built.
class Showcase {
public:
    // The order counts: the scene comes with m_program, the window is placed in it, and the
    // methods called last need both window and map.
    Showcase(const Launch& launch, bool hidden)
        : m_program({"Showcase", "showcase", InProject("assets"), InBuild("assets"), hidden}, launch) {
        m_window = Templates::Instantiate("UIPrefab/Showcase", Scene::FindAny("UIRoot/CenterAnchor"));
        if (!m_window) throw Error("the showcase's template is missing");
        m_map = Templates::Instantiate("UIPrefab/ShowcaseMap");
        ConnectPages();
        ConnectWidgets();
        ConnectMotions();
        MakeMap();
        ConnectEffects();
    }

    void Run() { m_program.Run(); }

private:
    void ConnectPages() {
        // Each word gives two names: "Widgets" leads to "WidgetsTab" and "WidgetsPage". The
        // handlers keep the bare pointer, which is fine for literals because they last as long as
        // the program.
        for (const char* page : {"Widgets", "Motion", "Camera"})
            m_window.Get<Toggle>(std::string(page) + "Tab")->SetChange([this, page](bool on) {
                m_window.Find(std::string(page) + "Page").SetActive(on);
                // Compared as text; comparing the two pointers would not be reliable. Only the
                // camera page goes on to swap the sky for the map.
                if (page != std::string_view("Camera")) return;
                m_map.SetActive(on);
                m_window.Find("Sky").SetActive(!on);
            });
        // The map is outside the window, so hiding the pages doesn't hide it.
        m_map.SetActive(false);
    }

    void ConnectWidgets() {
        const Ref<Label> count = m_window.Get<Label>("CountText");
        m_window.Get<Button>("CountButton")->SetClick([this, count] {
            ++m_taps;
            count->SetText(std::to_string(m_taps) + (m_taps == 1 ? " tap" : " taps"));
        });
        // Serves as the pattern: each copy is filled in first and made active last.
        const Object row = m_window.Find("Row");
        for (int i = 1; i <= 12; ++i) {
            const Object copy = row.CloneInPlace();
            const std::string name = "Player " + std::to_string(i);
            copy.SetName("Row" + std::to_string(i));
            // Six heads go round: rows 1 to 6 get Head1 to Head6 and row 7 starts again with
            // Head1.
            copy.Get<Sprite>("Head")->SetSprite("Head" + std::to_string((i - 1) % 6 + 1));
            copy.Get<Label>("Name")->SetText(name);
            // Builds the text from the kept name, not from the label, so repeated taps don't add
            // the words again.
            copy.Get<Button>("Greet")->SetClick([copy, name] { copy.Get<Label>("Name")->SetText(name + " waves"); });
            copy.SetActive(true);
        }
        // The rows get their places first, and then the list goes back to its beginning with all
        // of them laid out.
        m_window.Get<Grid>("Rows")->Reposition();
        m_window.Get<ScrollView>("List")->ResetPosition();
    }

    void ConnectMotions() {
        const Object flier = m_window.Find("Flier");
        // Read once, before anything moves. Every flight starts and ends here, so tapping during a
        // flight can't shift the place for good.
        const Vector3 home = flier.LocalPosition();
        m_window.Get<Button>("FlyButton")->SetClick([flier, home] {
            Motion::Path(flier,
                         {home, home + Vector3(140, 70), home + Vector3(280, -20), home + Vector3(420, 40), home}, 1.6f)
                .SetEase(Curve::EaseInOut())
                .Play();
        });
        m_window.Get<Button>("ShakeButton")->SetClick([flier] {
            Motion::Shake(flier, Motion::Property::Position, 0.6f, {20, 20, 0}, 15).Play();
        });
        m_window.Get<Button>("PunchButton")->SetClick([flier] {
            Motion::Punch(flier, Motion::Property::Scale, 0.6f, {0.6f, 0.6f, 0}).Play();
        });
        const Ref<ParticleSystem> confetti = m_window.Get<ParticleSystem>("Confetti");
        m_window.Get<Button>("ConfettiButton")->SetClick([confetti] { confetti->Play(); });
    }

    // Sets out the points of the map and answers taps on them.
    void MakeMap() {
        constexpr int Points = 5;
        const Object point = m_map.Find("Point");
        for (int i = 1; i <= Points; ++i) {
            const Object copy = point.CloneInPlace();
            copy.SetName("Stage" + std::to_string(i));
            // The points wind from side to side, 8 units apart in depth: the first is at x 7.1, z
            // -22, the last at x -5.6, z 10.
            copy.SetLocalPosition({8 * std::sin(i * 1.1f), 3, i * 8.0f - 30});
            copy.SetActive(true);
        }
        // Gestures arrive whatever page is open, so the handler itself drops those that began on
        // the interface or come while the map is hidden.
        Input::Gestures().SimpleTap.Add(Free([this](const Input::Gesture& gesture) {
            if (gesture.StartedOnUi || !m_map.IsActive()) return;
            // Sends a ray from the map's camera through the tapped place. Without a hit the
            // collider is empty, and it must be tested before its owner is asked for a name.
            const RayHit hit = RayCast(*m_map.Get<Camera>("MapCamera"), gesture.Position);
            m_window.Get<Label>("MapText")->SetText(hit.Collider ? "This is " + hit.Collider->Owner().Name() + "."
                                                                 : "Missed.");
        }));
    }

    void ConnectEffects() {
        const Object button = m_window.Find("EffectButton");
        const Ref<Camera> camera = m_map.Get<Camera>("MapCamera");
        // A button stands for a whole list, so one tap can put several effects on the camera, as
        // "Film" does with four.
        const std::vector<std::pair<const char*, std::vector<CameraEffect>>> effects{
            {"Blur", {BlurEffect{3, 0.5f}}},
            {"Focus", {RadialBlurEffect{0.15f, {0.5f, 0.5f}}}},
            {"Wave", {ShockWaveEffect{0.25f, {0.5f, 0.55f}}, ShockWaveEffect{0.1f, {0.3f, 0.3f}}}},
            {"Twirl", {TwirlEffect{{0.35f, 0.25f}, 140, {0.5f, 0.55f}}}},
            {"Shake", {ShakeEffect{15, 0.2f, 0.2f}}},
            {"Film", {BarsEffect{0.6f}, DepthOfFieldEffect{}, VignetteEffect{}, BloomEffect{0.8f}}},
        };
        // The list is gone when this method returns, so each handler keeps its own copy of the
        // name and the effects.
        for (const auto& [name, effect] : effects) {
            const Object copy = button.CloneInPlace();
            copy.SetName(std::string(name) + "Button");
            copy.Get<Label>("Text")->SetText(name);
            // A second tap ends it.
            copy.Get<Button>()->SetClick([this, camera, name = name, effect = effect] {
                // Tapping Blur twice sets "Blur" and then nothing. Tapping Twirl while Blur is on
                // goes straight to Twirl, since the camera's list is replaced, not added to.
                m_effect = m_effect == name ? "" : name;
                camera->Effects = m_effect.empty() ? std::vector<CameraEffect>() : effect;
            });
            copy.SetActive(true);
        }
        m_window.Get<Grid>("Effects")->Reposition();
    }

    // Declared first, so it exists before the objects below and outlives them.
    Program m_program;
    Object m_window, m_map;
    int m_taps = 0;
    // Name of the effect now on the camera, empty when there is none.
    std::string m_effect;
};

}  // namespace

int main(int argc, char** argv) {
    try {
        // Only a single argument that names an existing file counts as a script; anything else, a
        // mistyped file name included, is read as launch words.
        if (argc == 2 && std::filesystem::is_regular_file(argv[1])) {
            std::ifstream script(argv[1]);
            // The driver calls this with the launch it wants, and the showcase it gets is hidden.
            const auto make = [](const Launch& launch) { return std::make_shared<Showcase>(launch, true); };
            return Driver::Run(script, argv[1], make) ? 0 : 1;
        }
        const std::vector<std::string> words(argv + 1, argv + argc);
        // The temporary lives until the end of this statement, so the handlers' `this` holds for
        // the whole run.
        Showcase(Launch::Read(words), false).Run();
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "showcase: " << error.what() << std::endl;
        return 1;
    }
}
