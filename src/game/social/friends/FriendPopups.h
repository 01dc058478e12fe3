#pragma once

#include <functional>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Base class of popups with the check box "Don't show again". The check box is only visible if the popup has opened automatically.
class PopupWithCheck : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::ConnectFacebook; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& data) override;

private:
    void OnCheckBoxTapped();

    Engine::Handle<Engine::SceneObject> checkMark;
    Engine::Handle<Engine::Button> checkBox;
    Engine::Handle<Engine::Transform> bgTrans;
    float height = 0;
};

struct PopupConnectNowData : PopupDataBase {
    std::function<void()> connectAction;   // called after the player has logged in
};

// Suggests logging in with Facebook, and shows the reward for it.
class PopupConnectNow : public PopupWithCheck {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& data) override;

private:
    void OnConnect();

    Engine::Handle<Engine::SceneObject> freeAmountGO;
    Engine::Handle<Engine::Text> amountText;
    Engine::Handle<Engine::Button> connectButton;
    std::function<void()> connectAction;
};

// Suggests visiting the game's page on a social network.
class PopupFbLikeUs : public PopupWithCheck {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void Like();

    std::string page;
    Engine::Handle<Engine::Button> likeButton;
};

class PopupInvite : public PopupWithCheck {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnInvite();

    Engine::Handle<Engine::Button> inviteButton;
};

}  // namespace Corvex::Zuzivaz
