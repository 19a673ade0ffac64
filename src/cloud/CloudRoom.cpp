#include "cloud/CloudRoom.h"

#include "cloud/CloudInitializing.h"
#include "cloud/LocalServer.h"

namespace {

class CloudRoom : public Room {
public:
    CloudRoom() {
        const engine::Object connection = engine::Object::Create("CloudInitializing");
        connection.KeepAcrossScenes();
        connection.Add<CloudInitializing>();
    }
    ~CloudRoom() override { LocalServer::Stop(); }
};

}  // namespace

std::unique_ptr<Room> StartCloud() {
    return std::make_unique<CloudRoom>();
}
