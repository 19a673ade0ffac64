// The four special blocks get their rules: what each does to the board when it appears and when it is hit.
#pragma once

namespace SpecialBlocks {

// Makes level files create blocks with these rules.
void Register();

}  // namespace SpecialBlocks
