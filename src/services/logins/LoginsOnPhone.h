#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "game/logins/IGoogleSignIn.h"
#include "services/SealedFile.h"
#include "services/logins/LoginServer.h"

namespace Services {

// What this phone knows of its owner's accounts: who signed in where, and the token that proves it. A new login lets the
// player choose a person; a silent one is for who signed in here before.
class LoginsOnPhone : public std::enable_shared_from_this<LoginsOnPhone> {
public:
    using Provider = Corvex::ThirdPartyLoginTypes;
    using Answer = Corvex::IGoogleSignIn::Answer;
    using Callback = std::function<void(const Answer& answer)>;

    LoginsOnPhone();

    void SignIn(Provider provider, bool mayAsk, Callback completed);
    void SignOut(Provider provider);
    std::string GetPerson(Provider provider) const;   // empty: nobody
    std::string GetToken(Provider provider) const;

    using Reply = std::function<void(int status, const std::string& body)>;
    static void Ask(const std::string& path, const std::string& bearer, Reply reply);   // status 0: no connection

private:
    struct Login {
        std::string person, token;
    };

    void FetchToken(Provider provider, const std::string& person, Callback completed);
    void Save() const;

    SealedFile file;
    std::map<std::string, Login> logins;   // by provider
};

void InstallLogins();   // the SDKs that answer by it

}  // namespace Services
