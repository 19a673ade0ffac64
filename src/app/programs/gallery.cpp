// Shows the stored animations and the effects, for those who work on them:
//
//     gallery                      plays all of them, one after another, in a window
//     gallery StarFly Glow         plays these again and again
//     gallery --strip FILE.png …   writes a picture with a row for each, a frame every so many milliseconds
#include <algorithm>
#include <cstdio>

#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "anim/MergeAgileScriptableObject.h"
#include "anim/ParticleEffect.h"
#include "boardview/BoardScreen.h"
#include "core/GameObjectPool.h"
#include "core/Timer.h"
#include "engine/app/MainLoop.h"
#include "engine/app/Program.h"
#include "engine/base/Place.h"
#include "engine/base/Time.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Label.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/services/Files.h"
#include "engine/services/Picture.h"

namespace {

using engine::Object;
using engine::Vector3;

// Something to see for whatever has no picture of its own.
constexpr const char* Picture = "ItemInGame_Hammer";
// Both ends of the way that PlayAnimation gives to an animation that flies to a target.
constexpr Vector3 Start{-140, -160}, End{150, 170};

// Puts one thing after another on a stage, in one of two ways. Run fills m_names and lets Step
// choose what comes next; WriteStrip leaves m_names empty, calls Play itself and turns the frames
// by hand. Either way Step moves the timers, animations and effects once a frame.
class Gallery {
public:
    // The program is made first, in the initializer list, because the body looks up anchors in its
    // scene. The frame step keeps `this`, so the gallery must stay at its address while frames
    // run.
    explicit Gallery(bool hidden)
        : m_program({"Gallery", "gallery", engine::InProject("assets"), engine::InBuild("assets"), hidden}, Launch()) {
        BoardScreen::RegisterComponents();
        AgileManager::Init();
        m_stage = Object::Create("Stage", engine::Scene::FindAny("UIRoot/CenterAnchor"));
        m_stage.Add<engine::Panel>()->SetDepth(300);
        const Object back = Object::Create("Back", engine::Scene::FindAny("GameRoot/CenterAnchor"));
        back.Add<engine::Panel>();
        const auto color = back.Add<engine::Picture>();
        // A single opaque pixel, stretched to 2000 x 2000, gives a plain backdrop.
        color->SetTexture(std::make_shared<engine::Texture>(engine::Pixels{1, 1, {0x38, 0x46, 0x77, 0xff}}));
        color->SetSize({2000, 2000});
        const Object title = Object::Create("Title", m_stage);
        title.SetLocalPosition({0, 250});
        m_title = title.Add<engine::Label>();
        m_title->SetSize({600, 60});
        engine::MainLoop::Add(engine::MainLoop::Stage::FrameStep, 0, "gallery", [this] { Step(); });
    }
    // This body runs before the members are destroyed, so the animations and the pool are reset
    // while m_program still exists.
    ~Gallery() {
        AgileManager::Reset();
        GameObjectPool::Instance().Reset();
    }

    void Run(std::vector<std::string> names) {
        m_names = std::move(names);
        m_program.Run();
    }

    // Starts it and answers how long it is worth looking at.
    float Play(const std::string& name) {
        m_title->SetText(name);
        // Only effects are kept in m_last. One that never ends by itself would otherwise still be
        // seen behind the next name.
        if (m_last) m_last->Stop();
        const auto& merged = MergeAgileScriptableObject::Instance->Datas;
        // Merged animations are looked up first, then single ones, then effects, so a name found
        // in several places plays the first of these. A name found nowhere ends in PlayEffect,
        // which throws.
        if (std::any_of(merged.begin(), merged.end(), [&](const auto& one) { return one->name == name; })) {
            const auto builder = AgileManager::Mode4(name);
            builder->SetStartPos({}).Play();
            return builder->GetDuration();
        }
        if (AgileScriptableObject::Instance->GetAgileName(name) != nullptr) return PlayAnimation(name);
        return PlayEffect(name);
    }

    engine::Pixels Picture() { return engine::Renderer::Current()->ReadScreen(); }

private:
    // Static, because the initializer list calls it before any member exists. The fixed size keeps
    // the pictures larger than a cell of the strip.
    static engine::Launch Launch() {
        engine::Launch launch;
        launch.Width = 640;
        launch.Height = 1136;
        return launch;
    }

    // An animation that flies to a target shows its way; any other moves a picture where it stands.
    static float PlayAnimation(const std::string& name) {
        // The result is dereferenced unchecked: call this only for a name that GetAgileName knows,
        // as Play does.
        const auto& items = *AgileScriptableObject::Instance->GetDatas(name);
        const bool flies = std::any_of(items.begin(), items.end(), [](const auto& item) {
            return item->posData && item->posData->posType == TweenerData_Pos::MoveType::MoveToTarget;
        });
        const auto builder = AgileManager::Mode1(name);
        // Inside the class, Picture means the method above, so the constant needs the leading
        // colons.
        builder->Image(AgileAtlas::UISingle, ::Picture, {120, 120}).Depth(10);
        if (flies)
            builder->FromTo(Start, End);
        else
            builder->SetStartPos({});
        builder->Play();
        return builder->GetDuration();
    }

    float PlayEffect(const std::string& name) {
        const auto effect = m_effects.GetEffect<ParticleEffect>(name);
        if (!effect->EffectObj()) throw engine::Error("there is no animation or effect " + name);
        effect->SetTarget(m_stage, true).Play();
        m_last = effect;
        // Effects that report a very short time or none still get 0.9 seconds, enough to be
        // noticed and to spread over a strip.
        return std::max(effect->GetDuration(), 0.9f);
    }

    // Time moves on before a new name is started. With no names it returns before touching m_left,
    // which is how a strip is made without this method starting anything. m_left begins at 0, so
    // in a window the first frame starts the first name.
    void Step() {
        const double frame = engine::Time::FrameTime();
        Timer::Advance(frame);
        AgileManager::Update();
        m_effects.Update();
        if (m_names.empty() || (m_left -= frame) > 0) return;
        constexpr double Pause = 0.5;
        // The index wraps round: three names play as 0, 1, 2, 0 and so on. An effect that reports
        // 0.2 seconds is given 0.9 by PlayEffect and stays for 1.4 with the pause.
        m_left = Pause + Play(m_names[m_next++ % m_names.size()]);
    }

    // Has to stay the first member: it is then constructed before the others and destroyed after
    // them.
    engine::Program m_program;
    EffectManager m_effects;
    std::shared_ptr<EffectBase> m_last;  // may go on for ever
    Object m_stage;
    engine::Ref<engine::Label> m_title;
    std::vector<std::string> m_names;  // to play in a window
    size_t m_next = 0;
    double m_left = 0;
};

// Lists single animations, merged ones and effects, in that order. Effects are the templates under
// the folder, with the prefix cut off because PlayEffect takes the bare name: "Effects/Glow"
// becomes "Glow".
std::vector<std::string> AllNames() {
    std::vector<std::string> names = AgileScriptableObject::Instance->GetAllAgileNames();
    for (const auto& merged : MergeAgileScriptableObject::Instance->Datas) names.push_back(merged->name);
    constexpr std::string_view Folder = "Effects/";
    for (const std::string& name : engine::Templates::Names())
        if (name.starts_with(Folder)) names.push_back(name.substr(Folder.size()));
    return names;
}

constexpr int CellWidth = 480, CellHeight = 560;

// Puts the middle of a picture into the strip.
void Paste(const engine::Pixels& picture, engine::Pixels& strip, int column, int row) {
    // For a picture of 640 x 1136 this gives left 80 and top 288. A picture smaller than a cell
    // would make them negative and the copy would start outside its bytes.
    const int left = (picture.Width - CellWidth) / 2, top = (picture.Height - CellHeight) / 2;
    for (int y = 0; y < CellHeight; ++y)
        std::copy_n(&picture.Bytes[static_cast<size_t>(((top + y) * picture.Width + left) * 4)], CellWidth * 4,
                    &strip.Bytes[static_cast<size_t>(((row * CellHeight + y) * strip.Width + column * CellWidth) * 4)]);
}

void WriteStrip(Gallery& gallery, const std::filesystem::path& file, const std::vector<std::string>& names) {
    constexpr int Columns = 10;
    constexpr double Frame = 1.0 / 60;
    engine::Pixels strip{CellWidth * Columns, CellHeight * static_cast<int>(names.size()), {}};
    // Widened before multiplying, so that a strip of many rows doesn't overflow an int.
    strip.Bytes.resize(static_cast<size_t>(strip.Width) * static_cast<size_t>(strip.Height) * 4);
    for (size_t row = 0; row < names.size(); ++row) {
        const float seconds = gallery.Play(names[row]);
        // Frames between two pictures. For 0.9 seconds this is 5.4, cut to 5, so the ten pictures
        // cover 50 frames; the first is taken after 5 frames, not at the start. At least one frame
        // passes, or a very short animation would give ten equal pictures.
        const int steps = std::max(static_cast<int>(seconds / Columns / Frame), 1);
        for (int column = 0; column < Columns; ++column) {
            for (int i = 0; i < steps; ++i) engine::MainLoop::RunFrame(Frame);
            Paste(gallery.Picture(), strip, column, static_cast<int>(row));
        }
        // One more second of frames lets the animation run out before the next row begins.
        for (int i = 0; i < 60; ++i) engine::MainLoop::RunFrame(Frame);
    }
    // Written only after the last row, so an unknown name, which makes Play throw, leaves no
    // half-finished picture.
    engine::Files::Write(file, engine::EncodePng(strip));
}

}  // namespace

int main(int argc, char** argv) {
    try {
        std::vector<std::string> names(argv + 1, argv + argc);
        // Asks for more than one word because names[1] is read as the file. Once flag and file are
        // removed, an empty list stands for everything.
        const bool isStrip = names.size() > 1 && names.front() == "--strip";
        Gallery gallery(isStrip);
        const std::filesystem::path file = isStrip ? names[1] : "";
        if (isStrip) names.erase(names.begin(), names.begin() + 2);
        if (names.empty()) names = AllNames();
        if (isStrip)
            WriteStrip(gallery, file, names);
        else
            gallery.Run(names);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "gallery: %s\n", error.what());
        return 1;
    }
}
