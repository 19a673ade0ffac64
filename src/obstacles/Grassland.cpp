// Grass: it lies under the play and spreads over everything that is eaten together with it.
#include "obstacles/BoardSpecialBlock.h"

namespace {

class Grassland : public BoardSpecialBlock {
public:
    Grassland() : BoardSpecialBlock(SpecialType::Grassland) {}

    void CreateBlock() override { Show(); }
    void OnAdded() override { Board().Host().TriggerCollect(TBlockColor::Grass, "", position); }
};

}  // namespace

std::unique_ptr<SpecialBlock> MakeGrassland() {
    return std::make_unique<Grassland>();
}
