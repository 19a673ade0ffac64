// How pieces, obstacles and targets look, by name and colour.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"

namespace {

using Tints = std::array<uint32_t, 6>;  // red, green and blue of Purple to Cyan

struct TitleTints {
    SkinName title;
    Tints tints;
};

constexpr TitleTints Titles[] = {
    {SkinName::Lumenvale, {0xFA70F9, 0x49DA49, 0x81F1FF, 0xFFEF7D, 0xFB4B4A, 0x79E0FF}},
    {SkinName::Marisquo, {0xEE93FF, 0x9ED270, 0xE0D0EC, 0xF5D296, 0xDA7074, 0x5AD9F6}},
    {SkinName::Juniperel, {0xDE93E4, 0xD4EF57, 0xFFB12F, 0xFFF282, 0xD93A3F, 0x4ED7F2}},
    {SkinName::Pennarow, {0xF473EF, 0x96F661, 0xFFB138, 0xFEFC6F, 0xFF544F, 0x91E4F8}},
    {SkinName::Quillane, {0xEEA5F9, 0x96F876, 0xFEC94F, 0xECD0EF, 0xFE5356, 0x74DEFB}},
    {SkinName::Ivoryn, {0xFD22F9, 0x76F30C, 0xFFA610, 0xFFE928, 0xF52100, 0x00AAFA}},
    {SkinName::Nimbrel, {0xFC86FF, 0x93F47F, 0xFFCD47, 0xFDF463, 0xFF5D52, 0x6AE3FA}},
    {SkinName::Opaliss, {0xFFA2FF, 0xABF35A, 0xFCDA7F, 0xFEF083, 0xFE7F7E, 0x93ECFE}},
    {SkinName::Elmshade, {0xFF71FF, 0xE2FF90, 0xFDC255, 0xFEF28E, 0xF97E74, 0xA6F9FF}},
    {SkinName::Saffrel, {0xFF71FF, 0xE2FF90, 0xFDC255, 0xFEF28E, 0xF97E74, 0xA6F9FF}},
    {SkinName::Hazelmoor, {0xAB97F5, 0x81E61D, 0x5EEAFC, 0xFBE95F, 0xFF6A43, 0xFFCE51}},
    {SkinName::Rosmarel, {0xFB60F8, 0x81F366, 0xFBB91E, 0xFFF461, 0xEA6766, 0x3AE1FB}},
};

// Targets that aren't plain colours.
struct Icon {
    TBlockColor target;
    std::string_view picture;
};

constexpr Icon Icons[] = {
    {TBlockColor::Nut1, "Item8Inbottle"},    {TBlockColor::Nut2, "Item9Inbottle"},
    {TBlockColor::Jelly, "IceBlock_Icon"},   {TBlockColor::SelfGrowBlock, "SelfGrowInBottle"},
    {TBlockColor::Stone, "StoneInbottle"},   {TBlockColor::BigGrid1, "BigGridCard0"},
    {TBlockColor::BigGrid2, "BigGridCard1"}, {TBlockColor::BigGrid3, "BigGridCard2"},
    {TBlockColor::WenXiang, "WenXiang"},     {TBlockColor::Bomb, "Bomb"},
    {TBlockColor::LineBomb, "LineBomb"},     {TBlockColor::XBomb, "XBomb"},
    {TBlockColor::ColorBomb, "Rainbow"},     {TBlockColor::RandomBox, "RandBoxIcon"},
    {TBlockColor::Bee, "milkBlock_Icon"},    {TBlockColor::Flower, "Flower"},
    {TBlockColor::Virus, "Virus"},           {TBlockColor::SuperVirus, "SuperVirus"},
    {TBlockColor::Syrup, "Syrup1"},          {TBlockColor::ColorBubble, "ColorBubble"},
    {TBlockColor::FlyBomb, "FlyBomb"},       {TBlockColor::Flame, "StonemanCollect"},
    {TBlockColor::HiddenBlock, "Rabbit"},    {TBlockColor::InBoxCollect, "CollectBoxTarget"},
    {TBlockColor::Grass, "Grass"},           {TBlockColor::PaintBucket, "PaintBucket"},
};

}  // namespace

engine::Color GameUitil::ConvertToColor(TBlockColor color) {
    if (!IsPlainColor(color)) return {};
    for (const TitleTints& entry : Titles) {
        if (entry.title != GameEnviroment::Instance().CurSkin) continue;
        const int bytes = static_cast<int>(entry.tints[ToNumber(color) - 1]);
        return engine::Color::FromBytes(bytes >> 16, bytes >> 8 & 0xff, bytes & 0xff);
    }
    return {};
}

std::string_view GameUitil::GetGridImgStr(GridFlag flag) {
    switch (flag) {
        case GridFlag::Jelly:
            return "Jelly";
        case GridFlag::JellyDouble:
            return "JellyDouble";
        case GridFlag::Stone:
            return "Stone";
        case GridFlag::Stone2:
            return "Stone2";
        case GridFlag::Chocolate:
            return "SelfGrowBlock";
        default:
            return {};
    }
}

std::string_view GameUitil::GetImgByDelyGen(const DelyGen& generated) {
    return generated.genSpecial != TSpecialBlock::Normal ? GetSpecialImgStr(generated.genSpecial)
                                                         : GetGridImgStr(generated.genFlag);
}

PieceName GameUitil::CollectColorToIcon(TBlockColor color, bool showJelly) {
    if (IsPlainColor(color)) {
        PieceName name("Item");
        name += ToNumber(color);
        if (color == FestiveColor()) name += "_christmas";
        return name;
    }
    const StageData* level = GlobalVars::CurStageData.get();
    if (color == TBlockColor::Jelly && !showJelly && level != nullptr && level->MinBeeCount > 0)
        return "milkBlock_Icon";
    for (const Icon& icon : Icons)
        if (icon.target == color) return icon.picture;
    return {};
}

TDirection GameUitil::GetDirFromPos(Position from, Position to) {
    if (to.x == from.x && to.y != from.y) return to.y > from.y ? TDirection::EDir_Down : TDirection::EDir_Up;
    if (to.y == from.y && to.x != from.x) return to.x > from.x ? TDirection::EDir_Right : TDirection::EDir_Left;
    if (to.x > from.x) return to.y > from.y ? TDirection::EDir_DownRight : TDirection::EDir_UpRight;
    return to.y > from.y ? TDirection::EDir_LeftDown : TDirection::EDir_LeftUp;
}
