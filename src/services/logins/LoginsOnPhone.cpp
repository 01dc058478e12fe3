#include "services/logins/LoginsOnPhone.h"

#include "engine/core/Barrier.h"
#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/logins/IFacebookSdk.h"
#include "game/logins/LoginTroubles.h"
#include "services/logins/PopupAccountSheet.h"

namespace Services {

using Corvex::LoginTroubles;
using Corvex::SignInResult;
using Engine::Json;
using enum Corvex::ThirdPartyLoginTypes;

LoginsOnPhone::LoginsOnPhone() : file(Engine::Files::GetDataFolder() / "phone-logins.json") {
    logins = file.Read<std::map<std::string, Login>>();
}

void LoginsOnPhone::Save() const {
    Engine::Guard([this] { file.Write(Engine::ToJson(logins)); }, "while saving the phone's logins");
}

std::string LoginsOnPhone::GetPerson(Provider provider) const {
    const auto found = logins.find(Engine::ToName(provider));
    return found != logins.end() ? found->second.person : "";
}

std::string LoginsOnPhone::GetToken(Provider provider) const {
    const auto found = logins.find(Engine::ToName(provider));
    return found != logins.end() ? found->second.token : "";
}

void LoginsOnPhone::SignOut(Provider provider) {
    if (logins.erase(Engine::ToName(provider)) > 0) Save();
}

// Simulates a login at a provider, such as Facebook. There are no real accounts. Instead, the player chooses one of some invented
// people, and gets this person's account. Without `mayAsk`, logs in the same person as last time, or fails if there is none.
void LoginsOnPhone::SignIn(Provider provider, bool mayAsk, Callback completed) {
    if (!mayAsk) return FetchToken(provider, GetPerson(provider), completed);
    const std::string& chosenByTester = LoginTroubles::Get().person;
    if (!chosenByTester.empty()) return FetchToken(provider, chosenByTester, completed);
    PopupAccountSheet::Show(provider, [=, self = shared_from_this()](const std::string& person) {
        if (person.empty()) return completed({.result = SignInResult::Cancelled});
        self->FetchToken(provider, person, completed);
    });
}

// Asks the login server for a token that proves the login, and saves it on the phone.
void LoginsOnPhone::FetchToken(Provider provider, const std::string& person, Callback completed) {
    const std::string name = Engine::ToName(provider);
    SendRequest("token/" + name + '/' + person, "", [=, self = shared_from_this()](int status, const std::string& token) {
        // Tests and testers can simulate that the player cancels the login. Like a real player, that takes some time.
        const bool isCancelled = LoginTroubles::Get().answer == LoginTroubles::Answer::Cancelled;
        if (isCancelled) return completed({.result = SignInResult::Cancelled});
        if (status == 0) return completed({.result = SignInResult::NetworkError, .error = "network error"});
        if (status != 200) return completed({.result = SignInResult::Error, .error = "refused"});
        self->logins[name] = {person, token};
        self->Save();
        completed({.result = SignInResult::Success, .userId = person, .token = token});
    });
}

void LoginsOnPhone::SendRequest(const std::string& path, const std::string& token, Reply reply) {
    const auto request = Engine::WebRequest::Make("GET", LoginServer::address + path);
    request->headers["Authorization"] = token;
    request->Send([reply = std::move(reply)](Engine::WebRequest& done) { reply(done.GetStatus(), done.GetResponse()); });
}

namespace {

using Phone = std::shared_ptr<LoginsOnPhone>;

class SimulatedFacebook : public Corvex::IFacebookSdk {
public:
    explicit SimulatedFacebook(Phone phone) : phone(std::move(phone)) {}

    // Like Facebook's real SDK, this is ready as soon as its server has answered. So send an empty request, and ignore the content
    // of the answer. This object may be gone by then, so the lambda shares `isInitialized`.
    void Init(const std::string& /*appId*/, const std::string& /*clientToken*/, std::function<void()> completed) override {
        LoginsOnPhone::SendRequest("", "", [isInitialized = isInitialized, completed](int, const std::string&) {
            *isInitialized = true;
            completed();
        });
    }
    bool IsInitialized() const override { return *isInitialized; }
    void ActivateApp() override {}   // only real advertisers need this

    void LogIn(const std::vector<std::string>&, std::function<void(const LoginResult&)> completed) override {
        phone->SignIn(Facebook, /*mayAsk=*/true, [completed](const LoginsOnPhone::Answer& answer) {
            completed({.error = answer.error, .isCancelled = answer.result == SignInResult::Cancelled});
        });
    }
    void LogOut() override { phone->SignOut(Facebook); }
    bool IsLoggedIn() const override { return *isInitialized && !GetUserId().empty(); }
    std::string GetUserId() const override { return phone->GetPerson(Facebook); }
    std::string GetToken() const override { return phone->GetToken(Facebook); }

    // Asks Facebook about people. An example of `query` is "me?fields=first_name", which returns the player's own name.
    void Ask(const std::string& query, std::function<void(const GraphResult&)> answered) override {
        LoginsOnPhone::SendRequest("graph/" + query, GetToken(), [answered](int status, const std::string& body) {
            if (status == 0) return answered({.error = "network error"});
            if (status != 200) return answered({.error = fmt::format("{}", status)});
            answered({.fields = Json::parse(body)});
        });
    }

private:
    Phone phone;
    std::shared_ptr<bool> isInitialized = std::make_shared<bool>(false);   // shared with callbacks, which may outlive this object
};

class SimulatedGoogle : public Corvex::IGoogleSignIn {
public:
    explicit SimulatedGoogle(Phone phone) : phone(std::move(phone)) {}

    void SignInSilently(const std::string&, std::function<void(const Answer&)> completed) override {
        phone->SignIn(SignInWithGoogle, /*mayAsk=*/false, std::move(completed));
    }
    void SignIn(const std::string&, std::function<void(const Answer&)> completed) override {
        phone->SignIn(SignInWithGoogle, /*mayAsk=*/true, std::move(completed));
    }
    void SignOut() override { phone->SignOut(SignInWithGoogle); }

private:
    Phone phone;
};

class SimulatedGamesService : public Corvex::IGamesService {
public:
    explicit SimulatedGamesService(Phone phone) : phone(std::move(phone)) {}

    // Logs the player in at the games service. Without `mayAsk`, the player isn't asked for an account, so this only works if they
    // are still logged in. The answer may come when this object is gone. So it only uses `isSignedIn`, which is shared.
    void Authenticate(bool mayAsk, std::function<void(SignInResult)> finished) override {
        phone->SignIn(PlayService, mayAsk, [isSignedIn = isSignedIn, finished](const LoginsOnPhone::Answer& answer) {
            *isSignedIn = answer.result == SignInResult::Success;
            finished(answer.result);
        });
    }
    void UnlockAchievement(const std::string&) override {}   // there is no page on which players could see them
    bool IsSignedIn() const override { return *isSignedIn; }
    std::string GetUserId() const override { return phone->GetPerson(PlayService); }
    std::string GetToken() const override { return phone->GetToken(PlayService); }
    void SignOut() override {
        *isSignedIn = false;
        phone->SignOut(PlayService);
    }

private:
    Phone phone;
    std::shared_ptr<bool> isSignedIn = std::make_shared<bool>(false);   // shared with callbacks, which may outlive this object
};

}  // namespace

// Makes the game log in at the built-in server. All three services share the phone's logins.
void InstallLogins() {
    Engine::WebRequest::Serve(LoginServer::address, LoginServer::Answer);
    const auto phone = std::make_shared<LoginsOnPhone>();
    Corvex::IFacebookSdk::instance = std::make_shared<SimulatedFacebook>(phone);
    Corvex::IGoogleSignIn::instance = std::make_shared<SimulatedGoogle>(phone);
    Corvex::IGamesService::instance = std::make_shared<SimulatedGamesService>(phone);
}

}  // namespace Services
