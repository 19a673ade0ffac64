// The words of the puzzle that every room shares: colours, special pieces, directions, states and hits. Level files,
// the profile and the server hold their numbers, so the order of the members is fixed.
#pragma once

#include <string_view>

// The number of a member, as files store it and arrays are indexed by it.
template <typename Enum>
constexpr int ToNumber(Enum value) {
    return static_cast<int>(value);
}

// A piece's colour, and at the same time every kind of thing that a level can ask the player to collect.
// Colours 1 to 6 are played with; a piece of colour None has no colour.
enum class TBlockColor : int {
    None,
    Purple,
    Green,
    Blue,
    Yellow,
    Red,
    Cyan,
    NotInUse,
    Nut1,
    Nut2,
    Jelly,
    SelfGrowBlock,
    Stone,
    BigGrid1,
    BigGrid2,
    BigGrid3,
    WenXiang,
    TimeBomb,
    Bomb,
    LineBomb,
    XBomb,
    ColorBomb,
    Bomb_Bomb,
    Bomb_LineBomb,
    Bomb_ColorBomb,
    Bomb_XBomb,
    XBomb_LineBomb,
    XBomb_ColorBomb,
    XBomb_XBomb,
    LineBomb_ColorBomb,
    LineBomb_LineBomb,
    ColorBomb_ColorBomb,
    RandomBox,
    Bee,
    Honey,
    Flower,
    Flower1,
    Flower2,
    Flower3,
    Flower4,
    Flower5,
    Flower6,
    Virus,
    FissionVirus,
    SuperVirus,
    Syrup,
    ColorBubble,
    FlyBomb,
    BoxLayer1,
    BoxLayer2,
    BoxLayer3,
    BoxLayer4,
    BoxLayer5,
    Flame,
    HiddenBlock,
    InBoxCollect,
    Grass,
    PaintBucket,
    MaxCount,  // the number of values, no colour
};

// What a piece is besides its colour.
enum class TSpecialBlock : int {
    Normal,
    ColorBubble,
    EatLineDir0,  // clears its column
    EatLineDir1,  // clears its row
    XBomb,
    Bomb,
    Rainbow,  // the colour bomb
    WenXiang,
    TimeBomb,
    RandomBox,
    Bee,
    RandomItemBox,
    Virus,
    FissionVirus,
    SuperVirus,
    Syrup,
    Nut,
    FlyBomb,
    Key,
    Flame,
    InBoxCollect,
    InBoxEmpty,
    PaintBucket,
    Max,  // the number of values, no kind
};

enum class TDirection : int {
    EDir_Up,
    EDir_Right,
    EDir_Down,
    EDir_Left,
    EDir_UpRight,
    EDir_DownRight,
    EDir_LeftDown,
    EDir_LeftUp,
};

enum class BlockState : int {
    Normal,     // at rest
    Locked,     // held in place by what stands on its cell
    Moving,     // falling
    MovingEnd,  // finishing a fall
    Eating,     // removed when its eat time has passed
};

// What last hit a block or a cell.
enum class HitType : int { None, Match, LineBomb, Bomb, Rainbow, Item, FlyBomb };

enum class BlockAreaType : int {
    GameBlock,  // the live board
    AIBlock,    // the copy on which moves are simulated
};

// The members' names, as logs, sprites and tools use them; empty for a number that is no member.
std::string_view NameOf(TBlockColor color);
std::string_view NameOf(TSpecialBlock special);
