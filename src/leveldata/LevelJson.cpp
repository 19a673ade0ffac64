/*
 * Converts a level's hidden and special blocks between JSON text and their data classes. Reading
 * checks each list's structure first: a missing list or a wrong type tag throws and ends the whole
 * read, while a readable block that breaks the board's rules costs only that block. Readers take a
 * block's place from its own members, so the nesting of the special block list does not decide
 * where a block goes. Writing emits more than reading takes back, such as cover cells and scroll
 * paper points.
 */
#include "leveldata/LevelJson.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Json.h"
#include "leveldata/HiddenBlockData.h"
#include "leveldata/SpecialBlockData.h"

using engine::Json;

namespace {

constexpr const char* TypeTag = "$type";
constexpr const char* ModuleName = "Game";

Json ToJson(Position position) {
    Json value;
    value["x"] = position.x;
    value["y"] = position.y;
    return value;
}

Position ToPosition(const Json& value) {
    if (!value.is_object()) throw engine::Error("a position is missing");
    return {engine::GetMember<int>(value, "x"), engine::GetMember<int>(value, "y")};
}

// An absent member and a null one both give `otherwise`. A member that is present but is no object
// still throws in ToPosition.
Position GetPosition(const Json& object, std::string_view name, Position otherwise) {
    const Json* member = engine::FindMember(object, name);
    return member == nullptr || member->is_null() ? otherwise : ToPosition(*member);
}

// The result refers into `object`, so the parsed document must outlive it; both readers hold the
// document in a local for that reason.
const Json& Array(const Json& object, std::string_view name) {
    const Json* member = engine::FindMember(object, name);
    if (member == nullptr || !member->is_array()) throw engine::Error("the list " + std::string(name) + " is missing");
    return *member;
}

void LogLeftOut(const std::string& what, Position position) {
    engine::Log::Error("A " + what + " that does not fit the level is left out: " + std::to_string(position.x) + ", " +
                       std::to_string(position.y));
}

// The range lies on the board and holds the block, which has no more cells than it can keep covers.
bool Fits(const HiddenBlock& block) {
    // Compares with `end - from` instead of adding `from + length`, which could overflow for a
    // huge length. From 7 with length 2 and end 9 passes, as 2 <= 2; length 3 does not.
    const auto inside = [](int from, int length, int end) { return from >= 0 && length >= 1 && length <= end - from; };
    // The order matters: once the range has passed, it is 1 to 9 each way, and the size is bounded
    // by it. The product in the last test is therefore at most 81 and can't overflow.
    return inside(block.point.x, block.range.x, BoardColumns) && inside(block.point.y, block.range.y, BoardRows) &&
           inside(0, block.size.x, block.range.x) && inside(0, block.size.y, block.range.y) &&
           block.size.x * block.size.y <= HiddenBlock::MaxCovers;
}

std::unique_ptr<SpecialBlock> ReadSpecialBlock(const Json& value) {
    const std::string tag = engine::GetMember<std::string>(value, TypeTag);
    // The class name is the part before the comma. In a tag without one, `find` gives npos and the
    // whole tag is taken as the name.
    std::unique_ptr<SpecialBlock> block = SpecialBlockFactory::Create(std::string_view(tag).substr(0, tag.find(',')));
    if (block == nullptr) throw engine::Error("no special block is called '" + tag + "'");
    block->position = GetPosition(value, "position", {});
    block->hp = engine::GetMember<int>(value, "hp");
    const int color = engine::GetMember<int>(value, "color");
    // Tested before the cast, which would let any number through. Cyan is the highest colour
    // accepted.
    if (color < 0 || color > ToNumber(TBlockColor::Cyan)) throw engine::Error("no colour: " + std::to_string(color));
    block->color = static_cast<TBlockColor>(color);
    return block;
}

// Cuts a scroll paper to the board. False for a block that lies off the board or would never go.
bool FitToBoard(SpecialBlock& block, int lastRow) {
    if (!block.position.IsOnBoard()) return false;
    const SpecialType type = block.GetSpecialType();
    // Must come before the test of `hp` below, so that the test judges the paper as it is after
    // the cut.
    if (type == SpecialType::ScrollPaper) block.CoverDownTo(lastRow);
    // Only scroll papers and explosives need `hp` above 0; the other kinds pass with 0.
    return block.hp > 0 || (type != SpecialType::ScrollPaper && type != SpecialType::Explosive);
}

Json ToJson(const SpecialBlock& block) {
    const SpecialType type = block.GetSpecialType();
    Json value;
    value[TypeTag] = std::string(SpecialBlockFactory::ClassName(type)) + "," + ModuleName;
    value["position"] = ToJson(block.position);
    if (type == SpecialType::Explosive || type == SpecialType::PaintBucket) value["color"] = ToNumber(block.color);
    if (type == SpecialType::Explosive || type == SpecialType::ScrollPaper) value["hp"] = block.hp;
    if (type == SpecialType::ScrollPaper) {
        // Set before the loop, so that a paper without points still gets an empty list.
        value["points"] = Json::array();
        for (Position point : block.points) value["points"].push_back(ToJson(point));
    }
    return value;
}

}  // namespace

HiddenBlockData LevelJson::ReadHiddenBlocks(std::string_view text) {
    HiddenBlockData data;
    const Json document = engine::ParseJson(text);
    for (const Json& value : Array(document, "hiddenBlocks")) {
        if (!value.is_object()) throw engine::Error("a hidden block is no object");
        HiddenBlock block;
        block.point = GetPosition(value, "point", block.point);
        block.range = GetPosition(value, "range", block.range);
        block.size = GetPosition(value, "size", block.size);
        // A block that was given no range or size is judged by the defaults of HiddenBlock, which
        // the reads above passed as their fallback.
        if (Fits(block))
            data.hiddenBlocks.push_back(std::move(block));
        else
            LogLeftOut("hidden block", block.point);
    }
    return data;
}

std::string LevelJson::Write(const HiddenBlockData& data) {
    Json document;
    // `blocks` refers to the list inside `document`, so what is pushed below lands in the document
    // itself.
    Json& blocks = document["hiddenBlocks"] = Json::array();
    for (const HiddenBlock& block : data.hiddenBlocks) {
        Json value;
        value["point"] = ToJson(block.point);
        value["range"] = ToJson(block.range);
        value["size"] = ToJson(block.size);
        // Output only: ReadHiddenBlocks takes point, range and size and does not read the covers.
        value["coverPos"] = Json::array();
        for (Position cover : block.coverPos) value["coverPos"].push_back(ToJson(cover));
        blocks.push_back(std::move(value));
    }
    return engine::PrintJson(document);
}

std::unique_ptr<SpecialBlockData> LevelJson::ReadSpecialBlocks(std::string_view text, int lastRow) {
    auto data = std::make_unique<SpecialBlockData>();
    const Json document = engine::ParseJson(text);
    // Three levels of lists: columns, the cells of a column, and the blocks that share a cell.
    for (const Json& column : Array(document, "specialBlocks"))
        for (const Json& cell : column)
            for (const Json& value : cell) {
                std::unique_ptr<SpecialBlock> block = ReadSpecialBlock(value);
                // Copied now because PlaceBlock takes ownership of the block, and the log line
                // still needs the position afterwards.
                const Position position = block->position;
                // PlaceBlock is tried only for a block that passed FitToBoard. A refusal by either
                // one is logged the same way.
                if (!FitToBoard(*block, lastRow) || !data->PlaceBlock(std::move(block)))
                    LogLeftOut("special block", position);
            }
    return data;
}

std::string LevelJson::Write(const SpecialBlockData& data) {
    Json document;
    Json& columns = document["specialBlocks"] = Json::array();
    for (const auto& column : data.specialBlocks) {
        Json cells = Json::array();
        for (const SpecialBlockData::CellList& list : column) {
            // Not made a list up front, unlike `cells`, so a cell without blocks is written as
            // null.
            Json blocks;
            for (const std::unique_ptr<SpecialBlock>& block : list) blocks.push_back(ToJson(*block));
            cells.push_back(std::move(blocks));
        }
        columns.push_back(std::move(cells));
    }
    return engine::PrintJson(document);
}
