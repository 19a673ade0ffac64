// What the next tap on a drawn board sets, as chosen in the editor's window.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/PuzzleEnums.h"

struct BigGridData;
struct Portal;

enum class TEditState : int {
    None,
    ChangeColor,
    ChangeSpecial,
    EditStageGrid,
    EditPowerDown,
    EditBigGrid,
    Eat,
    EditPortal,
    EditPortalTransporter,
    DelPortal,
    EditBear,
    DeleteBear,
    EditRope,
    EditHiddenBlockRange,
    EditHiddenBlockSize,
    DeleteHiddenBlock,
};

// One choice for the whole program, read by the brushes at the moment of the tap.
struct ChosenBrush {
    static inline TEditState EditState = TEditState::None;
    static inline TBlockColor EditingColor = TBlockColor::None;
    static inline TSpecialBlock EditingSpecial = TSpecialBlock::Normal;
    static inline int64_t EditingGrid = 0;  // flags of a cell
    // May be null; then painting BigBlock covers no further cells.
    static inline std::shared_ptr<BigGridData> EditingBigGrid;
    // Holds the beginning between the two taps of a link; its flag is carried over to the next
    // one.
    static inline std::shared_ptr<Portal> EditingPortal;
    // When empty, the rope brush removes the cell's ropes.
    static inline std::vector<TDirection> EditDir;
    static inline bool IsEditingBirth = true;
    static inline std::vector<TSpecialBlock> EditExtendSpecialBirth;
};
