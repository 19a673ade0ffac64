/*
 * Sorts a head's text into an address, a number or a sprite name, and lets at most one of three
 * widgets show it. A picture goes through DownLoad and the loading sign to EndLoadingHead; the
 * rest goes straight to ShowSprite. Both ways share m_address, which names the picture wanted now,
 * so a late answer for another one is dropped.
 */
#include "cloud/SocialHeadTexture.h"

#include "cloud/HeadPictures.h"
#include "engine/base/Text.h"
#include "ui/UIToolkits.h"

void SocialHeadTexture::TryDisplayHead(const std::string& head) {
    const std::string shown = head.empty() ? HeadPictures::GetUserHeadStr() : head;
    if (HeadPictures::IsAddress(shown)) return DownLoad(shown);
    // "7" becomes "Head7", "0" and "-3" become "Head1", and a text that is no number is taken as
    // the sprite's own name.
    const std::optional<int> number = engine::ParseNumber<int>(shown);
    ShowSprite(!number ? shown : *number < 1 ? "Head1" : "Head" + shown);
}

void SocialHeadTexture::DisplayOther(const std::string& head) {
    TryDisplayHead(HeadPictures::HeadOfOther(head));
}

void SocialHeadTexture::DownLoad(const std::string& address) {
    // The exchange stores the new address and compares the old one, so asking again for the same
    // picture neither starts a second download nor brings back the loading sign.
    if (std::exchange(m_address, address) == address) return;
    StartLoadingHead();
    HeadPictures::DownLoadHead(
        address, engine::Free([self = engine::Ref<SocialHeadTexture>(this), address](engine::TexturePtr picture) {
            // The widget may be gone, or show somebody else by now.
            if (!self || self->m_address != address) return;
            // This ends in HideImg, which empties m_address, so the same address can be tried
            // again later.
            if (picture == nullptr) return self->TryDisplayHead("Head1");
            self->EndLoadingHead(std::move(picture));
        }));
}

void SocialHeadTexture::StartLoadingHead() {
    ShowAlone(LoadingImg);
}

void SocialHeadTexture::EndLoadingHead(engine::TexturePtr picture) {
    Head->SetTexture(std::move(picture));
    ShowAlone(Head);
}

void SocialHeadTexture::ShowSprite(const std::string& name) {
    if (BeforeLoadingImg) BeforeLoadingImg->SetSprite(name);
    HideImg();
}

void SocialHeadTexture::HideImg() {
    // Disowns a download still on its way: its answer no longer matches and is ignored.
    m_address.clear();
    Head->SetTexture(nullptr);
    ShowAlone(BeforeLoadingImg);
}

void SocialHeadTexture::ShowAlone(const engine::Ref<engine::BasicSprite>& part) const {
    for (const engine::Ref<engine::BasicSprite>& each :
         {engine::Ref<engine::BasicSprite>(Head), engine::Ref<engine::BasicSprite>(LoadingImg),
          engine::Ref<engine::BasicSprite>(BeforeLoadingImg)})
        UIToolkits::SetActive(each, each == part);
}

void SocialHeadTexture::Describe(engine::Fields& fields) {
    fields.Add("head", &SocialHeadTexture::Head)
        .Add("loadingImg", &SocialHeadTexture::LoadingImg)
        .Add("beforeLoadingImg", &SocialHeadTexture::BeforeLoadingImg);
}
