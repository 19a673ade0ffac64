// Tween records: how one property of an object moves during an item of a stored animation. An item has at most one
// record for each of position, scale, alpha, rotation and colour.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Curve.h"
#include "engine/scene/Fields.h"

class AnimationData;

// The kind of a tween, as callbacks are told it.
enum class UITweenType { Pos, Scale, Alpha, Rotate, Color };

struct TweenerData {
    enum class Style { Once, Loop, PingPong };

    bool hanging = false;  // switched off: the item keeps the record, but doesn't play it
    std::string id;        // the name of its item
    engine::Curve curve;   // the progress by the part of the time; of x alone where the axes go their own ways
    Style type = Style::Once;
    float duration = 0;  // of one pass, in seconds
    float dely = 0;      // before it, from the start of the item
    std::string effect;  // played at the object when the tween starts
    engine::Vector3 effectOffset;
    std::string sound;  // played when the item starts

    virtual ~TweenerData() = default;
    // Whether it moves nothing.
    virtual bool IsEmpty() const { return true; }
};

struct TweenerData_Pos : TweenerData {
    enum class PosMode {
        Default,
        AutoScreen,  // offsets that would lead off the screen are mirrored
    };
    enum class MoveType {
        MoveToRelativePos,
        MoveToTarget,  // the targets that the caller gives
        MoveToShake,
        MoveToPunch,
        MoveToXYZ,  // x and y each with a curve of its own
        MoveToXYZTarget,
    };

    bool useCurve = false;  // along a bend, for the first two kinds
    PosMode mode = PosMode::Default;
    engine::Curve curve1;  // of y
    MoveType posType = MoveType::MoveToRelativePos;
    // Offsets from where the object stands. Shake and punch: `from` holds the vibrato, then randomness or elasticity,
    // `to` the strength.
    engine::Vector3 from, to;
    engine::Vector3 curveMoves;  // the bend's control point, as an offset

    bool IsEmpty() const override;
    static void Describe(engine::Fields& fields);
};

struct TweenerData_Scale : TweenerData {
    enum class ScaleType {
        ScaleToRelativeValue,  // factors of the scale that the object has
        ScaleToTarget,
        ScaleToShake,
        ScaleToPunch,
        ScaleToEdge,  // moves nothing
        ScaleToAbsoluteValue,
        ScaleToXYZ,
        ScaleToXYZTarget,
    };

    engine::Curve curve1;  // of y
    ScaleType scaleType = ScaleType::ScaleToRelativeValue;
    engine::Vector3 from, to;  // shake and punch as for positions

    bool IsEmpty() const override;
    static void Describe(engine::Fields& fields);
};

struct TweenerData_Rotation : TweenerData {
    enum class RotateType {
        RotateToRelativeValue,
        RotateToTarget,
        RotateToShake,
        RotateToPunch,
        RotateToAbsoluteValue,
    };

    RotateType rotateType = RotateType::RotateToRelativeValue;
    engine::Vector3 from, to;  // in degrees; shake and punch as for positions

    bool IsEmpty() const override;
    static void Describe(engine::Fields& fields);
};

struct TweenerData_Alpha : TweenerData {
    float from = 0, to = 0;

    bool IsEmpty() const override;
    static void Describe(engine::Fields& fields);
};

struct TweenerData_Color : TweenerData {
    engine::Color from, to;

    bool IsEmpty() const override;
    static void Describe(engine::Fields& fields);
};

// All tween records of the game, which the items of stored animations share.
class TweenerDataScriptableObject {
public:
    template <typename Record>
    using Records = std::vector<std::shared_ptr<Record>>;

    static inline std::unique_ptr<TweenerDataScriptableObject> Instance;

    Records<TweenerData_Scale> ScaleDatas;
    Records<TweenerData_Pos> PosDatas;
    Records<TweenerData_Alpha> AlphaDatas;
    Records<TweenerData_Rotation> RotateDatas;
    Records<TweenerData_Color> ColorDatas;

    // Begins an empty collection, in the place of the former one; the readers of animations fill it.
    static void Load() { Instance = std::make_unique<TweenerDataScriptableObject>(); }

    // Gives the item the first record of each kind that carries its name, or none.
    void FillData(AnimationData& anim) const;
    // Makes the records agree with what the item uses: missing ones are added, unused ones go if `remove` is set.
    void Validate(AnimationData& anim, bool remove);
};
