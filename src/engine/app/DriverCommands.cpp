#include "engine/app/DriverCommands.h"

#include <malloc.h>

#include "engine/app/Driver.h"
#include "engine/app/Input.h"
#include "engine/app/MainLoop.h"
#include "engine/app/PictureWatch.h"
#include "engine/app/Sound.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Label.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Touch.h"
#include "engine/services/Device.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "engine/services/Jobs.h"
#include "engine/services/Picture.h"

namespace engine {

namespace {

using Words = Driver::Words;

constexpr double UsualPatience = 10;

const std::string& Word(Words words, size_t index, const char* what) {
    if (index >= words.size()) throw Error(std::string("expected ") + what);
    return words[index];
}

double Number(Words words, size_t index, const char* what) {
    const std::string& text = Word(words, index, what);
    const std::optional<double> number = ParseNumber<double>(text);
    if (!number || !std::isfinite(*number)) throw Error("not a number: " + text);
    return *number;
}

// From the picture that `shot` writes to the screen's own points.
Vector2 Point(Words words, size_t first) {
    return {static_cast<float>(Number(words, first, "X")),
            Screen::PixelHeight() - static_cast<float>(Number(words, first + 1, "Y"))};
}

std::string Describe(Vector2 pixel) {
    return std::to_string(std::lround(pixel.x)) + " " + std::to_string(std::lround(Screen::PixelHeight() - pixel.y));
}

Ref<Camera> CameraOf(Object object) {
    for (const Ref<Camera>& camera : Camera::All())
        if (camera->Draws == object.GetLayer() && !camera->Target) return camera;
    return {};
}

// Where the object's own collider or widget has its middle, else where it stands.
Vector3 PlaceOf(Object object) {
    if (const auto collider = object.Get<BoxCollider>()) return object.ToWorld(collider->GetCenter());
    if (const auto widget = object.Get<Widget>()) return object.ToWorld(Vector3(widget->LocalRect().Center()));
    return object.Position();
}

// None where no camera shows it.
std::optional<Vector2> PixelOf(Object object) {
    const Ref<Camera> camera = CameraOf(object);
    if (!camera) return {};
    return Vector2(camera->WorldToScreen(PlaceOf(object)));
}

// On the screen, and not cut off by a panel.
bool IsVisible(Object object) {
    if (!object.IsActiveInHierarchy() || object.FinalAlpha() <= 0) return false;
    const auto pixel = PixelOf(object);
    if (!pixel || !Rect{0, 0, float(Screen::PixelWidth()), float(Screen::PixelHeight())}.Contains(*pixel)) return false;
    const Ref<Drawable> drawable = object.GetBelow<Drawable>();
    const Ref<Panel> panel = drawable ? drawable->GetPanel() : nullptr;
    return !panel || panel->Shows(PlaceOf(object));
}

bool Matches(Object object, std::string_view path) {
    for (;;) {
        const size_t slash = path.rfind('/');
        if (object.Name() != path.substr(slash == path.npos ? 0 : slash + 1)) return false;
        if (slash == path.npos) return true;
        path = path.substr(0, slash);
        object = object.Parent();
        if (!object) return false;
    }
}

// The first visible object of that name or path, in the order of the tree.
Object FindVisible(Object below, const std::string& path) {
    if (!below.IsActive()) return {};
    if (Matches(below, path) && IsVisible(below)) return below;
    for (const Object child : below.Children())
        if (const Object found = FindVisible(child, path)) return found;
    return {};
}

Object FindVisible(const std::string& path) {
    for (const Object& root : Scene::Roots())
        if (const Object found = FindVisible(root, path)) return found;
    return {};
}

Object Visible(Words words) {
    const std::string& path = Word(words, 0, "NAME");
    if (const Object found = FindVisible(path)) return found;
    if (const Object hidden = Scene::FindAny(path)) {
        if (hidden.IsActiveInHierarchy()) throw Error(path + " is not on the screen");
        Object off = hidden;
        while (off.IsActive()) off = off.Parent();
        throw Error(path + " is not active" + (off == hidden ? "" : ", since " + off.Name() + " isn't"));
    }
    throw Error("there is no " + path);
}

void TouchPoint(Vector2 pixel) {
    Input::PostTouch(0, pixel, true);
    Driver::RunFrames();
    Input::PostTouch(0, pixel, false);
    Driver::RunFrames();
}

std::string Tap(Words words) {
    const Object object = Visible(words);
    const Vector2 pixel = PixelOf(object).value();
    const Ref<BoxCollider> reached = Touch::At(pixel);
    const Object owner = reached ? reached->Owner() : Object();
    std::string answer = Describe(pixel);
    if (!owner && object.GetLayer() != Layer::Map)
        answer += Driver::CaughtBy + std::string("nothing");
    else if (owner && !owner.IsBelow(object) && !object.IsBelow(owner))
        answer += Driver::CaughtBy + owner.Name();
    else if (owner && owner != object)
        answer += ", reached " + owner.Name();
    TouchPoint(pixel);
    return answer;
}

std::string Drag(Words words) {
    const Vector2 from = Point(words, 0), to = Point(words, 2);
    const double seconds = words.size() > 4 ? Number(words, 4, "SECONDS") : 0.3;
    const int steps = std::max(1, static_cast<int>(seconds / Driver::FrameLength));
    for (int step = 0; step <= steps; ++step) {
        Input::PostTouch(0, Lerp(from, to, static_cast<float>(step) / steps), true);
        Driver::RunFrames();
    }
    Input::PostTouch(0, to, false);
    Driver::RunFrames();
    return {};
}

std::string Until(Words words) {
    const std::string& path = Word(words, 0, "NAME");
    const double patience = words.size() > 1 ? Number(words, 1, "SECONDS") : UsualPatience;
    const double start = Time::RealTime();
    while (!FindVisible(path)) {
        if (Time::RealTime() - start >= patience) Visible(words);  // says what is wrong
        Driver::RunFrames();
    }
    char text[32];
    std::snprintf(text, sizeof text, "%.2f s", Time::RealTime() - start);
    return text;
}

std::string TextOf(Object object) {
    const Ref<Label> label = object.GetBelow<Label>();
    if (!label) throw Error(object.Name() + " has no label");
    return label->Text();
}

std::string CheckText(Words words) {
    const std::string text = TextOf(Visible(words)), &wanted = Word(words, 1, "\"TEXT\"");
    if (text != wanted) throw Error("it is \"" + text + "\"");
    return {};
}

void Print(Object object, int depth, std::string& text) {
    text += std::string(depth * 2, ' ') + object.Name();
    if (!object.IsActive()) text += " (off)";
    if (const auto pixel = PixelOf(object)) text += "  at " + Describe(*pixel);
    if (const auto widget = object.Get<Widget>())
        text += "  size " + std::to_string(std::lround(widget->Width())) + "x" +
                std::to_string(std::lround(widget->Height()));
    if (const auto label = object.Get<Label>()) text += "  \"" + label->Text() + "\"";
    if (const auto sprite = object.Get<Sprite>()) text += "  picture " + sprite->SpriteName();
    if (object.Get<BoxCollider>()) text += "  touchable";
    text += "\n";
    for (const Object child : object.Children()) Print(child, depth + 1, text);
}

std::string PrintObject(Words words) {
    std::string text;
    if (words.empty())
        for (const Object& root : Scene::Roots()) Print(root, 0, text);
    else if (const Object object = Scene::FindAny(words[0]))
        Print(object, 0, text);
    else
        throw Error("there is no " + words[0]);
    return text;
}

std::string Now(Words words) {
    if (!words.empty()) Driver::SetNow(DateTime::Parse(words[0]));
    Driver::RunFrames();
    return Time::Now().ToIso();
}

std::string SetAhead(Words words) {
    Driver::SetClockAhead(TimeSpan::FromHours(Number(words, 0, "HOURS")));
    Driver::RunFrames();
    return Time::Now().ToIso();
}

std::string Shot(Words words) {
    const std::filesystem::path file = Word(words, 0, "FILE.png");
    if (Renderer::Current() == nullptr) throw Error("nothing draws");
    Files::Write(file, EncodePng(Renderer::Current()->ReadScreen()));
    return {};
}

std::string CheckLate(Words) {
    if (const std::string late = PictureWatch::Take(); !late.empty()) throw Error(late);
    return {};
}

std::string TellTextures(Words words) {
    if (Renderer::Current() == nullptr) throw Error("nothing draws");
    const double size = double(Renderer::Current()->TextureBytes()) / 1e6;
    const std::string text = std::to_string(std::lround(size)) + " MB";
    if (words.empty()) return Renderer::ListTextures() + text;
    if (size > Number(words, 0, "MB")) throw Error("they take " + text);
    return text;
}

std::string TellHeap(Words words) {
    const struct mallinfo2 heap = mallinfo2();
    const double size = double(heap.uordblks + heap.hblkhd) / 1e6;
    char text[32];
    std::snprintf(text, sizeof text, "%.1f MB", size);
    if (!words.empty() && size > Number(words, 0, "MB")) throw Error("it holds " + std::string(text));
    return text;
}

// What has begun to sound since the last time somebody asked.
struct Heard {
    double time;
    std::string name;
};
std::vector<Heard>& HeardSounds() {
    static std::vector<Heard> sounds;
    return sounds;
}

std::string TellHeard(Words words) {
    const std::vector<Heard> sounds = std::exchange(HeardSounds(), {});
    for (const std::string& name : words)
        if (std::ranges::find(sounds, name, &Heard::name) == sounds.end()) throw Error(name + " didn't sound");
    std::string text;
    for (const Heard& sound : sounds) {
        char line[64];
        std::snprintf(line, sizeof line, "%s%.2f %s", text.empty() ? "" : ", ", sound.time, sound.name.c_str());
        text += line;
    }
    return text;
}

}  // namespace

bool TapIfVisible(const std::string& name) {
    const Object object = FindVisible(name);
    if (object) TouchPoint(PixelOf(object).value());
    return static_cast<bool>(object);
}

void RegisterDriverCommands() {
    static bool done = false;
    if (std::exchange(done, true)) return;
    Driver::AddWaiting([] { return Jobs::Running() > 0 || Http::Running() > 0 || Texture::IsReading(); });

    const auto add = Driver::Register;
    add("wait", "wait SECONDS                    less if the program quits by itself", [](Words words) {
        const double seconds = Number(words, 0, "SECONDS");
        // Whether that comes now or came a frame ago is a matter of luck.
        if (!MainLoop::QuitRequested()) Driver::RunFrames(seconds);
        return std::string();
    });
    add("until", "until NAME [SECONDS]            waits until it is visible, 10 seconds at most", Until);
    add("tap", "tap NAME                        touches the screen where it is", Tap);
    add("touch", "touch X Y                       in pixels of the picture, from its top left", [](Words words) {
        TouchPoint(Point(words, 0));
        return std::string();
    });
    add("drag", "drag X1 Y1 X2 Y2 [SECONDS]", Drag);
    add("type", "type TEXT", [](Words words) {
        if (!Input::IsTextActive()) throw Error("nothing takes a text");
        std::string text = Word(words, 0, "TEXT");
        for (const std::string& word : words.subspan(1)) text += " " + word;
        Input::PostText(text);
        Driver::RunFrames();
        return std::string();
    });
    add("back", "back                            the back key", [](Words) {
        Input::PostKey(Input::Key::Back, true);
        Driver::RunFrames();
        Input::PostKey(Input::Key::Back, false);
        Driver::RunFrames();
        return std::string();
    });
    add("pause", "pause                           the player leaves the game for something else", [](Words) {
        MainLoop::SetPaused(true);
        return std::string();
    });
    add("resume", "resume                          and comes back", [](Words) {
        MainLoop::SetPaused(false);
        return std::string();
    });
    add("close", "close                           the player closes the window", [](Words) {
        MainLoop::Close();
        if (!MainLoop::QuitRequested()) Driver::RunFrames();
        return std::string();
    });
    add("see", "see NAME                        fails unless it is visible",
        [](Words words) { return Describe(PixelOf(Visible(words)).value()); });
    add("gone", "gone NAME                       fails if it is visible", [](Words words) {
        if (FindVisible(Word(words, 0, "NAME"))) throw Error("it is there");
        return std::string();
    });
    add("text", "text NAME \"TEXT\"                fails unless its label says this", CheckText);
    add("print", "print [NAME]                    an object and what is below it, or all", PrintObject);
    add("now", "now [2026-12-24T18:00:00]       puts the clock to that moment, or tells the time", Now);
    add("ahead",
        "ahead HOURS                     the player sets the clock ahead of the true time, in this run; 0: right",
        SetAhead);
    add("slowest", "slowest                         the frame that has cost most since the last time", [](Words) {
        const Driver::Frame frame = Driver::TakeSlowestFrame();
        char text[64];
        std::snprintf(text, sizeof text, "%.2f ms at %.2f s", frame.cost * 1000, frame.time);
        return std::string(text);
    });
    add("late",
        "late                            fails if the picture stood still since the last time; start textures=on",
        CheckLate);
    add("textures", "textures [MB]                   what they take on the graphics card; fails if it is more",
        TellTextures);
    add("heap", "heap [MB]                       what the program has on it; fails if it is more", TellHeap);
    add("shot", "shot FILE.png", Shot);
    Sound::SetListener([](const std::string& name) { HeardSounds().push_back({Time::SinceStart(), name}); });
    add("heard", "heard [NAME …]                  the sounds that began since the last time; fails without these",
        TellHeard);
    add("opened", "opened ADDRESS                  fails unless the browser was sent there last", [](Words words) {
        const std::string address = Device::LastOpenedAddress();
        if (address != Word(words, 0, "ADDRESS")) throw Error("it is " + (address.empty() ? "nowhere" : address));
        return std::string();
    });
    add("record", "record [FILE.wav]               writes what is heard from now on; without a file it ends",
        [](Words words) {
            Sound::Record(words.empty() ? "" : words[0]);
            return std::string();
        });
}

}  // namespace engine
