// How the player component turns the records of an item into motions.
#include "anim/UIAgileObject.h"
#include "engine/render/Screen.h"
#include "engine/scene/Camera.h"

using engine::Curve;
using engine::Motion;
using engine::Ref;
using engine::Vector3;

namespace {

// All four borders count as inside; depth isn't looked at.
bool IsOnScreen(const Vector3& pixel) {
    return pixel.x >= 0 && pixel.x <= engine::Screen::PixelWidth() && pixel.y >= 0 &&
           pixel.y <= engine::Screen::PixelHeight();
}

// For a shake the record's fields change their meaning: to is the vector handed on, and from is no
// start but holds two numbers. A from of (10.7, 90, 0) passes 10, cut to a whole number, and 90.
Motion Shake(engine::Object object, Motion::Property property, float seconds, const Vector3& from, const Vector3& to) {
    return Motion::Shake(object, property, seconds, to, static_cast<int>(from.x), from.y);
}

// Reads the record as Shake does, with from.x cut to a whole number.
Motion Punch(engine::Object object, Motion::Property property, float seconds, const Vector3& from, const Vector3& to) {
    return Motion::Punch(object, property, seconds, to, static_cast<int>(from.x), from.y);
}

// What all records have in common.
Motion Timed(Motion motion, const TweenerData& record) {
    // A motion that isn't alive goes back untouched, without delay or repeat.
    if (!motion.IsAlive()) return motion;
    motion.SetDelay(record.dely);
    if (record.type == TweenerData::Style::Loop) motion.Repeat();
    return motion;
}

// For motions with one curve. Those joined from an X and a Y part have a curve on each part and go
// straight to Timed.
Motion Eased(Motion motion, const TweenerData& record) {
    if (motion.IsAlive()) motion.SetEase(record.curve);
    return Timed(motion, record);
}

}  // namespace

// The order matters: Awake and RestorePlace come before the Make methods, since these take the
// object's present position, scale and angles as their base. The exchange clears the flag, so the
// place is restored once for each time it was set.
void UIAgileObject::ResetAnimation() {
    Awake();
    if (std::exchange(m_current.run->settings.resets, false)) RestorePlace();
    // A share of its own keeps the records alive while they are read, even if m_current changes
    // during PlayTween.
    const std::shared_ptr<const AgileData> item = m_current.item;
    if (item->CanPlayPos()) PlayTween(MakePosition(*item->posData), UITweenType::Pos);
    if (item->CanPlayScale()) PlayTween(MakeScale(*item->scaleData), UITweenType::Scale);
    if (item->CanPlayAlpha()) PlayTween(MakeAlpha(*item->alphaData), UITweenType::Alpha);
    if (item->CanPlayRotate()) PlayTween(MakeRotation(*item->rotateData), UITweenType::Rotate);
    if (item->CanPlayColor()) PlayTween(MakeColor(*item->colorData), UITweenType::Color);
}

// Shakes, punches and the XYZ kinds return from the switch. The relative and target kinds leave it
// and share the code below, which puts the object at its start before the motion is made.
Motion UIAgileObject::MakePosition(const TweenerData_Pos& record) {
    using Kind = TweenerData_Pos::MoveType;
    const engine::Object object = Owner();
    // Found once, by the object's place in the world, and then kept. It stays null while there are
    // no cameras, and the next call looks again.
    if (!m_workingCamrea) m_workingCamrea = GetWorkingCamera(object.Position());
    const Vector3 home = object.LocalPosition();
    const auto offset = [&](const Vector3& by) {
        return record.mode == TweenerData_Pos::PosMode::AutoScreen ? GetToLocalPos(home, by) : home + by;
    };
    switch (record.posType) {
        case Kind::MoveToShake:
            return Eased(Shake(object, Motion::Property::Position, record.duration, record.from, record.to), record);
        case Kind::MoveToPunch:
            return Eased(Punch(object, Motion::Property::Position, record.duration, record.from, record.to), record);
        case Kind::MoveToXYZ:
        case Kind::MoveToXYZTarget: {
            Vector3 to = record.to;
            if (record.posType == Kind::MoveToXYZTarget) {
                // Throws if there are no targets, so front() is valid afterwards.
                ConvertTargets();
                to = m_to.front();
            }
            // X follows curve and Y follows curve1, and z stays as it is. Timed is used because
            // Eased would lay the first curve over the pair as well.
            return Timed(Motion::Together({Motion::MoveX(object, to.x, record.duration).SetEase(record.curve),
                                           Motion::MoveY(object, to.y, record.duration).SetEase(record.curve1)}),
                         record);
        }
        case Kind::MoveToRelativePos:
        case Kind::MoveToTarget:
            break;
    }

    const bool toTarget = record.posType == Kind::MoveToTarget;
    if (toTarget) ConvertTargets();
    // With home.x at 100, a from.x of -20 and a to.x of 30 the object goes from 80 to 130, unless
    // AutoScreen mirrors an offset. On the way to a target it starts where it is, and record.from
    // isn't used.
    const Vector3 from = toTarget ? home : offset(record.from);
    const Vector3 to = toTarget ? m_to.front() : offset(record.to);
    object.SetLocalPosition(from);
    if (record.useCurve) {
        constexpr int Points = 10;
        // The control point is an offset from home too, not from the start.
        const Vector3 control = offset(record.curveMoves);
        static std::vector<Vector3> points;  // keeps its room
        points.clear();
        for (int i = 1; i <= Points; ++i) {
            const float part = static_cast<float>(i) / Points;
            // A quadratic curve by repeated Lerp. The start is left out, as the object is already
            // there, and part 1 gives exactly to. With from 0, control 10 and to 0 the middle
            // point is 5, so the path bends towards the control point without reaching it.
            points.push_back(Lerp(Lerp(from, control, part), Lerp(control, to, part), part));
        }
        return Eased(Motion::Path(object, points, record.duration), record);
    }
    if (!toTarget) return Eased(Motion::Move(object, to, record.duration), record);
    // Several targets are visited in turn along straight lines; a single one needs just a move.
    const Motion motion = m_to.size() > 1 ? Motion::Path(object, m_to, record.duration, engine::PathKind::Linear)
                                          : Motion::Move(object, to, record.duration);
    // Emptied only after the motion has been made from it. The next play needs new targets, or
    // ConvertTargets throws.
    m_to.clear();
    return Eased(motion, record);
}

Motion UIAgileObject::MakeScale(const TweenerData_Scale& record) {
    using Kind = TweenerData_Scale::ScaleType;
    const engine::Object object = Owner();
    // The end for ScaleToTarget, which starts from the present scale; the other kinds that reach
    // the last line replace it.
    Vector3 to = m_scaleTo;
    switch (record.scaleType) {
        case Kind::ScaleToRelativeValue: {
            // A from equal to the default vector counts from originalScale, any other from the
            // scale of the moment, wherever the last play left it. With a present scale of 2, a
            // from of 0.5 and a to of 1.5 it runs from 1 to 3.
            const Vector3 base = record.from == Vector3() ? originalScale : object.LocalScale();
            object.SetLocalScale(base.Scaled(record.from));
            to = base.Scaled(record.to);
            break;
        }
        case Kind::ScaleToAbsoluteValue:
            object.SetLocalScale(record.from);
            to = record.to;
            break;
        case Kind::ScaleToTarget:
            break;
        case Kind::ScaleToShake:
            return Eased(Shake(object, Motion::Property::Scale, record.duration, record.from, record.to), record);
        case Kind::ScaleToPunch:
            return Eased(Punch(object, Motion::Property::Scale, record.duration, record.from, record.to), record);
        case Kind::ScaleToXYZTarget:
            // Here the targets are scales and are used as they are, without ConvertTargets, which
            // turns places into local ones. The check keeps front() below from reading an empty
            // list.
            if (m_to.empty()) throw engine::Error(m_current.run->agile->Name + " needs a target");
            [[fallthrough]];
        case Kind::ScaleToXYZ: {
            const Vector3 end = record.scaleType == Kind::ScaleToXYZ ? record.to : m_to.front();
            return Timed(Motion::Together({Motion::ScaleX(object, end.x, record.duration).SetEase(record.curve),
                                           Motion::ScaleY(object, end.y, record.duration).SetEase(record.curve1)}),
                         record);
        }
        case Kind::ScaleToEdge:
            return {};
    }
    return Eased(Motion::Scale(object, to, record.duration), record);
}

Motion UIAgileObject::MakeRotation(const TweenerData_Rotation& record) {
    using Kind = TweenerData_Rotation::RotateType;
    const engine::Object object = Owner();
    // Read before the object is turned, so both ends of a relative turn count from the same angle:
    // 30 with a from of -90 and a to of 360 runs from -60 to 390.
    const Vector3 angles = object.LocalAngles();
    switch (record.rotateType) {
        case Kind::RotateToRelativeValue:
            object.SetLocalAngles(angles + record.from);
            return Eased(Motion::Rotate(object, angles + record.to, record.duration, engine::TurnKind::Full), record);
        case Kind::RotateToAbsoluteValue:
            object.SetLocalAngles(record.from);
            return Eased(Motion::Rotate(object, record.to, record.duration, engine::TurnKind::Full), record);
        case Kind::RotateToTarget:
            object.SetLocalAngles(m_rotateFrom);
            return Eased(Motion::Rotate(object, m_rotateTo, record.duration), record);
        case Kind::RotateToShake:
            return Eased(Shake(object, Motion::Property::Rotation, record.duration, record.from, record.to), record);
        case Kind::RotateToPunch:
            return Eased(Punch(object, Motion::Property::Rotation, record.duration, record.from, record.to), record);
    }
    return {};
}

Motion UIAgileObject::MakeAlpha(const TweenerData_Alpha& record) {
    const engine::Object object = Owner();
    // Set at once, so the object has its first alpha even while the delay runs.
    engine::SetAlphaOf(object, record.from);
    return Eased(
        Motion::Value([object] { return engine::AlphaOf(object); },
                      [object](float alpha) { engine::SetAlphaOf(object, alpha); }, record.to, record.duration),
        record);
}

Motion UIAgileObject::MakeColor(const TweenerData_Color& record) {
    // Without a sprite there is nothing to colour, and an empty motion goes to PlayTween.
    if (!m_sprite) return {};
    // The lambdas outlive this call. A local copy lets them hold the sprite itself and not the
    // component.
    const Ref<engine::BasicSprite> sprite = m_sprite;
    sprite->SetColor(record.from);
    return Eased(
        Motion::Value([sprite] { return sprite->GetColor(); },
                      [sprite](const engine::Color& color) { sprite->SetColor(color); }, record.to, record.duration),
        record);
}

// Without a parent, local and world places are the same. FromParent is the way back.
Vector3 UIAgileObject::ToParent(const Vector3& world) const {
    const engine::Object parent = Owner().Parent();
    return parent ? parent.ToLocal(world) : world;
}

Vector3 UIAgileObject::FromParent(const Vector3& local) const {
    const engine::Object parent = Owner().Parent();
    return parent ? parent.ToWorld(local) : local;
}

// The targets are where some camera shows them; the object goes to the same places of the screen.
void UIAgileObject::ConvertTargets() {
    if (m_to.empty()) throw engine::Error(m_current.run->agile->Name + " needs a target");
    // Converting twice would treat local points as world points, so the flag lets it happen once.
    // The check for an empty list comes first, so a call that throws leaves the flag alone.
    if (std::exchange(m_toIsLocal, true)) return;
    if (!m_workingCamrea) {
        for (Vector3& point : m_to) point = ToParent(point);
        return;
    }
    // The first target decides for all of them. If the working camera shows it, the points only
    // become local. Otherwise each goes through the pixel where the other camera shows it, back
    // into the working camera's world, and then to the parent.
    const bool isSeen = IsOnScreen(m_workingCamrea->WorldToScreen(m_to.front()));
    const Ref<engine::Camera> viewing = isSeen ? m_workingCamrea : GetWorkingCamera(m_to.front());
    for (Vector3& point : m_to)
        point = ToParent(viewing == m_workingCamrea ? point
                                                    : m_workingCamrea->ScreenToWorld(viewing->WorldToScreen(point)));
}

// Adds the offset, but mirrors it on an axis where the result would come within Edge of the border
// or beyond. Where a unit is a pixel and the screen is 1000 wide, 990 plus 50 gives 1040, so x
// becomes 940. The mirrored place isn't tested again on its own axis.
Vector3 UIAgileObject::GetToLocalPos(const Vector3& point, const Vector3& offset) const {
    constexpr float Edge = 5;  // pixels
    Vector3 to = point + offset;
    if (!m_workingCamrea) return to;
    // Projects to anew at each call, so later tests see the changes made in between.
    const auto pixel = [&] { return m_workingCamrea->WorldToScreen(FromParent(to)); };
    const auto leavesX = [&] { return pixel().x <= Edge || engine::Screen::PixelWidth() - pixel().x <= Edge; };
    const auto leavesY = [&] { return pixel().y <= Edge || engine::Screen::PixelHeight() - pixel().y <= Edge; };
    if (leavesX()) to.x = point.x - offset.x;
    if (leavesY()) {
        to.y = point.y - offset.y;
        // A new y can shift the pixel's x when the view or the parent is turned, so x is tested
        // once more. A mirrored x only gets the same value again.
        if (leavesX()) to.x = point.x - offset.x;
    }
    return to;
}

// The first camera that shows the point wins, in the order of All(). If none does, the first of
// the list stands in, so the result is null only without cameras.
Ref<engine::Camera> UIAgileObject::GetWorkingCamera(const Vector3& world) {
    const std::vector<Ref<engine::Camera>>& cameras = engine::Camera::All();
    for (const Ref<engine::Camera>& camera : cameras)
        if (IsOnScreen(camera->WorldToScreen(world))) return camera;
    return cameras.empty() ? Ref<engine::Camera>() : cameras.front();
}
