#include "cloud/CloudRoom.h"

#include "cloud/CloudInitializing.h"
#include "cloud/HeadPictures.h"
#include "cloud/LocalServer.h"
#include "cloud/SocialHeadTexture.h"
#include "cloud/UICloudConnect.h"
#include "cloud/UIConnectWaitting.h"
#include "engine/services/HttpCache.h"
#include "ui/UIWindowManager.h"

namespace {

class CloudRoom : public Room {
public:
    CloudRoom() {
        const engine::Object connection = engine::Object::Create("CloudInitializing");
        connection.KeepAcrossScenes();
        connection.Add<CloudInitializing>();
        RegisterCloudParts();
        constexpr double OldestPicture = 7;  // days
        constexpr uint64_t AllPictures = 30 << 20;
        engine::HttpCache::Maintain(OldestPicture, AllPictures);
        UIWindowManager::AddClass<UICloudConnect>();
        UIWindowManager::AddClass<UIConnectWaitting>();
    }
    ~CloudRoom() override {
        HeadPictures::Forget(true);
        LocalServer::Stop();
    }
};

}  // namespace

void RegisterCloudParts() {
    engine::Components::Register<SocialHeadTexture>("SocialHeadTexture");
}

std::unique_ptr<Room> StartCloud() {
    return std::make_unique<CloudRoom>();
}
