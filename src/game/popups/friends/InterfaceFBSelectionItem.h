#pragma once

#include <functional>
#include <memory>

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/content/PlayerImage.h"
#include "game/logins/FBUser.h"

namespace Corvex::Zuzivaz {

// A Facebook friend in a list. A tap selects or deselects them.
class InterfaceFBSelectionItem : public Engine::Component {
public:
    std::function<void()> selectionCallback;

    void SetFriend(std::shared_ptr<FBUser> user);
    const FBUser& GetFriend() const { return *user; }
    bool IsSelected() const { return checkMark->IsActiveSelf(); }
    void SetSelected(bool isSelected) { checkMark->SetActive(isSelected); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnClick();
    void ShowName() { playerName->SetPlainText(user->GetFbUserProfile().GetFacebookName()); }

    Engine::Handle<Engine::Text> playerName;
    Engine::Handle<Engine::SceneObject> checkMark;
    Engine::Handle<UI::PlayerImage> playerImage;
    std::shared_ptr<FBUser> user;
};

}  // namespace Corvex::Zuzivaz
