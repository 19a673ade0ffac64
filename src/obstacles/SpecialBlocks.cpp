/*
 * Ties four special block types to the functions that make them, so that the factory can build
 * each by type.
 */
#include "obstacles/SpecialBlocks.h"

#include "obstacles/BoardSpecialBlock.h"

void SpecialBlocks::Register() {
    SpecialBlockFactory::Register(SpecialType::ScrollPaper, MakeScrollPaper);
    SpecialBlockFactory::Register(SpecialType::Grassland, MakeGrassland);
    SpecialBlockFactory::Register(SpecialType::Explosive, MakeExplosive);
    SpecialBlockFactory::Register(SpecialType::PaintBucket, MakePaintBucket);
}
