#include "sdk/auth/AuthRecords.h"

#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"

namespace Vantor::AuthSdk {

// Returns the name of an account type in the URLs of the auth service, for example "googlePlay".
std::string GetPath(AccountType type) {
    if (type == AccountType::PlayFab) return "playfab";
    std::string name = Engine::ToName(type);
    name[0] = static_cast<char>(std::tolower(name[0]));
    return name;
}

AuthCredentials AuthCredentials::Guest() { return {AccountType::Guest, {"guest"}, Engine::Json::object()}; }
AuthCredentials AuthCredentials::Device() { return {std::nullopt, {"orbix"}, Engine::Json::object()}; }

AuthCredentials AuthCredentials::FacebookClassic(const std::string& accessToken, const std::string& facebookId) {
    return {AccountType::Facebook, {"facebook", "classic"}, {{"accessToken", accessToken}, {"facebookId", facebookId}}};
}
AuthCredentials AuthCredentials::FacebookLimitedLogin(const std::string& accessToken, const std::string& facebookId) {
    return {AccountType::Facebook, {"facebook", "limited"}, {{"accessToken", accessToken}, {"facebookId", facebookId}}};
}
AuthCredentials AuthCredentials::GooglePlay(const std::string& authCode) {
    return {AccountType::GooglePlay, {"googlePlay"}, {{"authCode", authCode}}};
}
AuthCredentials AuthCredentials::GoogleSignIn(const std::string& idToken) {
    return {AccountType::GoogleSignIn, {"googleSignIn"}, {{"idToken", idToken}}};
}
AuthCredentials AuthCredentials::Apple(const std::string& identityToken) {
    return {AccountType::Apple, {"apple"}, {{"identityToken", identityToken}}};
}
AuthCredentials AuthCredentials::Cognito(const std::string& identityToken) {
    return {AccountType::Cognito, {"cognito"}, {{"identityToken", identityToken}}};
}
AuthCredentials AuthCredentials::PlayFab(const std::string& titleId, const std::string& entityToken) {
    return {AccountType::PlayFab, {"playfab"}, {{"titleId", titleId}, {"entityToken", entityToken}}};
}
AuthCredentials AuthCredentials::AppleGameCenter(const GameCenterProof& proof) {
    return {AccountType::AppleGameCenter, {"appleGameCenter"}, Engine::ToJson(proof)};
}

std::string AuthCredentials::Describe() const { return fmt::to_string(fmt::join(path, "/")); }

}  // namespace Vantor::AuthSdk
