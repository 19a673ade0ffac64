// What belongs to each kind of piece and obstacle: the target it counts for, the names it is drawn, eaten and heard by,
// and the orders in which the rules go through the kinds.
#pragma once

#include <array>
#include <functional>
#include <string_view>

#include "core/PuzzleEnums.h"
#include "engine/base/Math.h"
#include "leveldata/GridFlag.h"
#include "leveldata/Position.h"

class LogicBlock;
class PieceName;
class StageData;
struct DelyGen;

struct GameUitil {
    // The order in which the special kinds are offered to a new piece, reset and recounted.
    static constexpr std::array<TSpecialBlock, 18> SpecialDropPrioritylevel{
        TSpecialBlock::ColorBubble,   TSpecialBlock::Bee,         TSpecialBlock::Syrup,
        TSpecialBlock::TimeBomb,      TSpecialBlock::Virus,       TSpecialBlock::FissionVirus,
        TSpecialBlock::SuperVirus,    TSpecialBlock::WenXiang,    TSpecialBlock::RandomBox,
        TSpecialBlock::RandomItemBox, TSpecialBlock::EatLineDir0, TSpecialBlock::EatLineDir1,
        TSpecialBlock::Bomb,          TSpecialBlock::XBomb,       TSpecialBlock::FlyBomb,
        TSpecialBlock::Rainbow,       TSpecialBlock::Key,         TSpecialBlock::Flame};

    // The obstacles that can be hit from the cell next door.
    static constexpr std::array IndirectionEatGridFlag{
        GridFlag::Jelly,     GridFlag::JellyDouble, GridFlag::Stone,     GridFlag::Stone2, GridFlag::Stone3,
        GridFlag::Stone4,    GridFlag::Stone5,      GridFlag::Stone6,    GridFlag::Flower, GridFlag::BigBlock,
        GridFlag::JetBottle, GridFlag::Chocolate,   GridFlag::CollectBox};

    // The line bombs, the X bomb, the bomb, the colour bomb and the flying bomb.
    static constexpr bool IsBomb(TSpecialBlock special) {
        return (special >= TSpecialBlock::EatLineDir0 && special <= TSpecialBlock::Rainbow) ||
               special == TSpecialBlock::FlyBomb;
    }
    static constexpr bool IsPlainColor(TBlockColor color) {
        return color >= TBlockColor::Purple && color <= TBlockColor::Cyan;
    }

    // The collect target that stands for a special piece, None where there is none.
    static TBlockColor GetBlockColor(TSpecialBlock special);
    // The collect target that a cell's obstacle counts as in a loaded level; the flag must be a single one.
    static TBlockColor GetColorByGridFlag(GridFlag flag, int gridId, const StageData* loadedLevel);

    // The first of the level's targets of that kind, or -1.
    static int FindCollectSlot(const StageData& level, TBlockColor kind);

    // What plays when a special piece is eaten.
    static std::string_view GetEatEffectStr(TSpecialBlock special);
    static std::string_view GetEatAudioStr(TSpecialBlock special);
    static std::string_view GetEatAnimStr(TSpecialBlock special);
    // The picture of a kind, as lists and flights show it.
    static std::string_view GetSpecialImgStr(TSpecialBlock special);
    // The picture that a piece shows, with its own colour.
    static PieceName GetSpriteName(const LogicBlock& block);

    // The rest is for the screen.

    // The tint that the title gives to effects of a colour; white where it has none.
    static engine::Color ConvertToColor(TBlockColor color);
    // The picture of a single obstacle, or of what a piece leaves around it; empty for all others.
    static std::string_view GetGridImgStr(GridFlag flag);
    static std::string_view GetImgByDelyGen(const DelyGen& generated);
    // The picture of a collect target, empty where it has none. In a level with bees jelly is milk, unless `showJelly`.
    static PieceName CollectColorToIcon(TBlockColor color, bool showJelly);
    // Where one cell lies as seen from another.
    static TDirection GetDirFromPos(Position from, Position to);
    // The colour whose pieces wear winter dress during the festival; None outside it. The festival's room answers.
    static inline std::function<TBlockColor()> FestiveColor = [] { return TBlockColor::None; };
};
