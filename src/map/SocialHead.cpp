#include "map/SocialHead.h"

#include "engine/scene/Sprite.h"
#include "map/MapRoles.h"

void SocialHead::Show(engine::Object head, const std::string& picture) {
    const bool isDownloaded = picture.find("http") != std::string::npos;
    const auto builtIn = head.Get<engine::Sprite>("Head");
    builtIn->SetSprite("Head" + (isDownloaded || picture.empty() ? "1" : picture));
    if (!isDownloaded) return;
    MapFriends::Current().LoadPicture(
        picture, engine::Free([place = head.Get<engine::Picture>("Picture")](engine::TexturePtr loaded) {
            if (place) place->SetTexture(std::move(loaded));
        }));
}
