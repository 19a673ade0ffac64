// The two values of a level file that are JSON: its hidden blocks and its special blocks.
#pragma once

#include <memory>
#include <string>
#include <string_view>

struct HiddenBlockData;
class SpecialBlockData;

namespace LevelJson {

// Throws where the text can't be read. Blocks that don't fit the board are logged and left out.
HiddenBlockData ReadHiddenBlocks(std::string_view text);
std::string Write(const HiddenBlockData& blocks);

// Throws where the text can't be read. Scroll papers end at the level's last row at the latest.
std::unique_ptr<SpecialBlockData> ReadSpecialBlocks(std::string_view text, int lastRow);
std::string Write(const SpecialBlockData& blocks);

}  // namespace LevelJson
