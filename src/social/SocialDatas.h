// The player and his friends, as the social platform knows them.
#pragma once

#include <string>
#include <vector>

struct SocialUser {
    std::string Name;
    std::string Id;
    std::string ImgUrl;  // of the picture
};

struct SocialMe {
    std::string Id, Name, Email, Gender, Locale, HeadUrl;
};

struct SocialDatas {
    static SocialDatas Instance;

    SocialMe Me;
    std::vector<SocialUser> FriendsInsideGameList;  // those who play, too
    std::vector<SocialUser> FriendsOutsideGameList;
};
inline SocialDatas SocialDatas::Instance;
