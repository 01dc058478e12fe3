#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex {

// A row of the settings: a button with a symbol.
class InterfaceSettingsItem : public Engine::Component {
public:
    enum class ButtonTypes { BtnBlue, BtnGrey, BtnGreen, BtnWhite };
    enum class SymbolTypes {
        None, Privacy, Notifications, Service, Facebook, Support, Languages, Twitter, GooglePlay, GameCenter, Profile, Apple,
        Google, AccountData, PrivacySettings, CCPA
    };
    enum class SettingTypes {
        Profile, Languages, Notification, Privacy, PrivacySettings, Tos, Support, SignInWithApple, SignInWithGoogle, FB,
        SocialLogin, RestoreTransactions, AccountData, DeleteAccount, CCPA
    };

    struct SettingsInfo {
        ButtonTypes button = ButtonTypes::BtnGrey;
        SymbolTypes symbol = SymbolTypes::None;
        std::string text;                               // its key
        std::function<void()> onSettingPressed;
        std::function<bool()> isSupportedPlatformCheck; // the row is left out where this says no
        std::string provider;                           // of a login: the text names it
    };
    void SetInfo(const SettingsInfo& newInfo);
    const Engine::Handle<Engine::Button>& GetButton() const { return button; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnPressed();

    Engine::Handle<Engine::SceneObject> buttonHolder, symbolHolder;   // with a child for each kind, named after it
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Text> label;
    SettingsInfo info;
};

}  // namespace Corvex
