// What flies over the board, the animations that the rules start by name, and what a blast does to the picture.
#include "anim/CameraEffectManager.h"
#include "anim/ParticleEffect.h"
#include "anim/RainbowEffects.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "boardview/BoardScreen.h"
#include "core/GameAudio.h"
#include "play/GameLogic.h"

namespace {

constexpr float CellSize = BoardStage::CellSize;

// From the effect's place along the line.
void StretchBeam(engine::Object effect, engine::Vector3 line) {
    const engine::Ref<engine::Sprite> beam =
        effect ? effect.Get<engine::Sprite>("Beam") : engine::Ref<engine::Sprite>();
    if (!beam) return;
    beam->SetWidth(std::max(line.Length(), 1.0f));
    beam->Owner().SetLocalPosition(line / 2);
    beam->Owner().SetLocalAngleZ(engine::ToDegrees(std::atan2(line.y, line.x)));
}

}  // namespace

void BoardScreen::PlayClip(engine::Object object, std::string_view name) {
    AgileManager::Mode2(name, object)->Play();
}

std::shared_ptr<EffectBase> BoardScreen::Effect(std::string_view name, engine::Vector3 place, float delay) const {
    const auto effect = EffectManager::Instance->GetEffect<ParticleEffect>(name);
    effect->SetTarget(m_stage.CapsPool, true).SetLocalPosition(place).SetDelay(delay);
    return effect;
}

BoardScreen::Flying BoardScreen::Flight(std::string_view animation, std::string_view picture, engine::Vector3 from,
                                        engine::Vector3 to, int depth) const {
    const Flying flight = AgileManager::Mode1(animation);
    flight->Image(AgileAtlas::GameElement, picture, {CellSize, CellSize})
        .Camera(AgileManager::UIType::Game)
        .Depth(m_stage.CapsPool, depth)
        .FromTo(m_stage.CapsPool.ToWorld(from), m_stage.CapsPool.ToWorld(to));
    return flight;
}

BoardScreen::Flying BoardScreen::ItemFlight(std::string_view animation, std::string_view picture, float size,
                                            engine::Vector3 from, engine::Vector3 to) const {
    const Flying flight = Flight(animation, picture, from, to, ItemDepth);
    flight->Image(AgileAtlas::UISingle, picture, {size, size});
    return flight;
}

BoardScreen::Flying BoardScreen::Part(std::string_view animation, std::string_view picture, float size, int depth) {
    const Flying part = AgileManager::Mode1(animation);
    part->Image(AgileAtlas::GameElement, picture, {size, size}).Camera(AgileManager::UIType::Game).Depth(depth);
    return part;
}

const BoardScreen::Flying& BoardScreen::InPlaceOf(BlockView& view, const Flying& flight) {
    flight->OnStart([&view](engine::Object) { view.SetHidden(true); }).OnAllComplete([&view, use = view.Use] {
        if (view.Use == use) view.SetHidden(false);
    });
    return flight;
}

void BoardScreen::PlayLater(BlockView& view, std::string_view clip, float delay) {
    if (delay <= 0) return view.PlayAnim(clip);
    After(delay, [&view, clip, use = view.Use] {
        if (view.Use == use) view.PlayAnim(clip);
    });
}

void BoardScreen::PlayAnimation(const BoardAnimation& animation) {
    using Target = BoardAnimation::Target;
    BlockView* view = ViewAt(animation.cell);
    GridSprites& parts = m_grid.At(animation.cell);
    std::string_view picture = animation.picture;
    switch (animation.target) {
        case Target::Piece:
            if (view != nullptr) PlayLater(*view, animation.name, animation.delay);
            return PlaySound(animation.sound);
        case Target::BigGrid:
            if (parts.bigGrid) PlayClip(parts.bigGrid, animation.name);
            return PlaySound(animation.sound);
        case Target::Bottle:
            if (parts.bottleImg) PlayClip(parts.bottleImg->Owner(), animation.name);
            return PlaySound(animation.sound);
        case Target::PieceCopy:
            if (view == nullptr) return;
            picture = view->Picture->SpriteName();
            PlayLater(*view, animation.name, animation.delay);
            break;
        case Target::Layer2:
        case Target::Cell:
            break;
    }
    const Flying flight =
        Flight(animation.name, picture, animation.cell, animation.to.IsAvailable() ? animation.to : animation.cell);
    flight->Dely(animation.delay).Sound(animation.sound);
    if (animation.target == Target::Layer2)
        flight->OnStart([&parts](engine::Object) {
            if (parts.layer2) parts.layer2->Owner().SetActive(false);
        });
    // The rules go on without it.
    engine::Guard("animation on the board", [&] { flight->Play(); });
}

void BoardScreen::PlayRainbowEffect(Position pos, float speed, float delay) {
    m_rainbowFrom = pos;
    const auto effect = EffectManager::Instance->GetEffect<RainbowEffect>("RainbowNewEffect");
    if (speed > 0) effect->SetSpeed(speed);
    effect->SetTarget(m_stage.CapsPool, true).SetLocalPosition(BoardStage::PlaceOf(pos)).SetDelay(delay);
    if (BlockView* view = ViewAt(pos)) {
        effect->OnStart([view] { view->SetHidden(true); });
        const auto show = [view, use = view->Use] {
            if (view->Use == use) view->SetHidden(false);
        };
        effect->SetCallBack(show, effect->GetDuration());
    }
    effect->Play();
}

// The picture hangs on the beam until the piece is eaten.
void BoardScreen::PlayRainbowTarget(Position pos, TBlockColor tint, float speed, float delay) {
    const auto effect = EffectManager::Instance->GetEffect<RainbowTargetEffect>("RainbowNewEffect_Target");
    if (speed > 0) effect->SetSpeed(speed);
    effect->SetTarget(m_stage.CapsPool, true).SetLocalPosition(BoardStage::PlaceOf(pos)).SetDelay(delay);
    StretchBeam(effect->EffectObj(), BoardStage::PlaceOf(m_rainbowFrom) - BoardStage::PlaceOf(pos));
    std::string_view picture;
    if (BlockView* view = ViewAt(pos)) {
        picture = view->Picture->SpriteName();
        effect->OnStart([view] { view->SetHidden(true); });
        view->StandIn(effect);
    } else if (const engine::Ref<engine::Sprite> layer = m_grid.At(pos).layer2) {
        picture = layer->SpriteName();
    }
    effect->SetData(picture, GameUitil::ConvertToColor(tint));
    effect->Play();
}

void BoardScreen::PlayFlyBomb(Position from, Position to, TBlockColor color, float delay) {
    PieceName picture("FlyBomb");
    const float angle = AgileManager::angle_360(BoardStage::PlaceOf(from), BoardStage::PlaceOf(to));
    Flight("FlyBombMain", picture += ToNumber(color), from, to)->Dely(delay).RotateFromTo({}, {0, 0, angle}).Play();
}

void BoardScreen::PlayCollect(const CollectFlight& flight) {
    Flight(flight.animation, flight.picture, BoardStage::PlaceOf(flight.from),
           FromWorld(GameLogic::Singleton->Head().TargetPlace(flight.slot)))
        ->Dely(flight.delay)
        .Play();
    constexpr float BasketDelay = 0.2f;
    if (const engine::Object exit = m_grid.At(flight.from).specialExit; exit && flight.animation == "CollectFruit")
        After(BasketDelay, [exit] { PlayClip(exit, "basketTrigger"); });
}

void BoardScreen::PlayPreGameItem(GameBlock& block, std::string_view picture, float delay) {
    BlockView& view = ViewOf(block);
    const engine::Vector3 place = BoardStage::PlaceOf(block.Cell());
    Flight("PreGameItem", picture, ScreenCenter(), place)->Dely(delay).Play();
    Effect("StarSplashEffect", place, delay + GetDuration("PreGameItem"))->Play();
    PlayLater(view, "GenSpecial", delay + GetDuration("PreGameItem"));
}

void BoardScreen::PlayAddStep(int steps) {
    constexpr float Size = 130;
    const std::string_view picture = steps == 3   ? "ItemPreGame_PlusStep"
                                     : steps == 2 ? "JokeAddStep"
                                                  : "ItemAfterGame_PlusStep";
    const engine::Vector3 counter = FromWorld(GameLogic::Singleton->Head().StepPlace());
    const Flying shown = AgileManager::Mode1("Add5Agile2");
    shown->Image(AgileAtlas::UISingle, picture, {Size, Size}).Camera(AgileManager::UIType::Game).Depth(ItemDepth);
    Flight("Add5Agile0", "", ScreenCenter(), counter)->Object().Merge(shown).Play();
    Effect("GlowTarget", counter, GetDuration("Add5Agile0"))->Play();
}

void BoardScreen::PlayPetPower(Position from, TBlockColor color) {
    constexpr float Size = 40;
    PieceName picture("CollectColor");
    ItemFlight("PetCollectEnergy", picture += ToNumber(color), Size, BoardStage::PlaceOf(from),
               FromWorld(GameLogic::Singleton->Head().StepPlace()))
        ->Play();
}

void BoardScreen::PlayGetItem(Position from, PurchasedItem item) {
    constexpr float Size = 90;
    const std::optional<engine::Vector3> place = m_itemPlace(item);
    if (!place) return;
    ItemFlight("GetItem", NameOf(item), Size, BoardStage::PlaceOf(from), FromWorld(*place))->Sound("GetDiamond").Play();
}

// The colour wand's ball hangs in the middle of the screen.
void BoardScreen::PlayItemAColor(GameBlock& block) {
    const engine::Vector3 place = BoardStage::PlaceOf(block.Cell());
    InPlaceOf(ViewOf(block), Flight("ItemAColor", block.SpriteName, ScreenCenter(), place, ItemDepth))->Play();
}

void BoardScreen::PlayStepReward(Position to) {
    constexpr engine::Vector2 Size{70, 110};
    const engine::Vector3 counter = FromWorld(GameLogic::Singleton->Head().StepPlace());
    const float angle = AgileManager::angle_360(counter, BoardStage::PlaceOf(to));
    Flight("EndRewardEffect", "", counter, BoardStage::PlaceOf(to), ItemDepth)
        ->Image(AgileAtlas::UISingle, "EndRewardEffect", Size)
        .RotateFromTo({0, 0, angle}, {0, 0, angle})
        .Play();
}

// Every piece flies to its new cell in a bow, and stands there when it lands.
void BoardScreen::PlayShuffle(std::span<const ShuffleFlight> flights) {
    constexpr int Depth = 20;
    for (const ShuffleFlight& flight : flights) {
        BlockView& view = ViewOf(*flight.block);
        InPlaceOf(view, Flight("ReshuffleMerge", flight.block->SpriteName, view.Root.LocalPosition(),
                               BoardStage::PlaceOf(flight.to), Depth))
            ->Play();
    }
    PlaySound("Reshuffle");
    AgileManager::Mode2("ZoneClipShake", m_stage.Ground())->Play();
}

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
    After(delay, [xShake, yShake, speed, time] {
        if (CameraEffectManager* camera = CameraEffectManager::Singleton)
            camera->AddShakeCameraEffect(xShake, yShake, speed, time);
    });
}
