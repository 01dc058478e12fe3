#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/backend/signin/ISocialLogin.h"

namespace Corvex {

// Fake games service. The test answers the login, and can check which achievements were unlocked.
class GamesService : public IGamesService {
public:
    bool IsSignedIn() const override { return isSignedIn; }
    std::string GetUserId() const override { return "id"; }
    std::string GetToken() const override { return "proof"; }
    void SignOut() override {}
    void Authenticate(bool mayAsk, std::function<void(SignInResult)> newFinished) override {
        EXPECT_FALSE(mayAsk);
        finished = newFinished;
    }
    void UnlockAchievement(const std::string& id) override { achievements.push_back(id); }

    bool isSignedIn = false;
    std::function<void(SignInResult)> finished;
    std::vector<std::string> achievements;
};

}  // namespace Corvex
