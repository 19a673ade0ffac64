#include "rewards/PetSkills.h"

#include <algorithm>

#include "core/GameEnviroment.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "engine/scene/Localization.h"
#include "map/MapRoles.h"
#include "rewards/PetManager.h"

namespace {

// The pet that makes pieces of a colour worth more.
PetEnum ScorePet(TBlockColor color) {
    switch (color) {
        case TBlockColor::Purple:
            return PetEnum::Pet_Anole1;
        case TBlockColor::Green:
            return PetEnum::Pet_Anole2;
        case TBlockColor::Blue:
            return PetEnum::Pet_Anole3;
        case TBlockColor::Yellow:
            return PetEnum::Pet_Anole4;
        default:
            return PetEnum::None;
    }
}

std::string Percent(double part) {
    return std::to_string(TypeExtend::ToInt(part * 100)) + "%";
}

}  // namespace

int PetSkills::AddPetScore(TBlockColor color, int score) const {
    const PetObj* pet = m_pets.GetPetObj(ScorePet(color));
    if (pet == nullptr) return score;
    return score + static_cast<int>(static_cast<double>(static_cast<float>(score * pet->level)) * 0.1);
}

int PetSkills::GetPetExtraChallengeChance() const {
    const PetObj* goat = m_pets.GetPetObj(PetEnum::Pet_Goat);
    return goat == nullptr ? 0 : goat->level + 1;
}

int PetSkills::GetPetExtraChallengeScore(PetEnum pet) const {
    const PetObj* owned = m_pets.GetPetObj(pet);
    const bool works = owned != nullptr && (owned->petData->type == PetType::PetType_Passive ||
                                            m_pets.Places.GetUsedIndexInChallenge(pet) >= 0);
    return works ? GetPetExtraChallengeScore(pet, owned->level) : 0;
}

int PetSkills::GetPetExtraChallengeScore(PetEnum pet, int level) const {
    if (pet == PetEnum::Pet_Goat) return level;
    return pet == PetEnum::Pet_ChallengeScore ? 2 * level : 0;
}

int PetSkills::GetReduceHeartInterval() const {
    const PetObj* rabbit = m_pets.GetPetObj(PetEnum::Pet_Rabbit);
    return rabbit == nullptr ? 0 : 60 * rabbit->level;
}

int PetSkills::HelpsFrom(PetEnum pet) const {
    const int use = m_pets.GetPetData(pet)->canUseInChallenge;
    if (use == PetData::TakesPlace && PetPlaces::PlacesInChallenge() == 0) return PetPlaces::StagesForFirstSlot + 1;
    const bool waits = use == PetData::HelpsFromHome && !ChallengeOffer::Current().HasOpenChallenge();
    return waits ? GameEnviroment::Instance().OpenChallengeStageNum : 0;
}

// The number in a pet's description.
std::string PetSkills::SkillValue(PetEnum pet, int level) const {
    switch (pet) {
        case PetEnum::Pet_Goat:
            return std::to_string(level + 1);  // the first one comes with the pet itself
        case PetEnum::Pet_Joke:
        case PetEnum::Pet_Rabbit:
            return std::to_string(level);
        case PetEnum::Pet_Bear:
        case PetEnum::Pet_Octopus:
        case PetEnum::Pet_Duck:
        case PetEnum::Pet_Crocodile: {
            const PetData* data = m_pets.GetPetData(pet);
            return data == nullptr ? std::string() : std::to_string(data->needPowerPoint - 20 * (level - 1));
        }
        case PetEnum::Pet_Pirate:
            return Percent(0.10 + 0.05 * (level - 1));
        case PetEnum::Pet_Anole1:
        case PetEnum::Pet_Anole2:
        case PetEnum::Pet_Anole3:
        case PetEnum::Pet_Anole4:
            return Percent(0.1 * level);
        case PetEnum::Pet_Anole5:
            return Percent(0.2 * level);
        default:
            return {};
    }
}

PetSkills::SkillDescription PetSkills::GetPetSkillDescription(PetEnum pet) const {
    const PetObj* owned = m_pets.GetPetObj(pet);
    SkillDescription skill = DescribeSkill(pet, owned == nullptr ? 1 : owned->level);
    if (owned == nullptr) skill.next = skill.current;
    return skill;
}

PetSkills::SkillDescription PetSkills::GetPetSkillDescription(PetEnum pet, int level) const {
    return DescribeSkill(pet, std::max(level, 1));
}

PetSkills::SkillDescription PetSkills::DescribeSkill(PetEnum pet, int level) const {
    std::string pattern = engine::Localization::Get("PetUnlockInfo" + std::to_string(ToNumber(pet)));
    std::replace(pattern.begin(), pattern.end(), '@', '\n');
    return {engine::Localization::Format(pattern, {SkillValue(pet, level)}),
            engine::Localization::Format(pattern, {SkillValue(pet, level + 1)})};
}
