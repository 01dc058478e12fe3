#pragma once

#include <memory>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/logins/FBUser.h"

namespace Corvex {

// A friend on the map, with their name if there is room for it. A tap on a folded row of friends spreads it out.
// Otherwise a tap opens the friend's profile.
class FriendProfileContainer : public Engine::Component {
public:
    void SetFriend(std::shared_ptr<FBUser> newFriend);
    void SetNameShown(bool isShown) { profileName->GetObject().SetActive(isShown); }
    void OnEntryClicked();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    void OnClick();
    void ShowName(const std::string& name) { profileName->SetPlainText(name); }

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Text> profileName;
    std::shared_ptr<FBUser> shownFriend;
};

}  // namespace Corvex
