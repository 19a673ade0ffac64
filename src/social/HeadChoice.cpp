#include "social/HeadChoice.h"

#include "engine/scene/Button.h"

std::array<engine::Object, HeadChoice::Count> HeadChoice::Make(engine::Object first, int columns, engine::Vector2 step,
                                                               const std::function<void(int)>& choose) {
    std::array<engine::Object, Count> heads;
    const engine::Vector3 place = first.LocalPosition();
    for (int i = 0; i < Count; ++i) {
        heads[i] = i == 0 ? first : first.CloneInPlace();
        heads[i].SetLocalPosition({place.x + step.x * static_cast<float>(i % columns),
                                   place.y - step.y * static_cast<float>(i / columns), place.z});
        heads[i].SetName("Head" + std::to_string(i + 1));
        heads[i].Get<engine::Button>()->SetSprites(heads[i].Name());
        heads[i].Get<engine::Button>()->SetClick([choose, i] { choose(i); });
    }
    return heads;
}
