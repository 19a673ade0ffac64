#include "leveldata/CustomConfig.h"

#include <optional>

#include "core/ConfigOperator.h"
#include "core/GameEnviroment.h"
#include "core/TextValues.h"
#include "engine/base/Errors.h"
#include "leveldata/CapsConfig.h"

namespace {

struct TitleVersion {
    SkinName title;
    std::optional<Channel> channel;  // none: every channel that has no row of its own before this one
    int number;
    const char* text;
    const char* dotted;
};

constexpr TitleVersion TitleVersions[] = {
    {SkinName::Ambertide, {}, 855002, "855002", "8.5.5002"},
    {SkinName::Belvista, Channel::GooglePlay, 9000004, "9000004", "9.00.0004"},
    {SkinName::Belvista, {}, 1003115, "1003115", "1.0.3115"},
    {SkinName::Corallume, {}, 190000, "190000", "1.9.0000"},
    {SkinName::Dunmarra, {}, 789000, "789000", "7.8.9000"},
    {SkinName::Elmshade, {}, 873, "8.7.3", "8.7.3"},
    {SkinName::Fernhollow, {}, 820000, "820000", "8.2.0000"},
    {SkinName::Glimmerby, {}, 140, "1.4.0", "1.4.0"},
    {SkinName::Hazelmoor, {}, 871, "8.7.1", "8.7.1"},
    {SkinName::Ivoryn, Channel::Pontar, 100, "1.0.0", "1.0.0"},
    {SkinName::Ivoryn, {}, 106, "1.0.6", "1.0.6"},
    {SkinName::Juniperel, {}, 157, "1.5.7", "1.5.7"},
    {SkinName::Kestrelle, {}, 124, "1.2.4", "1.2.4"},
    {SkinName::Lumenvale, {}, 873, "8.7.3", "8.7.3"},
    {SkinName::Marisquo, {}, 2140, "1.4.0", "1.4.0"},
    {SkinName::Nimbrel, {}, 872, "8.7.2", "8.7.2"},
    {SkinName::Opaliss, {}, 871, "8.7.1", "8.7.1"},
    {SkinName::Pennarow, {}, 135, "1.3.5", "1.3.5"},
    {SkinName::Quillane, {}, 872, "8.7.2", "8.7.2"},
    {SkinName::Rosmarel, {}, 872, "8.7.2", "8.7.2"},
    {SkinName::Saffrel, {}, 873, "8.7.3", "8.7.3"},
    {SkinName::Tamberlo, {}, 100, "1.0.0", "1.0.0"},
    {SkinName::Umbrisk, {}, 100, "1.0.0", "1.0.0"},
    {SkinName::Velloran, {}, 100, "1.0.0", "1.0.0"},
    {SkinName::Dunmarra2, {}, 100, "1.0.0", "1.0.0"},
};

}  // namespace

void CustomConfig::Init(const ConfigOperator& config) {
    GuideRewards.clear();
    const std::string rewards = config.GetStringValue("GuideRewards");
    for (const std::string_view reward : Split(rewards, "|", Pieces::Filled))
        engine::Guard("GameConfig GuideRewards",
                      [&] { GuideRewards.push_back(CapsConfig::TranslateStrToRewards(reward)); });
    config.ReadSetting("OpenLuckyDrawStage", OpenLuckyDrawStage);
    config.ReadSetting("OpenGiftStage", OpenGiftStage);
    config.ReadSetting("OpenFailWatchVideoStage", OpenFailWatchVideoStage);
}

void CustomConfig::InitVersionCode() {
    GameEnviroment& build = GameEnviroment::Instance();
    for (const TitleVersion& version : TitleVersions) {
        if (version.title != build.CurSkin || (version.channel && version.channel != build.EditorChannel)) continue;
        build.clientVersionNumber = version.number;
        build.VersionString = version.text;
        build.GAVersion = version.dotted;
        return;
    }
}
