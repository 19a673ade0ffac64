// What flies over the board, the animations that the rules start by name, and what a blast does to the picture.
#include "anim/CameraEffectManager.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "boardview/BoardScreen.h"
#include "core/GameAudio.h"
#include "play/GameLogic.h"

void BoardScreen::PlayClip(engine::Object object, std::string_view name) {
    const std::string clip(name);
    const engine::Ref<engine::ClipPlayer> player = object.GetOrAdd<engine::ClipPlayer>();
    if (!player->Has(clip)) {
        player->PlayAtStart = false;
        player->Add(engine::Clip::Get(clip), clip);
    }
    player->Play(clip);
}

void BoardScreen::PlayLater(BlockView& view, std::string_view clip, float delay) {
    if (delay <= 0) return view.PlayAnim(clip);
    m_effects.After(delay, [&view, clip, use = view.Use] {
        if (view.Use == use) view.PlayAnim(clip);
    });
}

void BoardScreen::PlayAnimation(const BoardAnimation& animation) {
    using Target = BoardAnimation::Target;
    BlockView* view = ViewAt(animation.cell);
    BoardEffects::Order order{.name = animation.name,
                              .from = BoardStage::PlaceOf(animation.cell),
                              .to = BoardStage::PlaceOf(animation.to.IsAvailable() ? animation.to : animation.cell),
                              .picture = animation.picture,
                              .sound = animation.sound,
                              .delay = animation.delay};
    GridSprites& parts = m_grid.At(animation.cell);
    switch (animation.target) {
        case Target::Piece:
            if (view != nullptr) PlayLater(*view, animation.name, animation.delay);
            return PlaySound(animation.sound);
        case Target::PieceCopy:
            if (view == nullptr) return;
            order.picture = view->Picture->SpriteName();
            m_effects.Play(order);
            return PlayLater(*view, animation.name, animation.delay);
        case Target::Layer2:
            order.begins = [&parts] {
                if (parts.layer2) parts.layer2->Owner().SetActive(false);
            };
            break;
        case Target::BigGrid:
            if (parts.bigGrid) PlayClip(parts.bigGrid, animation.name);
            return PlaySound(animation.sound);
        case Target::Bottle:
            if (parts.bottleImg) PlayClip(parts.bottleImg->Owner(), animation.name);
            return PlaySound(animation.sound);
        case Target::Cell:
            break;
    }
    m_effects.Play(order);
}

// --- Colour bombs ----------------------------------------------------------------------------------------------------

void BoardScreen::PlayRainbowEffect(Position pos, float speed, float delay) {
    m_rainbowFrom = pos;
    BoardEffects::Order order{
        .name = "RainbowNewEffect", .from = BoardStage::PlaceOf(pos), .delay = delay, .speed = speed};
    if (BlockView* view = ViewAt(pos)) {
        order.begins = [view] { view->SetHidden(true); };
        order.ends = [view, use = view->Use] {
            if (view->Use == use) view->SetHidden(false);
        };
    }
    m_effects.Play(order);
}

// The picture hangs on the beam until the piece is eaten.
void BoardScreen::PlayRainbowTarget(Position pos, TBlockColor tint, float speed, float delay) {
    PieceName name("RainbowNewEffect_Target");
    if (GameUitil::IsPlainColor(tint)) {
        name += "-";
        name += ToNumber(tint);
    }
    BoardEffects::Order order{.name = name,
                              .from = BoardStage::PlaceOf(pos),
                              .to = BoardStage::PlaceOf(m_rainbowFrom),
                              .delay = delay,
                              .speed = speed};
    BlockView* view = ViewAt(pos);
    if (view == nullptr) {
        if (const engine::Ref<engine::Sprite> layer = m_grid.At(pos).layer2) order.picture = layer->SpriteName();
        m_effects.Play(order);
        return;
    }
    order.picture = view->Picture->SpriteName();
    order.begins = [view] { view->SetHidden(true); };
    view->StandIn(m_effects.Play(order));
}

void BoardScreen::PlayFlyBomb(Position from, Position to, TBlockColor color, float delay) {
    PieceName picture("FlyBomb");
    m_effects.Play({.name = "FlyBombMain",
                    .from = BoardStage::PlaceOf(from),
                    .to = BoardStage::PlaceOf(to),
                    .picture = picture += ToNumber(color),
                    .delay = delay});
}

// --- To and from the head --------------------------------------------------------------------------------------------

void BoardScreen::PlayCollect(const CollectFlight& flight) {
    m_effects.Play({.name = flight.animation,
                    .from = BoardStage::PlaceOf(flight.from),
                    .to = FromWorld(GameLogic::Singleton->Head().TargetPlace(flight.slot)),
                    .picture = flight.picture,
                    .delay = flight.delay});
    if (const engine::Object exit = m_grid.At(flight.from).specialExit; exit && flight.animation == "CollectFruit")
        PlayClip(exit, "basketTrigger");
}

void BoardScreen::PlayPreGameItem(GameBlock& block, std::string_view picture, float delay) {
    BlockView& view = ViewOf(block);
    const engine::Vector3 place = BoardStage::PlaceOf(block.Cell());
    m_effects.Play({.name = "PreGameItem", .from = ScreenCenter(), .to = place, .picture = picture, .delay = delay});
    m_effects.Play({.name = "StarSplashEffect", .from = place, .delay = delay + GetDuration("PreGameItem")});
    PlayLater(view, "GenSpecial", delay + GetDuration("PreGameItem"));
}

void BoardScreen::PlayAddStep(int steps) {
    const std::string_view picture = steps == 3   ? "ItemPreGame_PlusStep"
                                     : steps == 2 ? "JokeAddStep"
                                                  : "ItemAfterGame_PlusStep";
    const engine::Vector3 counter = FromWorld(GameLogic::Singleton->Head().StepPlace());
    m_effects.Play({.name = "Add5Agile0", .from = ScreenCenter(), .to = counter, .picture = picture});
    m_effects.Play({.name = "GlowTarget", .from = counter, .delay = GetDuration("Add5Agile0")});
}

void BoardScreen::PlayPetPower(Position from, TBlockColor color) {
    PieceName picture("CollectColor");
    m_effects.Play({.name = "PetCollectEnergy",
                    .from = BoardStage::PlaceOf(from),
                    .to = FromWorld(GameLogic::Singleton->Head().StepPlace()),
                    .picture = picture += ToNumber(color)});
}

void BoardScreen::PlayGetItem(Position from, PurchasedItem item) {
    const std::optional<engine::Vector3> place = m_itemPlace(item);
    if (!place) return;
    m_effects.Play({.name = "GetItem",
                    .from = BoardStage::PlaceOf(from),
                    .to = FromWorld(*place),
                    .picture = NameOf(item),
                    .sound = "GetDiamond"});
}

void BoardScreen::PlayItemAColor(GameBlock& block) {
    BlockView& view = ViewOf(block);
    const engine::Vector3 place = BoardStage::PlaceOf(block.Cell());
    m_effects.Play({.name = "ItemAColor",
                    .from = place,
                    .to = ScreenCenter(),
                    .picture = block.SpriteName,
                    .begins = [&view] { view.SetHidden(true); },
                    .ends = [&view] { view.SetHidden(false); }});
}

void BoardScreen::PlayStepReward(Position to) {
    m_effects.Play({.name = "EndRewardEffect",
                    .from = FromWorld(GameLogic::Singleton->Head().StepPlace()),
                    .to = BoardStage::PlaceOf(to)});
}

// Every piece flies to its new cell in a bow, and stands there when it lands.
void BoardScreen::PlayShuffle(std::span<const ShuffleFlight> flights) {
    for (const ShuffleFlight& flight : flights) {
        BlockView& view = ViewOf(*flight.block);
        m_effects.Play({.name = "ReshuffleMerge",
                        .from = view.Root.LocalPosition(),
                        .to = BoardStage::PlaceOf(flight.to),
                        .picture = flight.block->SpriteName,
                        .begins = [&view] { view.SetHidden(true); },
                        .ends = [&view] { view.SetHidden(false); }});
    }
    PlaySound("Reshuffle");
    AddShakeCameraEffect(0.05f, 0.05f, 12, 0.5f, 0);
}

// --- The picture as a whole ------------------------------------------------------------------------------------------

void BoardScreen::AddForcusEffect(Position pos, float startDuration, float endDuration, float intensity, float delay) {
    // The pieces must stay readable while the eye is drawn to a point.
    constexpr float Strength = 0.3f;
    if (CameraEffectManager* camera = CameraEffectManager::Singleton)
        camera->AddForcusEffect(BoardGeometry::GetXPos(pos), BoardGeometry::GetYPos(pos), startDuration, endDuration,
                                intensity * Strength, delay);
}

void BoardScreen::AddShockWavesEffect(Position pos) {
    if (CameraEffectManager* camera = CameraEffectManager::Singleton)
        camera->AddShockWavesEffect(BoardGeometry::GetXPos(pos), BoardGeometry::GetYPos(pos));
}

void BoardScreen::AddShakeCameraEffect(float xShake, float yShake, float speed, float time, float delay) {
    m_effects.After(delay, [xShake, yShake, speed, time] {
        if (CameraEffectManager* camera = CameraEffectManager::Singleton)
            camera->AddShakeCameraEffect(xShake, yShake, speed, time);
    });
}
