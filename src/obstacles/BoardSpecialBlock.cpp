/*
 * Links an obstacle to its board and, where that is the live one, to its picture. Show sets
 * m_shown only there, so refreshing and removing leave the view alone elsewhere, and so does a
 * second DestroyBlock.
 */
#include "obstacles/BoardSpecialBlock.h"

#include "engine/base/Errors.h"

void BoardSpecialBlock::DestroyBlock() {
    if (m_shown) Board().View().RemoveSpecialBlock(*this);
    m_shown = false;
}

void BoardSpecialBlock::RefreshView() {
    if (m_shown) Board().View().RefreshSpecialBlock(*this);
}

GameArea& BoardSpecialBlock::Board() const {
    if (levelBoard == nullptr) throw engine::Error("a special block without a board");
    return static_cast<GameArea&>(*levelBoard);
}

void BoardSpecialBlock::Show() {
    m_shown = Board().IsGameType();
    if (m_shown) Board().View().ShowSpecialBlock(*this);
}

void BoardSpecialBlock::Leave() {
    Board().PlayingStageData->specialBlockData->RemoveBlock(this);
}

void BoardSpecialBlock::EmptyCell() {
    Board().DisplaceBlock(position);
}
