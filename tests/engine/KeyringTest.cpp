/*
 * Checks that a secret store stays usable while the desktop's keyring leaves it waiting. A private
 * D-Bus daemon stands in for the session bus, and a fake service on it answers method calls from a
 * table of GVariant texts or lets them hang. The test runs once with an empty table and once with
 * one that leads as far as a password prompt. The table is swapped through an atomic pointer,
 * because GDBus runs message filters on a thread of its own.
 */
#include <atomic>
#include <chrono>
#include <map>
#include <string>

#include <gio/gio.h>
#include <gtest/gtest.h>

#include "engine/base/TemporaryFolder.h"
#include "engine/services/Jobs.h"
#include "engine/services/SecretStore.h"

using namespace engine;

namespace {

using Answers = std::map<std::string, const char*, std::less<>>;

// A desktop whose keyring answers few calls, always the same, or none.
class SilentKeyring {
public:
    SilentKeyring() {
        // Also points DBUS_SESSION_BUS_ADDRESS at the private daemon, so it must run before the
        // code under test looks for the session bus.
        g_test_dbus_up(m_bus);
        constexpr auto Client = static_cast<GDBusConnectionFlags>(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                                  G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
        m_keyring = g_dbus_connection_new_for_address_sync(g_test_dbus_get_bus_address(m_bus), Client, nullptr, nullptr,
                                                           nullptr);
        // The filter gets the address of Known, so a new table counts from the next call on. It is
        // in place before the name is taken, so no call slips past it.
        g_dbus_connection_add_filter(m_keyring, Answer, &Known, nullptr);
        GVariant* const answer = g_dbus_connection_call_sync(
            m_keyring, "org.freedesktop.DBus", "/", "org.freedesktop.DBus", "RequestName",
            g_variant_new("(su)", "org.freedesktop.secrets", 0), nullptr, G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr);
        g_variant_unref(answer);
    }
    ~SilentKeyring() {
        g_object_unref(m_keyring);
        g_test_dbus_stop(m_bus);
    }

    std::atomic<const Answers*> Known = nullptr;

private:
    static GDBusMessage* Answer(GDBusConnection* keyring, GDBusMessage* message, gboolean isIncoming, gpointer data) {
        if (!isIncoming || g_dbus_message_get_message_type(message) != G_DBUS_MESSAGE_TYPE_METHOD_CALL) return message;
        const Answers& answers = **static_cast<std::atomic<const Answers*>*>(data);
        // A call that is not in the table is swallowed without a reply, and its caller goes on
        // waiting.
        if (const auto found = answers.find(g_dbus_message_get_member(message)); found != answers.end()) {
            GDBusMessage* const answer = g_dbus_message_new_method_reply(message);
            g_dbus_message_set_body(answer, g_variant_new_parsed(found->second));
            g_dbus_connection_send_message(keyring, answer, G_DBUS_SEND_MESSAGE_FLAGS_NONE, nullptr, nullptr);
            g_object_unref(answer);
        }
        // Returning null tells GDBus that the message is used up; the filter then has to drop the
        // reference.
        g_object_unref(message);
        return nullptr;
    }

    GTestDBus* m_bus = g_test_dbus_new(G_TEST_DBUS_NONE);
    GDBusConnection* m_keyring = nullptr;
};

}  // namespace

TEST(Keyring, NobodyWaitsForOneThatDoesNotAnswer) {
    using Clock = std::chrono::steady_clock;
    // Unlock hands back no unlocked object but a prompt, and no signal ever reports that the
    // prompt is completed.
    const Answers none, asksForPassword{{"GetAll", "({'Locked': <true>},)"},
                                        {"ReadAlias", "(objectpath '/keyring',)"},
                                        {"Unlock", "(@ao [], objectpath '/question')"},
                                        {"Prompt", "()"},
                                        {"Dismiss", "()"}};
    // Declared after the tables, so the filter is gone before they are.
    SilentKeyring silent;
    for (const Answers* known : {&none, &asksForPassword}) {
        silent.Known = known;
        const TemporaryFolder folder;
        const Clock::time_point start = Clock::now();
        SecretStore::Open(folder / "secrets", Keyring("engine-tests"));
        bool isOver = false;
        SecretStore::Load(Free([&](bool) { isOver = true; }));
        EXPECT_FALSE(Jobs::Wait(0.5)) << "it is being asked";
        EXPECT_FALSE(SecretStore::Has("token"));
        SecretStore::Set("token", "a");
        EXPECT_EQ(SecretStore::Get("token"), "a");
        Jobs::Pump();
        EXPECT_FALSE(isOver);
        // Shutdown has to give up the hanging call: Wait has used 0.5 of the 3 seconds, and the
        // default D-Bus timeout would be about 25.
        Jobs::Shutdown();
        EXPECT_LT(Clock::now() - start, std::chrono::seconds(3));
        SecretStore::Open({});
    }
}
