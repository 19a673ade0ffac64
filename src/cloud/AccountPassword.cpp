/*
 * Answers the title's common password if one is set, and otherwise 32 random bytes as 64
 * hexadecimal digits, made at the first call and read from the secret store ever after.
 */
#include "cloud/AccountPassword.h"

#include "core/GameEnviroment.h"
#include "engine/services/Codec.h"
#include "engine/services/SecretStore.h"

std::string AccountPassword::Get() {
    constexpr const char* Name = "accountpassword";
    constexpr size_t Length = 32;
    const std::string& forAll = GameEnviroment::Instance().CloudDefaultPassword;
    if (!forAll.empty()) return forAll;
    if (!engine::SecretStore::Has(Name))
        engine::SecretStore::Set(Name, engine::Codec::ToHexadecimal(engine::Codec::RandomBytes(Length)));
    return engine::SecretStore::Get(Name);
}
