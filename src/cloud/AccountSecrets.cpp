/*
 * Reads and writes the account's name, password and log-in token, each under a key that Here gets
 * from CloudInitializing, whose instance must therefore exist. Name and password lie in the secret
 * store, the token in DB.
 */
#include "cloud/AccountSecrets.h"

#include "cloud/CloudInitializing.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "engine/services/Codec.h"
#include "engine/services/SecretStore.h"

namespace Codec = engine::Codec;
namespace SecretStore = engine::SecretStore;

namespace {

constexpr const char *AccountKey = "accountname", *PasswordKey = "accountpassword", *TokenKey = "kiitoken",
                     *OldTokenKey = "savedtoken";

std::string Here(const char* key) {
    return CloudInitializing::Instance->KeyHere(key);
}

}  // namespace

std::string AccountSecrets::Name() {
    const std::string name = SecretStore::Get(Here(AccountKey));
    // Until BeginAnew has stored a name, the device's id serves as one.
    return name.empty() ? GlobalVars::GetDeviceId() : name;
}

std::string AccountSecrets::Password() {
    constexpr size_t Length = 32;
    const std::string& forAll = GameEnviroment::Instance().CloudDefaultPassword;
    if (!forAll.empty()) return forAll;
    if (!SecretStore::Has(Here(PasswordKey)))
        SecretStore::Set(Here(PasswordKey), Codec::ToHexadecimal(Codec::RandomBytes(Length)));
    return SecretStore::Get(Here(PasswordKey));
}

void AccountSecrets::BeginAnew() {
    constexpr size_t Length = 16;
    SecretStore::Set(Here(AccountKey), Codec::ToHexadecimal(Codec::RandomBytes(Length)));
    // The old password belongs to the old name. With it gone, the next call of Password makes a
    // new one, unless the title has one for all.
    SecretStore::Delete(Here(PasswordKey));
}

// One of an older kind is put aside, so that the log-in begins without.
std::string AccountSecrets::Token() {
    constexpr size_t ShortestToken = 60;
    const std::string token = DB::GetString(Here(TokenKey));
    // Only Hestor's tokens are measured: one of 59 characters is moved to the old key and answered
    // as empty, one of 60 is returned.
    if (CloudInitializing::Instance->ServerType != CloudServerType::Hestor || token.empty() ||
        token.size() >= ShortestToken)
        return token;
    DB::SetString(Here(OldTokenKey), token);
    DeleteToken();
    return "";
}

void AccountSecrets::KeepToken(const std::string& token) {
    DB::SetString(Here(TokenKey), token);
}

void AccountSecrets::DeleteToken() {
    DB::DeleteKey(Here(TokenKey));
}
