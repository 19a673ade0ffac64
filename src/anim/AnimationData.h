// One item of a stored animation: which properties of its object move, how, and what starts when it ends.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "anim/TweenerData.h"

class AnimationData {
public:
    std::string name;  // its tween records carry it as their id

    // Animations that start on other objects of the scene, by name, when the item ends. Only the first so many count.
    std::vector<std::string> endTriggerObj, endTriggerAgile;
    int endTriggerCount = 0;
    // The same for its start, as tools record them. Nothing plays them yet.
    std::vector<std::string> startTriggerObj, startTriggerAgile;
    int startTriggerCount = 0;

    bool usePos = false, useScale = false, useAlpha = false, useRotation = false, useColor = false;
    // Shared with the collection of records. A property in use may lack its record.
    std::shared_ptr<TweenerData_Pos> posData;
    std::shared_ptr<TweenerData_Scale> scaleData;
    std::shared_ptr<TweenerData_Alpha> alphaData;
    std::shared_ptr<TweenerData_Rotation> rotateData;
    std::shared_ptr<TweenerData_Color> colorData;

    // Takes its records from the collection.
    void FillData() { TweenerDataScriptableObject::Instance->FillData(*this); }
    // Whether it has anything to play.
    bool HasConfig() const;
    // Seconds until its last tween ends.
    float GetMaxTime() const;
    // The longest duration, and the longest delay.
    float GetMaxPlayTime() const;
    float GetMaxDelyTime() const;

private:
    template <typename Measure>
    float Longest(Measure measure) const;
};

// An item as the player component plays it.
class AgileData : public AnimationData {
public:
    bool CanPlayPos() const { return usePos && posData && !posData->hanging; }
    bool CanPlayScale() const { return useScale && scaleData && !scaleData->hanging; }
    bool CanPlayRotate() const { return useRotation && rotateData && !rotateData->hanging; }
    bool CanPlayAlpha() const { return useAlpha && alphaData && !alphaData->hanging; }
    bool CanPlayColor() const { return useColor && colorData && !colorData->hanging; }
};
