// What a cell of a level is made of: one bit a member, all of a cell's bits in one 64-bit word. A cell without any
// flag is a hole in the board. Level files store the words, so the bits are fixed.
//
// An obstacle is a flag that is named in TakesCell or KeepsPiece, below. Most rules follow from there;
// CellObstacles::HitObstacle says what a hit does to it, and the compiler asks for its picture, its letter and its
// brush.
#pragma once

#include <bit>
#include <cstdint>

enum class GridFlag : int64_t {
    None = 0,
    GenerateCap = 1LL << 0,  // a playing cell that holds a piece
    Jelly = 1LL << 1,
    JellyDouble = 1LL << 2,
    Birth = 1LL << 3,           // old levels only, as all the other marks of birth below
    NotGenerateCap = 1LL << 4,  // a cell that an obstacle fills; clearing the obstacle turns it into GenerateCap
    Stone = 1LL << 5,
    Cage = 1LL << 6,
    Chocolate = 1LL << 7,
    FruitExit = 1LL << 8,  // nuts leave the board here
    Portal = 1LL << 9,
    PortalStart = 1LL << 10,
    PortalEnd = 1LL << 11,
    BigBlock = 1LL << 12,  // covered by a big grid
    Stone2 = 1LL << 13,
    FruitBirth = 1LL << 14,
    Stone3 = 1LL << 15,
    Stone4 = 1LL << 16,
    Stone5 = 1LL << 17,
    Stone6 = 1LL << 18,
    ChocolateMachine = 1LL << 19,
    WenXiangBirth = 1LL << 20,
    TimeBomberBirth = 1LL << 21,
    MilkBirth = 1LL << 22,
    RandomBoxBirth = 1LL << 23,
    Flower = 1LL << 24,
    VirusBirth = 1LL << 25,
    FissionVirusBirth = 1LL << 26,
    SuperVirusBirth = 1LL << 27,
    JetBottle = 1LL << 28,
    ExtendBirth = 1LL << 29,
    TreasureBox = 1LL << 30,
    FishBirth = 1LL << 31,  // plain pieces eaten here turn into flying bombs while its hit points last
    RoundDoor = 1LL << 32,
    Torch = 1LL << 33,  // flames leave the board here
    CollectBox = 1LL << 34,
};

constexpr GridFlag operator|(GridFlag a, GridFlag b) {
    return static_cast<GridFlag>(static_cast<int64_t>(a) | static_cast<int64_t>(b));
}
constexpr GridFlag operator&(GridFlag a, GridFlag b) {
    return static_cast<GridFlag>(static_cast<int64_t>(a) & static_cast<int64_t>(b));
}
constexpr GridFlag operator~(GridFlag flag) {
    return static_cast<GridFlag>(~static_cast<int64_t>(flag));
}

// Of any number of layers.
constexpr GridFlag AnyJelly = GridFlag::Jelly | GridFlag::JellyDouble;
constexpr GridFlag AnyStone =
    GridFlag::Stone | GridFlag::Stone2 | GridFlag::Stone3 | GridFlag::Stone4 | GridFlag::Stone5 | GridFlag::Stone6;

// The obstacles. A cell has one at most.
// No piece can be where one of these is. Such a cell is NotGenerateCap, too.
constexpr GridFlag TakesCell = AnyStone | GridFlag::Chocolate | GridFlag::ChocolateMachine | GridFlag::Flower |
                               GridFlag::JetBottle | GridFlag::BigBlock;
// These lie around a piece, which can't leave.
constexpr GridFlag KeepsPiece = GridFlag::Cage | GridFlag::TreasureBox | GridFlag::CollectBox;
constexpr GridFlag AnyObstacle = TakesCell | KeepsPiece;
// A match on the next cell hits all but these: a cage is hit through its piece, a treasure box opens to keys alone, and
// a chocolate machine never goes.
constexpr GridFlag HitFromBeside = AnyObstacle & ~(GridFlag::Cage | GridFlag::TreasureBox | GridFlag::ChocolateMachine);

// How many layers of obstacles these flags stand for: one each, but for jelly and stone of several layers.
constexpr int LayersOf(GridFlag flags) {
    struct Layered {
        GridFlag flag;
        int layers;
    };
    constexpr Layered Several[] = {{GridFlag::JellyDouble, 2}, {GridFlag::Stone2, 2}, {GridFlag::Stone3, 3},
                                   {GridFlag::Stone4, 4},      {GridFlag::Stone5, 5}, {GridFlag::Stone6, 6}};
    int count = std::popcount(static_cast<uint64_t>(flags));
    for (const auto& [flag, layers] : Several)
        if ((flags & flag) != GridFlag::None) count += layers - 1;
    return count;
}

// The flags that the rows of a table are for. So the compiler tells where a table lacks an obstacle.
template <typename Rows>
constexpr GridFlag FlagsOf(const Rows& rows) {
    GridFlag all = GridFlag::None;
    for (const auto& row : rows) all = all | row.flag;
    return all;
}
