/*
 * Fetches pictures by address, makes small rounded textures of them, and uploads the player's own.
 * DownLoadHead goes through the map, where all who ask for one address share a download; Fetch
 * gets the file, Read decodes it on a job, and EndDownload stores the texture and answers.
 * SaveHeadImg uses Fetch too, but passes by the map and goes on to Upload, which saves a record,
 * fills it and publishes it. Only Read takes a lock, so the map and s_mine must be used from one
 * thread.
 */
#include "cloud/HeadPictures.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>

#include "cloud/CloudFileBucket.h"
#include "cloud/CloudLoginManager.h"
#include "core/BaseApplication.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Http.h"
#include "engine/services/Jobs.h"
#include "engine/services/Picture.h"
#include "profile/LocalUser.h"

namespace {

// One address: a picture, or those who wait for it.
struct WebImg {
    // Null while the download is running.
    engine::TexturePtr Img;
    std::vector<HeadPictures::Answer> Waiting;
};
std::map<std::string, WebImg> s_downLoadHeadMap;

// A picture file as it came, and what it shows. Both are empty where there is none.
struct Download {
    std::string Bytes;
    bool IsGif = false;
    engine::Pixels Pixels;
};
using Downloaded = engine::Callback<void(const Download& download)>;

// No head is drawn larger; the rest would only fill the memory.
constexpr int LongestSide = 256;
// Of a file. Asked for no size, social platforms send small ones, and the back end takes none that is larger.
constexpr int LongestFileSide = 1024;
constexpr size_t LargestFile = 256 << 10;

// The square in the middle. Each pixel is the mean of those that it takes the place of.
engine::Pixels Shrink(const engine::Pixels& picture) {
    if (picture.Empty()) return picture;
    // The step is rounded up, so that the result isn't larger than LongestSide. A side of 600
    // gives (600 + 255) / 256 = 3 and a picture of 200; 256 gives 1 and keeps its size; 257 gives
    // 2 and shrinks to 128.
    const int side = std::min(picture.Width, picture.Height);
    const int step = (side + LongestSide - 1) / LongestSide;
    // A picture of 800 by 600 loses 100 columns on the left and on the right.
    const int left = (picture.Width - side) / 2, top = (picture.Height - side) / 2;
    // Rounded down, so the sums below stay inside the square. For a side of 257 and a step of 2
    // the last row and column are left out.
    engine::Pixels small{side / step, side / step, {}};
    small.Bytes.reserve(size_t{4} * small.Width * small.Height);
    for (int y = 0; y < small.Height; ++y)
        for (int x = 0; x < small.Width; ++x)
            for (int channel = 0; channel < 4; ++channel) {
                int sum = 0;
                for (int row = top + y * step; row < top + (y + 1) * step; ++row)
                    for (int column = left + x * step; column < left + (x + 1) * step; ++column)
                        sum += picture.Bytes[(size_t{4} * row * picture.Width) + 4 * column + channel];
                small.Bytes.push_back(static_cast<uint8_t>(sum / (step * step)));
            }
    return small;
}

// As the game's own heads have it.
engine::Pixels RoundCorners(engine::Pixels picture) {
    // Takes the width for both sides, so the picture must be square, as Shrink leaves it. A side
    // of 256 gives a radius of 48.
    const float side = static_cast<float>(picture.Width), radius = side * 18 / 96, middle = side / 2;
    for (int y = 0; y < picture.Height; ++y)
        for (int x = 0; x < picture.Width; ++x) {
            // How far the middle of a pixel lies past the straight part of the edge, along one
            // axis; 0 between the corners. With a side of 256, pixel 0 gives 127.5 - 80 = 47.5.
            const auto beyond = [=](int at) {
                return std::max(0.0f, std::abs(static_cast<float>(at) + 0.5f - middle) - (middle - radius));
            };
            // The half makes the edge fade over one pixel. At pixel (0, 0) of that picture the
            // distance is about 67.2, so this is negative and the pixel vanishes; at (0, 128) it
            // is 48 - 47.5 + 0.5 = 1, and the pixel stays whole.
            const float inside = radius - std::hypot(beyond(x), beyond(y)) + 0.5f;
            uint8_t& alpha = picture.Bytes[(size_t{4} * y * picture.Width) + 4 * x + 3];
            // Multiplied, so that parts that were transparent before remain so.
            alpha = static_cast<uint8_t>(static_cast<float>(alpha) * std::clamp(inside, 0.0f, 1.0f));
        }
    return picture;
}

// One after the other: a list may have a hundred, and together they would fill the memory.
void Read(Download& download) {
    static std::mutex reading;
    const std::lock_guard lock(reading);
    // Asked after the lock is taken, so that jobs that have queued for it leave quickly when the
    // game ends. Their pixels stay empty, which counts as no picture.
    if (engine::Jobs::Stopping()) return;
    download.Pixels = RoundCorners(Shrink(engine::DecodePicture(download.Bytes, LongestFileSide)));
}

// The picture is read in the background.
void Fetch(const std::string& address, const Downloaded& answer) {
    const auto answered = [answer](engine::HttpRequest&, const engine::HttpAnswer* http) {
        const auto download = std::make_shared<Download>();
        // Every failure of the request gives an empty Download, so callers need to check nothing
        // but Pixels.
        if (http == nullptr || !http->Success() || http->Data.empty()) return answer(*download);
        download->Bytes = http->Data;
        // Both kinds of GIF, 87a and 89a, begin with these four letters.
        download->IsGif = http->Data.starts_with("GIF8");
        BaseApplication::RunAsync([download] { Read(*download); },
                                  engine::Free([download, answer] { answer(*download); }));
    };
    const auto request =
        std::make_shared<engine::HttpRequest>(address, engine::HttpMethod::Get, engine::Free(answered));
    request->KeepAlive = false;
    request->UseCache = true;
    request->LongestAnswer = LargestFile;
    request->Send();
}

// Called after the job, not in it, so that the job handles plain pixels and no texture.
engine::TexturePtr TextureOf(const Download& download) {
    return download.Pixels.Empty() ? nullptr : std::make_shared<engine::Texture>(download.Pixels);
}

void EndDownload(const std::string& address, const engine::TexturePtr& picture) {
    const auto entry = s_downLoadHeadMap.find(address);
    // Forget may have cleared the map while the download ran; those who waited went with the
    // entry, and the picture is dropped.
    if (entry == s_downLoadHeadMap.end()) return;
    // Taken out before anyone is answered: an answer may ask for pictures or clear the map, and
    // the entry may be erased just below.
    const std::vector<HeadPictures::Answer> waiting = std::exchange(entry->second.Waiting, {});
    entry->second.Img = picture;
    // Whoever asks later tries again.
    if (picture == nullptr) s_downLoadHeadMap.erase(entry);
    for (const HeadPictures::Answer& answer : waiting)
        if (answer) engine::Guard("a player's picture", [&] { answer(picture); });
    if (picture != nullptr && HeadPictures::GetUserHeadStr() == address) HeadPictures::SetMyHeadImg(picture);
}

// The steps of an upload, each of which ends it when it fails, or when another player has logged in meanwhile.
class Upload {
public:
    Upload(std::string bytes, engine::Call ended) : m_bytes(std::move(bytes)), m_ended(std::move(ended)) {}

    // Each callback holds the shared pointer, which keeps the bytes and the final action alive
    // until the last step. The record is saved first, as its body is uploaded to the saved object.
    static void Run(const std::shared_ptr<Upload>& upload) {
        const auto object = CloudFileBucket("HeadBucket").CreateNewObj();
        object->Save(engine::Free([upload](CloudObject* saved, const CloudRequestState&) {
            if (saved == nullptr) return upload->Fail("save head obj error!");
            engine::Log::Info("save obj success! nd=" + saved->Id());
            saved->Body->UploadImgBody(
                upload->m_bytes, engine::Free([upload](CloudObject* filled, const CloudRequestState&) {
                    if (filled == nullptr) return upload->Fail("upload head error!");
                    engine::Log::Info("save img success!");
                    filled->Body->Publish(engine::Free([upload](const std::string& url) { upload->Publish(url); }));
                }));
        }));
    }

private:
    // The final action runs after a failure too, so it doesn't tell that the upload has succeeded.
    void Fail(const std::string& reason) const {
        engine::Log::Info("[kiicloud] " + reason);
        m_ended();
    }

    void Publish(std::string url) const {
        const std::string secure = "https", plain = "http";
        const CloudLoginManager* login = CloudLoginManager::Instance;
        // The user is compared once more, so that a picture whose upload outlasted a log-in
        // doesn't land in the next player's record.
        if (url.empty() || login == nullptr || login->CurrentUser() != m_user) return Fail("publish head error!");
        for (size_t at = url.find(secure); at != std::string::npos; at = url.find(secure, at))
            url.replace(at, secure.size(), plain);
        engine::Log::Info("[kiicloud] publish head url success! " + url);
        HeadPictures::PublishedUrl = url;
        // Set before UploadUserData at the end, which is to find the new address in the record.
        m_user->HeadUrl = url;
        HeadPictures::SocialHeadUrl = "";
        m_ended();
        BackEnd::Current().UploadUserData();
    }

    const std::string m_bytes;
    const engine::Call m_ended;
    // The player at the time when the upload was made, for Publish to compare with. A
    // CloudLoginManager must exist by then.
    const std::shared_ptr<CloudGameUser> m_user = CloudLoginManager::Instance->CurrentUser();
};

}  // namespace

void HeadPictures::DownLoadHead(const std::string& address, const Answer& answer) {
    // An existing entry is left as it is. Three requests for one new address therefore make one
    // download and three answers; once the picture is there, the answer comes within the call
    // itself.
    const auto [entry, isNew] = s_downLoadHeadMap.try_emplace(address);
    if (entry->second.Img != nullptr) return answer(entry->second.Img);
    entry->second.Waiting.push_back(answer);
    if (!isNew) return;
    const bool isAsked = engine::Guard("a player's picture", [&] {
        Fetch(address,
              engine::Free([address](const Download& download) { EndDownload(address, TextureOf(download)); }));
    });
    // If the request couldn't even be made, nobody else would end it: the entry would stay, and
    // everyone who asked later would wait in vain.
    if (!isAsked) EndDownload(address, nullptr);
}

void HeadPictures::SetMyHeadImg(engine::TexturePtr picture) {
    // Set before the event, so that listeners find the new picture in MyHeadImg.
    s_mine = std::move(picture);
    OnDownloadHead();
}

std::string HeadPictures::GetUserHeadStr() {
    const CloudLoginManager* login = CloudLoginManager::Instance;
    // The record may also hold the number of a built-in head, or nothing; then LocalHead decides.
    const std::string published = login == nullptr ? "" : login->CurrentUser()->HeadUrl.Get();
    return IsAddress(published) ? published : LocalUser::Current.LocalHead;
}

void HeadPictures::SaveHeadImg(const std::string& address, const engine::Call& ended) {
    const std::shared_ptr<CloudGameUser> user = CloudLoginManager::Instance->CurrentUser();
    Fetch(address, engine::Free([ended, user](const Download& download) {
              // The picture of a player who has left is nobody else's.
              if (CloudLoginManager::Instance == nullptr || CloudLoginManager::Instance->CurrentUser() != user) return;
              if (download.Pixels.Empty()) return engine::Log::Info("the player's picture can't be read");
              // Shown at once, without waiting for the upload. A GIF is then sent as a JPEG of the
              // reduced pixels, any other file byte for byte as it came.
              SetMyHeadImg(TextureOf(download));
              UploadHeadImage(download.IsGif ? engine::EncodeJpeg(download.Pixels) : download.Bytes, ended);
          }));
}

void HeadPictures::UploadHeadImage(const std::string& bytes, const engine::Call& ended) {
    Upload::Run(std::make_shared<Upload>(bytes, ended));
}

void HeadPictures::Forget(bool all) {
    // Drops the waiting answers along with the pictures. A download still running finds no entry
    // when it ends.
    if (all) s_downLoadHeadMap.clear();
    s_mine = nullptr;
    OnDownloadHead();
}
