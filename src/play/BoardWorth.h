// How near a level is to its targets, for the bot that compares moves.
#pragma once

class AIBlockArea;
class GameLogic;

namespace BoardWorth {

// The worth of a simulated board that was copied from the level's own: what was collected, what lies in the way, how
// far nuts and flames still have to go, the special pieces at hand, and how near time bombs are to their end.
double Rate(const GameLogic& level, AIBlockArea& board);
// The simulated board has all that the level still asked for.
bool MeetsTargets(const GameLogic& level, AIBlockArea& board);

}  // namespace BoardWorth
