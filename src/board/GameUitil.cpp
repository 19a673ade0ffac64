/*
 * Answers what belongs to a kind of piece or obstacle: its collect target and the names of its
 * picture, sound, animation and effect. Lookups by kind go through one table, with a neutral entry
 * for numbers outside it. The name of a piece's own picture is built apart, from a prefix, the
 * colour's number and at times a dress suffix, and falls back to the table where the kind has no
 * prefix. Targets of obstacles may depend on the loaded level.
 */
#include "board/GameUitil.h"

#include "board/GameBlock.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/CustomConfig.h"
#include "leveldata/StageData.h"

namespace {

// The table of these is constexpr, so its views point at static text and may be kept longer than
// any piece.
struct Kind {
    TBlockColor target;  // the collect target that stands for it
    std::string_view picture;
    std::string_view eatAudio;
    std::string_view eatAnim;
    std::string_view eatEffect;
};

// By TSpecialBlock; the compiler tells that one is missing.
constexpr std::array<Kind, ToNumber(TSpecialBlock::Max)> Kinds = std::to_array<Kind>({
    {TBlockColor::None, "Item1", "Eat", "EatAnim", CapsConfig::EatEffect},
    {TBlockColor::ColorBubble, "ColorBubble1", "Eat", "EatAnim", CapsConfig::BubbleEatEffect},
    {TBlockColor::LineBomb, "Line1_0", "CreateBombLineX", "EatAnim", CapsConfig::EatEffect},
    {TBlockColor::LineBomb, "Line1_1", "CreateBombLineX", "EatAnim", CapsConfig::EatEffect},
    {TBlockColor::None, "XBomb1", "CreateBombLineX", "EatAnim", CapsConfig::EatEffect},
    {TBlockColor::Bomb, "Bomb1", "CreateBomb", "EatAnim", CapsConfig::BombEatEffect},
    {TBlockColor::ColorBomb, "Rainbow", "CreateRainbow", "EatAnim", CapsConfig::RainbowEatEffect},
    {TBlockColor::WenXiang, "WenXiang", "EatHex", "EatAnim", ""},
    {TBlockColor::TimeBomb, "Timebomb1", "Eat", "EatAnim", CapsConfig::EatEffect},
    {TBlockColor::RandomBox, "RandBox1", "Eat", "", CapsConfig::EatEffect},
    {TBlockColor::Bee, "Bee", "Jelly", "EatAnim", ""},
    {TBlockColor::None, "ItemBox1", "Eat", "EatAnim", CapsConfig::EatEffect},
    {TBlockColor::Virus, "Virus", "EatHex", "", ""},
    {TBlockColor::FissionVirus, "FissionVirus", "EatHex", "", ""},
    {TBlockColor::SuperVirus, "SuperVirus", "EatHex", "EatAnim", ""},
    {TBlockColor::Syrup, "Syrup1", "Jelly", "EatAnim", ""},
    {TBlockColor::Nut1, "Item8", "Eat", "EatAnim", "Item8"},
    {TBlockColor::FlyBomb, "FlyBomb1", "CreateBomb", "EatAnim", CapsConfig::BombEatEffect},
    {TBlockColor::None, "Key1", "Eat", "EatAnim", ""},
    {TBlockColor::Flame, "Stoneman", "Eat", "EatAnim", ""},
    {TBlockColor::None, "", "Eat", "EatAnim", ""},
    {TBlockColor::None, "", "Eat", "EatAnim", ""},
    {TBlockColor::PaintBucket, "PaintBucket_00", "EatHex", "EatAnim", ""},
});

// Takes any number: below 0 or from Max up it gives Unknown, which has no target, picture or
// effect but still the common sound and animation.
const Kind& KindOf(TSpecialBlock special) {
    static constexpr Kind Unknown{TBlockColor::None, "", "Eat", "EatAnim", ""};
    const int number = ToNumber(special);
    return number >= 0 && number < ToNumber(TSpecialBlock::Max) ? Kinds[number] : Unknown;
}

// Counts on from BigGrid1 by the number that the level maps the grid to: 0 gives BigGrid1 itself,
// 2 the value two further on. Without a level, or for a grid that isn't in the map, the answer is
// None.
TBlockColor BigGridColor(int gridId, const StageData* loadedLevel) {
    const int* id = loadedLevel == nullptr ? nullptr : loadedLevel->BigGridsMap.TryGet(gridId);
    return id == nullptr ? TBlockColor::None : static_cast<TBlockColor>(ToNumber(TBlockColor::BigGrid1) + *id);
}

// During the festival one colour wears winter dress, in the kinds that have one.
bool IsFestive(const LogicBlock& block) {
    // The range relies on the order of the enum from EatLineDir0 to Bomb. The test for None is
    // needed because FestiveColor answers None outside the festival, and a piece without a colour
    // would otherwise match it.
    const TSpecialBlock kind = block.special;
    return (kind == TSpecialBlock::Normal || (kind >= TSpecialBlock::EatLineDir0 && kind <= TSpecialBlock::Bomb)) &&
           block.m_color != TBlockColor::None && block.m_color == GameUitil::FestiveColor();
}

}  // namespace

TBlockColor GameUitil::GetBlockColor(TSpecialBlock special) {
    return KindOf(special).target;
}
std::string_view GameUitil::GetEatEffectStr(TSpecialBlock special) {
    // The table leaves the effect of these two kinds empty; the shared name comes from
    // CustomConfig.
    const bool spillsHoney = special == TSpecialBlock::Bee || special == TSpecialBlock::Syrup;
    return spillsHoney ? std::string_view(CustomConfig::BeeEatEffect) : KindOf(special).eatEffect;
}
std::string_view GameUitil::GetEatAudioStr(TSpecialBlock special) {
    return KindOf(special).eatAudio;
}
std::string_view GameUitil::GetEatAnimStr(TSpecialBlock special) {
    return KindOf(special).eatAnim;
}
std::string_view GameUitil::GetSpecialImgStr(TSpecialBlock special) {
    return KindOf(special).picture;
}

TBlockColor GameUitil::GetColorByGridFlag(GridFlag flag, int gridId, const StageData* loadedLevel) {
    // Compares the whole value, not single bits, so a cell's combined flags must be taken apart
    // before the call.
    switch (flag) {
        case GridFlag::Jelly:
        case GridFlag::JellyDouble:
            // Jelly counts toward the bees as soon as the level asks for at least one; without a
            // level it stays Jelly.
            return loadedLevel != nullptr && loadedLevel->MinBeeCount > 0 ? TBlockColor::Bee : TBlockColor::Jelly;
        case GridFlag::Stone:
        case GridFlag::Stone2:
        case GridFlag::Stone3:
        case GridFlag::Stone4:
        case GridFlag::Stone5:
        case GridFlag::Stone6:
            return TBlockColor::Stone;
        case GridFlag::Chocolate:
        case GridFlag::ChocolateMachine:
            return TBlockColor::SelfGrowBlock;
        case GridFlag::BigBlock:
            return BigGridColor(gridId, loadedLevel);
        case GridFlag::Flower:
            return TBlockColor::Flower;
        case GridFlag::JetBottle:
            return TBlockColor::Cyan;
        default:
            return TBlockColor::None;
    }
}

// Looks at the kind of a slot only, not at its count, so a slot with nothing to collect can be
// found too.
int GameUitil::FindCollectSlot(const StageData& level, TBlockColor kind) {
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        if (level.CollectColors[slot] == kind) return slot;
    return -1;
}

// Starts from the kind's prefix, which the cases below complete or replace. With colour number 3 a
// normal piece gives Item3, in festive dress Item3_christmas, and a line bomb Line3_0 or Line3_1
// with the dress after the direction.
PieceName GameUitil::GetSpriteName(const LogicBlock& block) {
    // What stands before the colour's number; kinds without a colour have names of their own below.
    static constexpr std::array<std::string_view, ToNumber(TSpecialBlock::Max)> Coloured{
        "Item", "Item", "Line", "Line", "XBomb",   "Bomb", "", "", "Timebomb", "RandBox",      "", "ItemBox", "",
        "",     "",     "",     "",     "FlyBomb", "Key",  "", "", "",         "PaintBucket_0"};

    const int color = ToNumber(block.m_color);
    const std::string_view dress = IsFestive(block) ? "_christmas" : "";
    // The kind is used as an index without the range check of KindOf, so it must lie below Max.
    PieceName name(Coloured[ToNumber(block.special)]);
    switch (block.special) {
        case TSpecialBlock::EatLineDir0:
            name += color;
            name += "_0";
            return name += dress;
        case TSpecialBlock::EatLineDir1:
            name += color;
            name += "_1";
            return name += dress;
        case TSpecialBlock::FissionVirus:
            // The picture with a number belongs to a hit count of 0.
            return block.specialHitCount != 0 ? "FissionVirus" : "FissionVirus1";
        case TSpecialBlock::Syrup:
            // The number here is the hit count and not the colour: a count of 2 gives Syrup_2.
            name = "Syrup_";
            return name += block.specialHitCount;
        case TSpecialBlock::Nut:
            // Only index 1 gives Item8; every other index, 0 included, gives Item9.
            return block.nutIndex == 1 ? "Item8" : "Item9";
        case TSpecialBlock::InBoxCollect:
            return "CollectBoxTarget";
        default:
            // A kind with an empty prefix shows the table's picture, without colour or dress: a
            // Rainbow piece gives Rainbow whatever its colour.
            if (name.Empty()) return GetSpecialImgStr(block.special);
            name += color;
            return name += dress;
    }
}
