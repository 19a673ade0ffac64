#include "map/RewardBoards.h"

#include "ui/MeshAtlas.h"

void RewardBoards::Clear(engine::Object area) {
    m_levelRewardsObjMap.clear();
    m_area = area;
}

bool RewardBoards::Shows(int key, const std::string& sprite) const {
    const auto board = m_levelRewardsObjMap.find(key);
    return board != m_levelRewardsObjMap.end() &&
           board->second.Get<MeshAtlas>("StageRewardBoard")->SpriteName() == sprite;
}

void RewardBoards::Place(int key, engine::Object at, const std::string& sprite) {
    engine::Object& board = m_levelRewardsObjMap[key];
    if (!board) {
        board = m_levelRewardsObjInstance.Clone(m_area);
        board.SetName("Reward" + std::to_string(key));
        board.SetPosition(at.Position());
    }
    board.SetActive(true);
    board.Get<MeshAtlas>("StageRewardBoard")->SetSpriteName(sprite);
}

void RewardBoards::Hide(int key) const {
    const auto board = m_levelRewardsObjMap.find(key);
    if (board != m_levelRewardsObjMap.end()) board->second.SetActive(false);
}

void RewardBoards::Remove(int key) {
    const auto board = m_levelRewardsObjMap.find(key);
    if (board == m_levelRewardsObjMap.end()) return;
    board->second.Destroy();
    m_levelRewardsObjMap.erase(board);
}
