// The board comes in piece by piece.
#include "boardview/BoardScreen.h"

void BoardScreen::PlayIntro() {}
