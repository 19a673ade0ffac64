#include "anim/AnimationData.h"

#include <algorithm>

bool AnimationData::HasConfig() const {
    if (!usePos && !useScale && !useAlpha && !useRotation && !useColor) return false;
    if (!posData) return true;
    const auto moves = [](const TweenerData* record) { return record != nullptr && !record->IsEmpty(); };
    return moves(posData.get()) || moves(scaleData.get()) || moves(alphaData.get()) || moves(rotateData.get()) ||
           moves(colorData.get());
}

template <typename Measure>
float AnimationData::Longest(Measure measure) const {
    float longest = 0;
    const auto take = [&](bool isUsed, const TweenerData* record) {
        if (isUsed && record != nullptr) longest = std::max(longest, measure(*record));
    };
    take(useAlpha, alphaData.get());
    take(useColor, colorData.get());
    take(usePos, posData.get());
    take(useRotation, rotateData.get());
    take(useScale, scaleData.get());
    return longest;
}

float AnimationData::GetMaxTime() const {
    return Longest([](const TweenerData& record) { return record.dely + record.duration; });
}
float AnimationData::GetMaxPlayTime() const {
    return Longest([](const TweenerData& record) { return record.duration; });
}
float AnimationData::GetMaxDelyTime() const {
    return Longest([](const TweenerData& record) { return record.dely; });
}
