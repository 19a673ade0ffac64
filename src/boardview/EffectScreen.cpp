// What flies, and the animations that the rules start by name.
#include "board/GameUitil.h"
#include "boardview/BoardScreen.h"
#include "play/GameLogic.h"

void BoardScreen::PlayCollect(const CollectFlight& flight) {
    m_effects.Play({.name = flight.animation,
                    .from = BoardStage::PlaceOf(flight.from),
                    .to = FromWorld(GameLogic::Singleton->Head().TargetPlace(flight.slot)),
                    .picture = flight.picture,
                    .delay = flight.delay});
}

void BoardScreen::PlayAnimation(const BoardAnimation& animation) {}
