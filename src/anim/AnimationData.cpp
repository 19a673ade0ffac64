#include "anim/AnimationData.h"

#include <algorithm>

bool AnimationData::HasConfig() const {
    if (!usePos && !useScale && !useAlpha && !useRotation && !useColor) return false;
    if (!posData) return true;
    const auto moves = [](const TweenerData* record) { return record != nullptr && !record->IsEmpty(); };
    return moves(posData.get()) || moves(scaleData.get()) || moves(alphaData.get()) || moves(rotateData.get()) ||
           moves(colorData.get());
}

float AnimationData::GetMaxTime() const {
    float time = 0;
    const auto take = [&time](bool isUsed, const TweenerData* record) {
        if (isUsed && record != nullptr) time = std::max(time, record->dely + record->duration);
    };
    take(useAlpha, alphaData.get());
    take(useColor, colorData.get());
    take(usePos, posData.get());
    take(useRotation, rotateData.get());
    take(useScale, scaleData.get());
    return time;
}
