// Shows a player's head wherever one is seen. What records hold of it is one text: the number of a head of the game,
// the address of a picture, or the name of a sprite. See assets/windows/Parts/Head.xml.
#pragma once

#include <string>

#include "engine/scene/Sprite.h"

class SocialHeadTexture : public engine::Component {
public:
    engine::Ref<engine::Picture> Head;             // a picture that was downloaded
    engine::Ref<engine::Sprite> LoadingImg;        // while it is on its way
    engine::Ref<engine::Sprite> BeforeLoadingImg;  // a head of the game; may be missing

    // An empty text is the player's own head.
    void TryDisplayHead(const std::string& head);
    // Another player's.
    void DisplayOther(const std::string& head);
    // Shows the head of the game that stood there before the picture.
    void HideImg();

    static void Describe(engine::Fields& fields);

private:
    void DownLoad(const std::string& address);
    void StartLoadingHead();
    void EndLoadingHead(engine::TexturePtr picture);
    void ShowSprite(const std::string& name);
    void ShowAlone(const engine::Ref<engine::BasicSprite>& part) const;

    std::string m_address;  // of the picture that is shown or on its way
};
