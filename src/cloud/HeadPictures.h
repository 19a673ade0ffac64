// Players' pictures. A head is one text, as records hold it: the number of a head of the game, or the address of a
// picture. SocialHeadTexture shows either.
#pragma once

#include <string>

#include "cloud/CloudGameUser.h"
#include "core/Stored.h"
#include "engine/base/Event.h"
#include "engine/base/Life.h"
#include "engine/render/Texture.h"

class HeadPictures {
public:
    static bool IsAddress(const std::string& head) { return head.find("http") != std::string::npos; }
    // What to show of another player, by his record: who has no head gets the first one of the game.
    static std::string HeadOfOther(const std::string& head) { return head.empty() ? "1" : head; }

    // The picture at that address, or none where it can't be had. Each is downloaded once a run, for all who ask.
    using Answer = engine::Callback<void(engine::TexturePtr picture)>;
    static void DownLoadHead(const std::string& address, const Answer& answer);

    // The player's own, where it isn't a head of the game.
    static const engine::TexturePtr& MyHeadImg() { return s_mine; }
    static void SetMyHeadImg(engine::TexturePtr picture);
    static inline engine::Event<> OnDownloadHead;

    // Where that lies on the social platform, until others can see a copy, and where the copy lies. Empty without one.
    static inline Stored<std::string> SocialHeadUrl{"SocialHeadUrl"}, PublishedUrl{"HeadUrl"};

    // The player's head; a picture that others see wins.
    static std::string GetUserHeadStr();

    // Makes the picture at the address the player's own, and puts it where everybody can see it. The address itself
    // stays here. The action doesn't run where there is no such picture.
    static void SaveHeadImg(const std::string& address, const engine::Call& ended);
    // Puts a picture file on the back end and its address into the player's record.
    static void UploadHeadImage(const std::string& bytes, const engine::Call& ended);

    // The end of the game, or another player: the own picture goes, and with `all` the others.
    static void Forget(bool all);

private:
    static inline engine::TexturePtr s_mine;
};
