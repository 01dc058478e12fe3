#pragma once

#include <map>
#include <utility>
#include <vector>

#include "game/accounts/settings/InterfaceSettingsItem.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/foundation/settings/Setting.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// A list of buttons for the player's account and the game's options.
class PopupSettings : public PopupBase {
public:
    using SettingTypes = InterfaceSettingsItem::SettingTypes;

    void HandleNotifications();
    void HandleFB();
    void HandleSignInWithGoogle();
    void HandleSignInWithApple();
    void HandleSocialLogin();

    Engine::Handle<InterfaceSettingsItem> GetItem(SettingTypes type) const {   // null if the row is hidden
        const auto found = settingsItems.find(type);
        return found != settingsItems.end() ? found->second : nullptr;
    }
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnEnable() override;
    void OnFadedIn() override;

private:
    using SettingsInfo = InterfaceSettingsItem::SettingsInfo;

    void DescribeRows();
    void OnAuthenticate(SignInResult result);
    void OnNotificationsChanged(Setting<>&) { Refresh(); }
    void OnLoginChanged(const LoginChange&) { Refresh(); }
    void Refresh();       // updates the texts and rebuilds the list
    void RebuildList();

    Engine::Handle<Engine::Transform> scrollView;
    Engine::Handle<Engine::SceneObject> itemTemplate;
    std::vector<std::pair<SettingTypes, SettingsInfo>> settingsInfos;
    std::map<SettingTypes, Engine::Handle<InterfaceSettingsItem>> settingsItems;
};

}  // namespace Corvex::Zuzivaz
