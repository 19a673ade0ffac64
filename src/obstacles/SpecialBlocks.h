// The rules of the four special blocks: what each does to the board when it appears and when it is hit. They ask for
// the board that is acting, so they play on the live board and on the simulated one alike.
#pragma once

namespace SpecialBlocks {

// Makes level files create blocks with these rules.
void Register();

}  // namespace SpecialBlocks
