#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "game/logins/IGoogleSignIn.h"
#include "services/SealedFile.h"
#include "services/logins/LoginServer.h"

namespace Services {

// The accounts that are logged in on this phone, with their tokens. If `mayAsk` is set, SignIn() lets the player choose a
// person. Otherwise it logs in the same person as last time, or fails.
class LoginsOnPhone : public std::enable_shared_from_this<LoginsOnPhone> {
public:
    using Provider = Corvex::ThirdPartyLoginTypes;
    using Answer = Corvex::IGoogleSignIn::Answer;
    using Callback = std::function<void(const Answer& answer)>;

    LoginsOnPhone();

    void SignIn(Provider provider, bool mayAsk, Callback completed);
    void SignOut(Provider provider);
    std::string GetPerson(Provider provider) const;   // empty if nobody is logged in
    std::string GetToken(Provider provider) const;

    using Reply = std::function<void(int status, const std::string& body)>;
    // Sends a request to LoginServer. `status` is 0 if there is no connection.
    static void SendRequest(const std::string& path, const std::string& token, Reply reply);

private:
    struct Login {
        std::string person, token;
    };

    void FetchToken(Provider provider, const std::string& person, Callback completed);
    void Save() const;

    SealedFile file;
    std::map<std::string, Login> logins;   // by provider
};

void InstallLogins();   // installs stand-ins for the SDKs of Facebook, Google and the games service

}  // namespace Services
