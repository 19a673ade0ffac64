/*
 * Helpers that windows use to find objects, bind taps, cover the screen and measure where a
 * control stands. The searches walk the object tree and answer an empty object where nothing fits.
 * Bound taps are wrapped so that an exception ends in the log. The measuring methods build on each
 * other: a world position becomes logical units from the top left of the screen, and a collider or
 * widget then gives the rectangle around that place.
 */
#include "ui/UIToolkits.h"

#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Button.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Panel.h"
#include "engine/scene/ProgressBar.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Toggle.h"
#include "ui/UIEffectPlayer.h"

namespace {

std::string NameOf(engine::Object object) {
    return object ? object.Name() : "null";
}

void LogClickError(engine::Object button, const std::string& problem) {
    engine::Log::Error("Error:" + NameOf(button) + "in" + NameOf(button ? button.Parent() : engine::Object()) + ":" +
                       problem);
}

// What stands for an object on the screen: its own widget, or that of its control.
engine::Ref<engine::Widget> WidgetOf(engine::Object object) {
    if (const engine::Ref<engine::Widget> own = object.Get<engine::Widget>()) return own;
    // A toggle with a mark goes before a button on the same object; one without a mark falls
    // through to the button.
    if (const engine::Ref<engine::Toggle> toggle = object.Get<engine::Toggle>(); toggle && toggle->Mark)
        return toggle->Mark;
    if (const engine::Ref<engine::Button> button = object.Get<engine::Button>()) return button->Target();
    return {};
}

}  // namespace

engine::Object UIToolkits::FindChildCheckActive(engine::Object panel, std::string_view name) {
    // Children are taken in order, each with what lies below it, so a match inside the first child
    // comes before a direct child of that name further on. Only the direct children are checked
    // for being active.
    for (const engine::Object child : panel.Children()) {
        if (!child.IsActive()) continue;
        if (child.Name() == name) return child;
        if (const engine::Object found = child.Find(name)) return found;
    }
    return {};
}

engine::Object UIToolkits::FindWindow(engine::Object object) {
    // Looks for the level two steps below the screen's root: root, anchor, window. The climb
    // begins at the parent, so the object itself is never the answer.
    for (engine::Object window = object.Parent(); window; window = window.Parent()) {
        const engine::Object anchor = window.Parent();
        const engine::Object root = anchor ? anchor.Parent() : engine::Object();
        if (root && root.Get<engine::ScreenRoot>()) return window;
    }
    return {};
}

bool UIToolkits::AddChildComponentMouseClick(engine::Object button, engine::ClickAction callBack) {
    if (!button) {
        engine::Log::Error(" gameObject is null .");
        return false;
    }
    const engine::Ref<engine::Button> control = button.Get<engine::Button>();
    if (!control) return false;
    // An empty action unbinds the button, and that counts as success.
    if (!callBack) {
        control->SetClick(nullptr);
        return true;
    }
    // The wrapper keeps a failing action from throwing into the code that delivers the tap. It
    // holds the button only to name it and its parent in the log.
    control->SetClick([button, callBack = std::move(callBack)](engine::Object tapped) {
        try {
            callBack(tapped);
        } catch (const std::exception& problem) {
            LogClickError(button, problem.what());
        } catch (...) {
            LogClickError(button, "unknown");
        }
    });
    return true;
}

bool UIToolkits::AddChildComponentMouseClick(engine::Object panel, std::string_view name,
                                             engine::ClickAction callBack) {
    const engine::Object button = panel.Find(name);
    // A name that isn't found answers false without a log entry, unlike an empty object passed to
    // the other overload.
    return button && AddChildComponentMouseClick(button, std::move(callBack));
}

bool UIToolkits::AddToggleSelectChangeEvent(engine::Object panel, std::string_view name,
                                            std::function<void(bool)> action) {
    const engine::Ref<engine::Toggle> toggle = panel.Get<engine::Toggle>(name);
    if (toggle) toggle->SetChange(std::move(action));
    return static_cast<bool>(toggle);
}

void UIToolkits::ChangeObjectPanel(engine::Ref<engine::Panel> moveToPanel, engine::Object object) {
    for (const engine::Ref<engine::Widget>& widget : object.GetAll<engine::Widget>()) widget->SetPanel(moveToPanel);
}

void UIToolkits::CoverScreen(engine::Object picture, float outerScale) {
    const auto widget = picture ? picture.Get<engine::Widget>() : nullptr;
    if (!widget) return;
    const auto width = static_cast<float>(engine::Screen::Width()),
               height = static_cast<float>(engine::Screen::Height());
    // The larger ratio wins, so the picture keeps its proportions and may stick out on one side,
    // and it never goes below 1. On a screen of 1000 x 600, a picture of 800 x 600 gets 1.25;
    // inside a parent scaled by 2 it stays at 1. The widget's size must not be 0.
    picture.SetLocalScale(
        std::max({1.0f, width / (outerScale * widget->Width()), height / (outerScale * widget->Height())}));
}

engine::Vector3 UIToolkits::TransLocalPositionWitch(engine::Object target, engine::Object current) {
    engine::Vector3 sum;
    // Adds up from the object itself to just below the target: (10, 5) inside a parent at (100,
    // 20) gives (110, 25). If the target isn't above the object, the sum runs to the top of the
    // tree. z stays 0.
    for (engine::Object object = current; object && object != target; object = object.Parent()) {
        sum.x += object.LocalPosition().x;
        sum.y += object.LocalPosition().y;
    }
    return sum;
}

engine::Vector2 UIToolkits::GetUIObjectScreenPos(engine::Object object, engine::Ref<engine::Camera> camera) {
    return object ? GetUIObjectScreenPos(object.Position(), camera) : engine::Vector2();
}

engine::Vector2 UIToolkits::GetUIObjectScreenPos(const engine::Vector3& position, engine::Ref<engine::Camera> camera) {
    const engine::Vector3 pixel = camera->WorldToScreen(position);
    const float regionHeight = camera->Region.height;
    const auto width = static_cast<float>(engine::Screen::PixelWidth());
    const auto height = static_cast<float>(engine::Screen::PixelHeight());
    // Pixels count upwards from the bottom, the result downwards from the top. With 1136 x 640
    // units on 2272 x 1280 pixels and a region height of 1, pixel (1136, 1280) gives (568, 0) and
    // pixel (1136, 0) gives (568, -640). The camera must exist, and its region must have a height.
    return {engine::Screen::Width() / (regionHeight * width) * pixel.x,
            -(engine::Screen::Height() / (regionHeight * height) * (height - pixel.y))};
}

engine::Rect UIToolkits::GetUIObjectScreenRect(engine::Object object, engine::Ref<engine::Camera> camera) {
    if (!object) return {};
    if (const engine::Ref<engine::BoxCollider> box = object.Get<engine::BoxCollider>()) {
        // An object that grows while its window opens counts as grown.
        const engine::Vector3 scale = object.Get<ShowSimpleUIEffect>() ? engine::Vector3(1, 1, 1) : object.LocalScale();
        const engine::Vector2 place = GetUIObjectScreenPos(object, camera);
        const float width = scale.x * box->GetSize().x, height = scale.y * box->GetSize().y;
        // The top edge lies above the centre, hence plus half the height: a 40 x 20 collider
        // centred on (100, -50) gives a corner at (80, -40). Of the scales, only the object's own
        // is counted.
        return {place.x + scale.x * box->GetCenter().x - width / 2, place.y + scale.y * box->GetCenter().y + height / 2,
                width, height};
    }
    const engine::Vector2 place = GetUIObjectScreenPos(object, camera);
    // Starts as an empty rectangle at the object's place, and stays so where there is no widget or
    // the object is a slider.
    engine::Rect rect{place.x, place.y, 0, 0};
    GetWidgetComponentRect(object, rect);
    return rect;
}

bool UIToolkits::GetWidgetComponentRect(engine::Object object, engine::Rect& rect) {
    if (object.Get<engine::Slider>()) {
        engine::Log::Error("the rectangle of a slider is not supported: " + object.Name());
        return false;
    }
    const engine::Ref<engine::Widget> widget = WidgetOf(object);
    if (!widget) return false;
    // The widget of a toggle or button may sit on another object, whose offset is then added to
    // the starting place.
    if (widget->Owner() != object) {
        rect.x += widget->Owner().LocalPosition().x;
        rect.y += widget->Owner().LocalPosition().y;
    }
    const engine::Vector3 scale = widget->Owner().LocalScale();
    const engine::Rect local = widget->LocalRect();
    // The widget's own rectangle starts at its bottom, so its top is y plus height. From (100,
    // -50) at scale 2, a local rectangle at (-20, -10) of 40 x 20 becomes (60, -30) of 80 x 40.
    // The returns of false above leave the caller's rectangle as it was.
    rect = {rect.x + scale.x * local.x, rect.y + scale.y * (local.y + local.height), scale.x * local.width,
            scale.y * local.height};
    return true;
}
