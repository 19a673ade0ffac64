/*
 * Checks what the engine asks of the device: stored secrets, the device id, opening web addresses
 * and calls to native code and back. Secrets are tested against real files in a temporary folder,
 * where opening the store again stands for a new start of the game. The native bridge is tested
 * without a platform: calls out are recorded or answered by a target, and messages in wait until
 * Pump delivers them.
 */
#include <gtest/gtest.h>

#include "engine/base/TemporaryFolder.h"
#include "engine/services/Device.h"
#include "engine/services/Files.h"
#include "engine/services/NativeBridge.h"
#include "engine/services/SecretStore.h"

using namespace engine;

TEST(SecretStore, KeepsSecretsInAPrivateFile) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder / "secrets";
    const auto open = [&] { SecretStore::Open(file); };
    open();
    EXPECT_FALSE(SecretStore::Has("token"));
    SecretStore::Set("token", "a \"secret\"");
    SecretStore::Set("empty", "");
    SecretStore::Set("gone", "1");
    SecretStore::Delete("gone");
    // Taken before the store is opened again, so the equal id below must come from the file.
    const std::string id = Device::Id();
    open();
    EXPECT_EQ(SecretStore::Get("token"), "a \"secret\"");
    EXPECT_TRUE(SecretStore::Has("empty"));
    EXPECT_FALSE(SecretStore::Has("gone"));
    // 0600 lets only the owner read and write the file.
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(Device::Id(), id);

    Files::Write(file, "damaged");
    open();
    // A file that cannot be read counts as empty, but its bytes are kept beside it under another
    // name. The id was lost with it, so a new one is made.
    EXPECT_EQ(SecretStore::Get("token"), "");
    EXPECT_EQ(Files::Read(file.string() + ".damaged"), "damaged");
    EXPECT_NE(Device::Id(), id);
}

TEST(SecretStore, LeavesTheSecretsOfAnotherRecordThatComesLate) {
    const TemporaryFolder folder;
    const std::filesystem::path profile = folder / "profile", file = profile / "secrets";
    // A plain file in the folder's place keeps the store from writing, so the token lives in
    // memory only.
    Files::Write(profile, "a file where the folder should be");
    SecretStore::Open(file);
    SecretStore::Set("token", "new");
    Files::Delete(profile);
    Files::Write(file, "{\"token\": \"old\"}");
    // The place is free now, but it holds a record this store never read. The new values stay in
    // memory and the file keeps its old token, as the second opening shows.
    SecretStore::Set("other", "new");
    EXPECT_EQ(SecretStore::Get("token"), "new");
    SecretStore::Open(file);
    EXPECT_EQ(SecretStore::Get("token"), "old");
}

TEST(Device, OpensWebAddressesOnly) {
    for (const char* address : {"", "https://", "file:///etc/passwd", "javascript://x", "-https://host",
                                "https://host/a b", "https://host/\n--option", "mailto:someone", "http:host"})
        EXPECT_FALSE(Device::OpenAddress(address)) << address;
    // A refused address is not remembered either.
    EXPECT_EQ(Device::LastOpenedAddress(), "");
    // The scheme may be in capitals, and characters that mean something to a shell arrive
    // unchanged.
    EXPECT_TRUE(Device::OpenAddress("HTTPS://host/path?a=$(b)&c='d'"));
    EXPECT_EQ(Device::LastOpenedAddress(), "HTTPS://host/path?a=$(b)&c='d'");
}

TEST(NativeBridge, CallsAndListens) {
    // Without a target the call has no answer, but it is recorded for TakeCalls.
    EXPECT_EQ(NativeBridge::CallStatic("a.Class", "Init", {NativeBridge::Activity, "[]"}), std::nullopt);
    EXPECT_EQ(NativeBridge::TakeCalls(),
              (std::vector<NativeBridge::Call>{{"a.Class", "Init", {NativeBridge::Activity, "[]"}}}));
    NativeBridge::SetTarget([](const NativeBridge::Call& call) { return call.Method + " done"; });
    EXPECT_EQ(NativeBridge::CallStatic("a.Class", "Load"), "Load done");
    NativeBridge::SetTarget({});

    std::string log;
    NativeBridge::Listen("ADS", [&](const std::string& method, const std::string& message) {
        log += method + "(" + message + ") ";
        if (message == "first") throw std::runtime_error("expected by the test");
        // The handler removes itself during its second call, so the third message is not heard.
        // The exception of the first call neither removes it nor stops the messages after it.
        NativeBridge::Listen("ADS", {});
    });
    for (const char* message : {"first", "second", "third"}) NativeBridge::Send("ADS", "Reply", message);
    // Send only queues, so the log stays empty until Pump runs.
    EXPECT_EQ(log, "");
    NativeBridge::Pump();
    EXPECT_EQ(log, "Reply(first) Reply(second) ");
}
