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
    NotInUse,  // a seventh colour; no level has it
    Nut1,      // nuts are brought down to an exit; there are two kinds
    Nut2,
    Jelly,          // layers under the pieces
    SelfGrowBlock,  // chocolate
    Stone,          // layers of stones
    BigGrid1,       // big grids, such as cakes, cover several cells
    BigGrid2,
    BigGrid3,
    WenXiang,  // a censer
    TimeBomb,
    Bomb,
    LineBomb,  // of either direction
    XBomb,
    ColorBomb,
    Bomb_Bomb,  // from here on, two specials that are swapped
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
    Bee,      // bees, and the honey that they leave
    Honey,    // counted as Bee
    Flower,   // a whole one
    Flower1,  // from here on, petals of each colour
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
    BoxLayer1,  // the layers of a collect box; no level asks for them
    BoxLayer2,
    BoxLayer3,
    BoxLayer4,
    BoxLayer5,
    Flame,
    HiddenBlock,   // a rabbit under the jelly
    InBoxCollect,  // a chick in a collect box
    Grass,         // to spread over the whole board
    PaintBucket,
    MaxCount,  // the number of values, no colour
};

// What a piece is besides its colour.
enum class TSpecialBlock : int {
    Normal,
    ColorBubble,    // changes its colour after each move
    EatLineDir0,    // the line bomb that clears its column
    EatLineDir1,    // the one that clears its row
    XBomb,          // clears both diagonals
    Bomb,           // clears the cells around it
    Rainbow,        // the colour bomb: clears all pieces of one colour
    WenXiang,       // a censer: it swallows the ray of a line bomb
    TimeBomb,       // the level is lost when its moves have run out
    RandomBox,      // turns into what is drawn when it is eaten
    Bee,            // leaves honey in its cell
    RandomItemBox,  // has an item for the player
    Virus,          // sits on a piece, and moves on to the next one after each move
    FissionVirus,   // the same; a hit splits it in two
    SuperVirus,     // jumps, takes two hits, and recovers from the first
    Syrup,          // a jar that spills jelly and more over the cells around it
    Nut,            // leaves by an exit at the bottom; no hit takes it
    FlyBomb,        // flies to the cell where a hit helps most
    Key,            // opens the treasure boxes
    Flame,          // rises with each hit; one that reaches a torch burns the board
    InBoxCollect,   // a chick in a collect box
    InBoxEmpty,     // a collect box without one
    PaintBucket,    // takes on the colour of its first hit, and goes with the next one of it
    Max,            // the number of values, no kind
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
