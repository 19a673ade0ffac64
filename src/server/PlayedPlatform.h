// A social platform of made-up people, for play and tests. Each is a file, ann.json with his name, the file of his
// picture and the names of his friends' files; whoever knows its name can hold his device.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/services/Json.h"
#include "server/Request.h"
#include "server/SocialPlatform.h"

namespace server {

class PlayedPlatform : public SocialPlatform {
public:
    // The first part of the addresses of all its requests.
    static constexpr const char* Folder = "v4.0";

    // Throws where the folder is missing or a file is nobody. `address` is the server's own.
    PlayedPlatform(const std::filesystem::path& people, const std::string& address);

    std::string OwnerOf(const std::string& token) const override;
    // What the platform tells a game.
    Answer AnswerTo(const Request& request) const;

private:
    struct Person {
        std::string Id, Token, Name, Picture;
        std::vector<std::string> Friends;
    };
    const Person* Find(const std::string Person::*field, const std::string& value) const;
    Answer LogIn(const Request& request) const;
    engine::Json FriendsOf(const Person& person) const;

    const std::string m_address;
    std::map<std::string, Person> m_people;  // by their files
};

}  // namespace server
