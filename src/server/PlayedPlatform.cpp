/*
 * Plays the part of a social platform, with people read from JSON files. The constructor fills
 * m_people, and the other methods just read it. A game gets a token from LogIn and shows it with
 * later requests, where AnswerTo finds the caller by it and gives his profile or his friends.
 * OwnerOf lets other code turn a token into a person's id.
 */
#include "server/PlayedPlatform.h"

#include "engine/services/Codec.h"
#include "engine/services/Files.h"
#include "engine/services/PictureFile.h"
#include "server/JsonFiles.h"

namespace server {

namespace {

constexpr const char* App = "people";  // the id that each game has here

// Digits, as platforms have them; the same for the same person at each server.
std::string IdOf(const std::string& file) {
    constexpr size_t Length = 12;
    // Twelve hexadecimal digits are 48 bits, so the number fits easily into 64 bits and has at
    // most 15 decimal digits.
    return std::to_string(std::stoull(engine::Codec::Sha256(file).substr(0, Length), nullptr, 16));
}

Answer RefusalOf(const std::string& words) {
    return Answer::Of({{"error", {{"message", words}}}}, 400);
}

}  // namespace

PlayedPlatform::PlayedPlatform(const std::filesystem::path& people, const std::string& address)
    : m_address(address + "/" + Folder + "/") {
    for (const std::filesystem::path& file : JsonFiles::In(people)) {
        const engine::Json told = JsonFiles::Read(file);
        const std::string name = file.stem().string(), picture = engine::GetMember<std::string>(told, "picture");
        // The key is the file's name without its extension. Logging in and the lists of friends
        // use this name, not the one that is shown.
        Person& person = m_people[name];
        person.Id = IdOf(name);
        // Derived from the file's name, so a token that a game has kept still fits after a
        // restart.
        person.Token = engine::Codec::Sha256("token of " + name);
        person.Name = engine::GetMember<std::string>(told, "name");
        if (!picture.empty()) person.Picture = engine::Files::ReadExisting(people / picture);
        // Friends are kept as names and looked up in FriendsOf, because their files may not have
        // been read yet.
        for (const engine::Json& other : told.value("friends", engine::Json::array()))
            person.Friends.push_back(engine::JsonText(other));
    }
}

// The pointer to a member lets one loop search by token or by id. It gives null where nobody fits.
const PlayedPlatform::Person* PlayedPlatform::Find(const std::string Person::*field, const std::string& value) const {
    for (const auto& [file, person] : m_people)
        if (person.*field == value) return &person;
    return nullptr;
}

std::string PlayedPlatform::OwnerOf(const std::string& token) const {
    const Person* owner = Find(&Person::Token, token);
    return owner == nullptr ? "" : owner->Id;
}

Answer PlayedPlatform::AnswerTo(const Request& request) const {
    std::vector<std::string> path = request.Path;
    std::erase(path, "");  // some requests begin with a slash of their own
    // Missing parts become empty texts, so that path[1] and path[2] exist for any request; parts
    // beyond the third are dropped. It must come before the references below, which resizing could
    // leave dangling.
    path.resize(3);
    const std::string &who = path[1], &what = path[2];
    // Logging in comes before the search for a token, as the game has none yet.
    if (who == "login" && request.Method == "POST") return LogIn(request);
    const Person* caller = Find(&Person::Token, request.Bearer);
    const Person* person = who == "me" ? caller : Find(&Person::Id, who);
    // Pictures are given out before a token is asked for, so the plain addresses that FriendsOf
    // lists can be opened without one.
    if (what == "picture" && person != nullptr && !person->Picture.empty())
        return {200, person->Picture, engine::PictureType(person->Picture)};
    if (caller == nullptr) return RefusalOf("an access token is needed");
    if (who == "app") return Answer::Of({{"id", App}});
    // Apart from pictures, a caller reads about himself alone, as "me" or by his own id.
    if (person != caller) return RefusalOf("no such request");
    if (what.empty()) return Answer::Of({{"id", caller->Id}, {"name", caller->Name}});
    return what == "friends" ? Answer::Of({{"data", FriendsOf(*caller)}}) : RefusalOf("no such request");
}

Answer PlayedPlatform::LogIn(const Request& request) const {
    const auto found = m_people.find(engine::GetMember<std::string>(request.Document(), "person"));
    if (found == m_people.end()) return RefusalOf("there is nobody of this name");
    return Answer::Of({{"access_token", found->second.Token}, {"id", found->second.Id}});
}

engine::Json PlayedPlatform::FriendsOf(const Person& person) const {
    engine::Json friends = engine::Json::array();
    for (const std::string& file : person.Friends) {
        const auto found = m_people.find(file);
        // A friend without a file of his own is left out.
        if (found == m_people.end()) continue;
        const Person& other = found->second;
        friends.push_back({{"id", other.Id},
                           {"name", other.Name},
                           {"picture", {{"data", {{"url", m_address + other.Id + "/picture"}}}}}});
    }
    return friends;
}

}  // namespace server
