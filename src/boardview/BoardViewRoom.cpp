/*
 * Registers the board's components before the plain room is handed out.
 */
#include "boardview/BoardViewRoom.h"

#include "boardview/BoardScreen.h"

std::unique_ptr<Room> StartBoardView() {
    BoardScreen::RegisterComponents();
    return std::make_unique<Room>();
}
