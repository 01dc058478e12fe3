#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

struct SocialAccountErrorEventArgs;

// Tells the player why the server hasn't accepted a login.
class UserDataFacebookValidator : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void OnSocialAccountError(const SocialAccountErrorEventArgs& e);
};

}  // namespace Corvex
