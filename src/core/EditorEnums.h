// What the level editor does with a tap on the board, and which variant of a level it works on.
#pragma once

enum class EditStageLoadMode : int { Normal, TestB, TestC, Easy, Hard };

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
