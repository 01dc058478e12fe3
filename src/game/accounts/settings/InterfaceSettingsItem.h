#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex {

// A row in the settings: a button with a symbol.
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
        std::string text;                               // translation key
        std::function<void()> onSettingPressed;
        std::function<bool()> isAvailable;              // the row is hidden if this returns false
        std::string loginName;                          // replaces {0} in the text, for example with "Facebook"
    };
    void SetInfo(const SettingsInfo& newInfo);
    const Engine::Handle<Engine::Button>& GetButton() const { return button; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnPressed();

    Engine::Handle<Engine::SceneObject> buttonHolder, symbolHolder;   // one child for each of the ButtonTypes or SymbolTypes
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Text> label;
    SettingsInfo info;
};

}  // namespace Corvex
