#include "map/PlayerHead.h"

#include "cloud/HeadPictures.h"
#include "engine/scene/MeshPicture.h"
#include "ui/MeshAtlas.h"

PlayerHead::PlayerHead(engine::Object head) : m_headTrans(head), m_hops(head.GetBelow<engine::ClipPlayer>()) {}

void PlayerHead::Show(bool visible) const {
    m_headTrans.SetActive(visible);
    m_hops->Stop();
    m_hops->Sample("HeadHop", m_hops->Length("HeadHop"));
}

void PlayerHead::PutBetween(engine::Object from, engine::Object to, float part) const {
    m_headTrans.SetPosition(engine::Lerp(from.Position(), to.Position(), part) + Offset);
}

void PlayerHead::RefreshMySocialHead() const {
    const engine::TexturePtr picture = HeadPictures::MyHeadImg();
    const std::string head = HeadPictures::GetUserHeadStr();
    const bool isDownloaded = HeadPictures::IsAddress(head);
    // Once it is there, this is called again.
    if (picture == nullptr && isDownloaded) HeadPictures::DownLoadHead(head, {});
    const engine::Object chosen = m_headTrans.Find("CloudHeadPlayer");
    m_headTrans.Find("MySocialHead").SetActive(picture != nullptr);
    chosen.SetActive(picture == nullptr);
    if (picture == nullptr) return chosen.Get<MeshAtlas>()->SetSpriteName("Head" + (isDownloaded ? "1" : head));
    SetPicture(m_headTrans.Find("SocialHead3d"), picture);
}

void PlayerHead::SetPicture(engine::Object mesh, engine::TexturePtr picture) {
    mesh.Get<engine::MeshPicture>()->Look =
        std::make_shared<engine::Material>(engine::Material{"Head", std::move(picture), {}, false});
}
