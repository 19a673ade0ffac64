// What flies over the board, the animations that the rules start by name, and what a blast does to the picture.
#include "anim/CameraEffectManager.h"
#include "anim/ParticleEffect.h"
#include "anim/RainbowEffects.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "boardview/BoardScreen.h"
#include "core/GameAudio.h"
#include "core/TitleTraits.h"
#include "engine/base/Time.h"
#include "play/GameLogic.h"

namespace {

// Away from the board, where their eyes blink, viruses wear them in their picture.
AgileAtlas AtlasOf(std::string_view picture) {
    return picture.ends_with("Virus") ? AgileAtlas::UISingle : AgileAtlas::GameElement;
}

bool IsLayer(TBlockColor target) {
    return target == TBlockColor::Jelly || target == TBlockColor::Syrup || target == TBlockColor::Bee ||
           target == TBlockColor::Stone || target == TBlockColor::SelfGrowBlock;
}

// The title's own tint, where it has one.
engine::Color LightOf(TBlockColor color) {
    const engine::Color tint = GameUitil::ConvertToColor(color);
    // White is read as no tint, and the effect manager's light for that colour fills in.
    return tint == engine::Color::White() ? EffectManager::LightOf(ToNumber(color)) : tint;
}

// From the effect's place along the line, up to the rim of the piece that sends it.
void StretchBeam(engine::Object effect, engine::Vector3 line) {
    constexpr float Rim = 36;
    const engine::Ref<engine::Sprite> beam =
        effect ? effect.Get<engine::Sprite>("Beam") : engine::Ref<engine::Sprite>();
    if (!beam) return;
    // A sender 100 away gets a beam of 64, and one 20 away still gets a width of 1.
    const float way = line.Length(), length = std::max(way - Rim, 1.0f);
    // The line is cut to the beam's length, since its place and angle are taken from it. A line of
    // no length is left as it is, because the division would have nothing to divide by.
    if (way > 0) line = line * (length / way);
    beam->SetWidth(length);
    // Half the line, so that a beam centred on its own place starts at the effect and ends at the
    // rim.
    beam->Owner().SetLocalPosition(line / 2);
    beam->Owner().SetLocalAngleZ(engine::ToDegrees(std::atan2(line.y, line.x)));
}

}  // namespace

void BoardScreen::PlayClip(engine::Object object, std::string_view name) {
    AgileManager::Mode2(name, object)->Play();
}

// The effect is handed back set up but not started, so that a caller can still reach into it, as
// HoverBefore does. The caller has to call Play.
std::shared_ptr<EffectBase> BoardScreen::Effect(std::string_view name, engine::Vector3 place, float delay) const {
    const auto effect = EffectManager::Instance->GetEffect<ParticleEffect>(name);
    effect->SetTarget(m_stage.CapsPool, true).SetLocalPosition(place).SetDelay(delay);
    return effect;
}

// Both ends are places within the caps pool and become world places here, so anything from the
// level's head has to go through FromWorld first. The flight isn't started: callers add delay,
// sound and callbacks, then call Play. The image is one cell large unless the caller sets another
// over it.
BoardScreen::Flying BoardScreen::Flight(std::string_view animation, std::string_view picture, engine::Vector3 from,
                                        engine::Vector3 to, int depth) const {
    const Flying flight = AgileManager::Mode1(animation);
    // What goes to the level's head, or comes from there, flies before it.
    const bool leavesBoard = std::max(from.y, to.y) > BoardStage::PlaceOf({}).y + CellSize;
    flight->Image(AtlasOf(picture), picture, {CellSize, CellSize})
        .Camera(AgileManager::UIType::Game)
        .Depth(leavesBoard ? engine::Object() : m_stage.CapsPool, depth)
        .FromTo(m_stage.CapsPool.ToWorld(from), m_stage.CapsPool.ToWorld(to));
    return flight;
}

// Has no path of its own, unlike Flight, because it is merged into a flight that has one, as in
// PlayFlyBomb.
BoardScreen::Flying BoardScreen::Part(std::string_view animation, std::string_view picture, float size, int depth) {
    const Flying part = AgileManager::Mode1(animation);
    part->Image(AgileAtlas::GameElement, picture, {size, size}).Camera(AgileManager::UIType::Game).Depth(depth);
    return part;
}

// Hides the piece while the flight shows it, so that it isn't seen twice. Use is noted at this
// call: if the view has been put to another use by the time the flight ends, the numbers differ
// and the new piece is left alone. The callbacks must be set before Play. What comes back is the
// argument itself, so a flight made in the call has to be used within the same expression.
const BoardScreen::Flying& BoardScreen::InPlaceOf(BlockView& view, const Flying& flight) {
    flight->OnStart([&view](engine::Object) { view.SetHidden(true); }).OnAllComplete([&view, use = view.Use] {
        if (view.Use == use) view.SetHidden(false);
    });
    return flight;
}

void BoardScreen::PlayLater(BlockView& view, std::string_view clip, float delay) {
    // Without a delay the clip starts within this call. Otherwise Use is compared when the time
    // comes, so that a view that serves another piece by then doesn't play the old one's clip.
    if (delay <= 0) return view.PlayAnim(clip);
    After(delay, [&view, clip, use = view.Use] {
        if (view.Use == use) view.PlayAnim(clip);
    });
}

// Whether the virus that leaves this way is shown on its way to a target already.
bool BoardScreen::FliesToTarget(const BlockView& virus, std::string_view leaving) {
    // For VirusL1Eat the lifted view is the sign, for VirusL3Eat a SuperVirus target that is still
    // unfinished, where a negative index means there is none. Any other name gives false.
    if (leaving == "VirusL1Eat") return virus.IsLifted();
    return leaving == "VirusL3Eat" && Logic().m_blockArea.FindUnFinishedColorCollectIndex(TBlockColor::SuperVirus) >= 0;
}

// Piece, BigGrid and Bottle play a clip on what stands on the cell and return. PieceCopy, Layer2
// and Cell go on to a flight that carries a picture over the board. The sound is heard even where
// there is nothing left to animate, except for a PieceCopy without a piece, which does nothing at
// all.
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
            if (parts.bottle) PlayClip(parts.bottle.Child("Body"), animation.name);
            return PlaySound(animation.sound);
        case Target::PieceCopy:
            if (view == nullptr) return;
            // The copy looks like the piece does now, whatever picture the animation names. The
            // piece plays the same clip with the same delay, so the two run side by side.
            picture = view->Picture->SpriteName();
            PlayLater(*view, animation.name, animation.delay);
            break;
        case Target::Layer2:
            break;
        case Target::Cell:
            // A virus that is already seen flying to its target must not be seen leaving a second
            // time, so only its sound is left to play.
            if (view != nullptr && FliesToTarget(*view, animation.name)) return PlaySound(animation.sound);
            if (view != nullptr && animation.name == "VirusL3Eat") view->LiftOff();
            break;
    }
    // Without a cell to go to, the flight starts and ends on its own cell and plays in place.
    const Flying flight =
        Flight(animation.name, picture, animation.cell, animation.to.IsAvailable() ? animation.to : animation.cell);
    flight->Dely(animation.delay).Sound(animation.sound);
    // The layer is hidden when the flight starts and not now, or a delayed animation would leave
    // the cell bare while it waits. The sprite is looked up again at that moment, because it may
    // be gone by then.
    if (animation.target == Target::Layer2)
        flight->OnStart([&parts](engine::Object) {
            if (parts.layer2) parts.layer2->Owner().SetActive(false);
        });
    // The rules go on without it.
    engine::Guard("animation on the board", [&] { flight->Play(); });
}

void BoardScreen::PlayRainbowEffect(Position pos, std::string_view sound, float speed, float delay) {
    // PlayRainbowTarget draws its beams back to this cell, so the rainbow has to be played before
    // its targets.
    m_rainbowFrom = pos;
    const auto effect = EffectManager::Instance->GetEffect<RainbowEffect>("RainbowNewEffect");
    if (speed > 0) effect->SetSpeed(speed);
    effect->SetTarget(m_stage.CapsPool, true).SetLocalPosition(BoardStage::PlaceOf(pos)).SetDelay(delay);
    effect->SetAudio(sound);
    if (BlockView* view = ViewAt(pos)) {
        // The piece may be put to another use meanwhile.
        const auto hide = [view, use = view->Use](bool hidden) {
            if (view->Use == use) view->SetHidden(hidden);
        };
        effect->OnStart([hide] { hide(true); });
        // Shows the piece again after the effect's whole duration, which is read after the speed
        // has been set.
        effect->SetCallBack([hide] { hide(false); }, effect->GetDuration());
    }
    effect->Play();
}

// The picture hangs on the beam until the piece is eaten, or the obstacle hit. What is locked in stays where it is, and
// light alone falls on its lock.
void BoardScreen::PlayRainbowTarget(Position pos, TBlockColor tint, float speed, float delay) {
    const GameArea& board = Logic().m_blockArea;
    const StageData& level = Logic().PlayingStageData;
    // A hit doesn't open these.
    if (board.IsBehindClosedDoor(pos) || level.CheckFlag(pos.x, pos.y, GridFlag::TreasureBox)) return;
    // A speed of zero or less leaves the effect at the speed it comes with.
    const auto effect = EffectManager::Instance->GetEffect<RainbowTargetEffect>("RainbowNewEffect_Target");
    if (speed > 0) effect->SetSpeed(speed);
    effect->SetTarget(m_stage.CapsPool, true).SetLocalPosition(BoardStage::PlaceOf(pos)).SetDelay(delay);
    // The effect sits on the cell that is hit, so the line runs from there back to the rainbow.
    StretchBeam(effect->EffectObj(), BoardStage::PlaceOf(m_rainbowFrom) - BoardStage::PlaceOf(pos));
    std::string_view picture;
    BlockView* view = ViewAt(pos);
    const engine::Ref<engine::Sprite> layer = m_grid.At(pos).layer2;
    if (board.IsCovered(pos) || level.CheckFlag(pos.x, pos.y, GridFlag::Cage)) {
        picture = {};
    } else if (view != nullptr) {
        // A piece that isn't being eaten gets light alone and stays visible. One that is eaten
        // lends its picture to the beam and is hidden when the beam starts, unless its view serves
        // another piece by then.
        if (board.GetBlock(pos)->IsEating()) {
            picture = view->Picture->SpriteName();
            effect->OnStart([view, use = view->Use] {
                if (view->Use == use) view->SetHidden(true);
            });
            view->StandIn(effect);
        }
    } else if (layer && layer->Owner().IsActive()) {
        constexpr float Tail = 0.77f;  // the beam lets go so long before its own end
        picture = layer->SpriteName();
        effect->OnStart([layer] { layer->Owner().SetActive(false); });
        // The obstacle is drawn anew in the same call that takes its picture off the beam, so one
        // passes into the other. With a duration of 2 seconds this happens at 1.23. A duration
        // shorter than the tail gives 0 and not a negative time.
        effect->SetCallBack(
            [this, effect, pos] {
                effect->HideBlock();
                m_grid.ProcessGridSprites(pos.x, pos.y, true);
            },
            std::max(effect->GetDuration() - Tail, 0.0f));
    }
    effect->SetData(picture, LightOf(tint));
    effect->Play();
}

void BoardScreen::PlayBigCross(Position pos) {
    BlockView* view = ViewAt(pos);
    if (view == nullptr) return;
    // The piece's picture is read and the flight started before the view is lifted off. It starts
    // and ends on the same cell, so the animation plays where the piece stood.
    Flight("BigCross", view->Picture->SpriteName(), pos, pos)->Play();
    view->LiftOff();
}

void BoardScreen::PlayFlyBomb(Position from, Position to, TBlockColor color, TSpecialBlock carried, float delay) {
    PieceName picture("FlyBomb");
    // The title says at which angle its bomb is drawn, and that is added to the direction of the
    // flight: a way at 30 degrees and a drawing at 90 make 120.
    const float angle = AgileManager::angle_360(BoardStage::PlaceOf(from), BoardStage::PlaceOf(to)) +
                        TitleTraits::Current().FlyBombDrawnAt;
    const Flying flight = Flight("FlyBombMain", picture += ToNumber(color), from, to);
    if (carried != TSpecialBlock::Normal) {
        constexpr float Size = 46;
        // This block never reaches the board. It serves only to look up the sprite name for the
        // special kind and colour that the bomb carries.
        LogicBlock rider;
        rider.special = carried;
        rider.m_color = color;
        flight->Merge(Part("CarriedByFlyBomb", GameUitil::GetSpriteName(rider), Size));
    }
    // The bomb sets out unturned and reaches the angle of its way during the flight.
    flight->Dely(delay).RotateFromTo({}, {0, 0, angle}).Play();
}

void BoardScreen::PlayCollect(const CollectFlight& flight) {
    const BlockView* piece = ViewAt(flight.from);
    // Only a piece that is lifted already has to bridge its delay in the air. It then leaves with
    // JamFlyOn in place of the animation asked for, and HoverBefore shows it until the flight
    // starts.
    const bool waits = flight.delay > 0 && piece != nullptr && piece->IsLifted();
    const Flying flying = Flight(waits ? "JamFlyOn" : flight.animation, flight.picture,
                                 BoardStage::PlaceOf(flight.from), FromWorld(Logic().Head().TargetPlace(flight.slot)));
    // A layer of a cell must not hide the piece that stays there.
    constexpr float LayerSize = 46;
    if (IsLayer(Logic().PlayingStageData.CollectColors[flight.slot]))
        flying->Image(AgileAtlas::GameElement, flight.picture, {LayerSize, LayerSize});
    // Has to come before Play, because it ties the end of the hovering to the start of the flight.
    if (waits) HoverBefore(flying, flight);
    flying->Dely(flight.delay).OnAllComplete([this] { PlayCollectTick(); }).Play();
    constexpr float BasketDelay = 0.2f;
    // The basket moves only for CollectFruit, and only where the cell has an exit object. The
    // object is copied into the callback, so the cell isn't looked up again later.
    if (const engine::Object exit = m_grid.At(flight.from).specialExit; exit && flight.animation == "CollectFruit")
        After(BasketDelay, [exit] { PlayClip(exit, "basketTrigger"); });
}

// A lifted piece that waits for its turn hovers over its cell.
void BoardScreen::HoverBefore(const Flying& flying, const CollectFlight& flight) const {
    const auto effect = Effect("Hovering", flight.from);
    const engine::Ref<engine::Sprite> picture = effect->EffectObj().Get<engine::Sprite>("Piece");
    // Picks the atlas by the same rule as the flight, so that the hovering picture and the flying
    // one are the same sprite.
    picture->SetSprite(AtlasOf(flight.picture) == AgileAtlas::UISingle ? "UISingle" : "GameElement", flight.picture);
    picture->Owner().SetActive(true);
    effect->Play();
    // The hovering picture goes at the moment the flight takes over. The reference is tested
    // because the effect may have ended before that.
    flying->OnStart([picture](engine::Object) {
        if (picture) picture->Owner().SetActive(false);
    });
}

// Each piece that arrives soon after another ticks a step higher.
void BoardScreen::PlayCollectTick() {
    constexpr double Soon = 0.7;
    constexpr int Ticks = 8;
    const double now = engine::Time::SinceStart();
    // Pieces that arrive at 0, 0.5 and 1.4 seconds count 1, 2 and 1: the third comes 0.9 after the
    // second, which is too late to go on with the row.
    m_collectTicks = now - m_lastCollect < Soon ? m_collectTicks + 1 : 1;
    m_lastCollect = now;
    PieceName sound("Collect");
    PlaySound(sound += GameAudio::StepInRow(m_collectTicks, Ticks));
}

void BoardScreen::PlayPreGameItem(GameBlock& block, std::string_view picture, float delay) {
    BlockView& view = ViewOf(block);
    const engine::Vector3 place = BoardStage::PlaceOf(block.Cell());
    Flight("PreGameItem", picture, ScreenCenter(), place)->Dely(delay).Play();
    // The splash and the piece's clip both wait for the flight to land. With a delay of 0.5 and a
    // flight clip of 1 second they start at 1.5.
    Effect("StarSplashEffect", place, delay + GetDuration("PreGameItem"))->Play();
    PlayLater(view, "GenSpecial", delay + GetDuration("PreGameItem"));
}

void BoardScreen::PlayAddStep(int steps) {
    constexpr float Size = 130;
    constexpr int BoosterSteps = 3, PetSteps = 2;
    // The number of steps alone tells where they come from: 3 from the booster, 2 from the pet,
    // and any other number was bought. A change to one of these amounts has to be made here too,
    // or the wrong picture flies from the wrong place.
    const std::string_view picture = steps == BoosterSteps ? "ItemPreGame_PlusStep"
                                     : steps == PetSteps   ? "JokeAddStep"
                                                           : "ItemAfterGame_PlusStep";
    const bool isBought = steps != BoosterSteps && steps != PetSteps;
    // Bought steps fly from the offer in the window, the others from the middle of the screen.
    const engine::Vector3 from = isBought ? FromWorld(Logic().Windows().OfferPlace()) : ScreenCenter();
    const engine::Vector3 counter = FromWorld(Logic().Head().StepPlace());
    const Flying shown = AgileManager::Mode1("Add5Agile2");
    shown->Image(AgileAtlas::UISingle, picture, {Size, Size}).Camera(AgileManager::UIType::Game).Depth(ItemDepth);
    Flight("Add5Agile0", "", from, counter)->Object().Merge(shown).Play();
    // The glow waits for the length of the flight's clip, so that it lights up as the steps reach
    // the counter.
    Effect("GlowTarget", counter, GetDuration("Add5Agile0"))->Play();
}

void BoardScreen::PlayPetPower(Position from, TBlockColor color) {
    constexpr float Size = 40;
    PieceName picture("CollectColor");
    const Flying flight =
        Flight("PetCollectEnergy", "", BoardStage::PlaceOf(from), FromWorld(Logic().Head().PetPlace(color)), ItemDepth);
    // This image replaces the cell-sized one that Flight has set, and is taken from the other
    // atlas.
    flight->Image(AgileAtlas::UISingle, picture += ToNumber(color), {Size, Size}).Play();
}

void BoardScreen::PlayGetItem(Position from, PurchasedItem item) {
    Logic().Windows().AddGetItemParticle(item, WorldOf(from));
}

// The pieces shrink away, and the colour wand's ball in the middle of the screen throws them back.
void BoardScreen::PlayItemAColor(GameBlock& block) {
    CoverPiece(block);
    const engine::Vector3 place = BoardStage::PlaceOf(block.Cell());
    InPlaceOf(ViewOf(block), Flight("ItemAColor", block.SpriteName, ScreenCenter(), place, ItemDepth))->Play();
}

void BoardScreen::PlayStepReward(Position to) {
    constexpr engine::Vector2 Size{70, 110};
    const engine::Vector3 counter = FromWorld(Logic().Head().StepPlace());
    // The same angle is given for start and end below, so the picture points along its way and
    // doesn't spin.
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
        // The flight starts where the view stands now and not at a cell's place, so a piece that
        // is still off its cell doesn't jump.
        InPlaceOf(view, Flight("ReshuffleMerge", flight.block->SpriteName, view.Root.LocalPosition(),
                               BoardStage::PlaceOf(flight.to), Depth))
            ->Play();
    }
    // Sound and shake belong to the whole shuffle, so they are played once, outside the loop.
    PlaySound("Reshuffle");
    AgileManager::Mode2("ZoneClipShake", m_stage.Ground())->Play();
}

void BoardScreen::AddForcusEffect(Position pos, float startDuration, float endDuration, float intensity, float delay) {
    // The pieces must stay readable while the eye is drawn to a point.
    constexpr float Strength = 0.15f;
    // Without a camera manager the effect is simply left out, as it is for waves and shakes.
    if (CameraEffectManager* camera = CameraEffectManager::Singleton)
        camera->AddForcusEffect(BoardGeometry::GetXPos(pos), BoardGeometry::GetYPos(pos), startDuration, endDuration,
                                intensity * Strength, delay);
}

// More waves at once would only blur each other.
void BoardScreen::AddShockWavesEffect(Position pos) {
    constexpr int MostWaves = 3;
    // A count of 3 still gets its wave, and a count of 4 doesn't.
    if (BlastsNow() > MostWaves) return;
    if (CameraEffectManager* camera = CameraEffectManager::Singleton)
        camera->AddShockWavesEffect(BoardGeometry::GetXPos(pos), BoardGeometry::GetYPos(pos));
}

void BoardScreen::AddShakeCameraEffect(float xShake, float yShake, float speed, float time, float delay) {
    // The delay is spent here, so the manager gets none. It is looked up when the time comes,
    // because it may have gone while the shake waited.
    After(delay, [xShake, yShake, speed, time] {
        if (CameraEffectManager* camera = CameraEffectManager::Singleton)
            camera->AddShakeCameraEffect(xShake, yShake, speed, time);
    });
}
