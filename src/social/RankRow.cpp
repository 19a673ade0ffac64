/*
 * Fills the named children of a row object from the fields of a RankRow.
 */
#include "social/RankRow.h"

#include "cloud/SocialHeadTexture.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "social/UIUserInfo.h"
#include "ui/PlayerName.h"

void RankRow::Show(engine::Object row) const {
    constexpr int Crowns = 3;
    // Rank 2 shows the sprite "no2" and an empty number; rank 4 hides the crown and shows "4".
    const bool hasCrown = Rank >= 1 && Rank <= Crowns;
    row.Find("crown").SetActive(hasCrown);
    if (hasCrown) row.Get<engine::Sprite>("crown")->SetSprite("no" + std::to_string(Rank));
    row.Get<engine::Label>("Rank")->SetText(hasCrown ? "" : std::to_string(Rank));
    ShowPlayerName(row.Get<engine::Label>("Name"), Name);
    row.Get<engine::Label>("Score")->SetText(Points);
    row.Get<SocialHeadTexture>("SocialHead")->DisplayOther(Head);
    const auto button = row.Get<engine::Button>();
    button->SetSprites(IsOwn ? "bg-wt-myscroe" : Index % 2 == 0 ? "bg-wt-ranklist_bright" : "bg-wt-ranklist_dark");
    // The id is captured by copy, since a tap may come after this RankRow is gone.
    button->SetClick([id = UserId] { UIUserInfo::ShowDetailsByUserId(id); });
}
