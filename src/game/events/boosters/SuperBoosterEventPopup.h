#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct SuperBoosterEventPopupData : PopupDataBase {
    Engine::Vector3 badgePos;   // position of the button on the map; the badge flies from there to the popup
};

struct SuperBoosterEventEndData : PopupDataBase {
    bool wasUsedUp = false;   // true if the player has had the booster as often as the event allows, false if time is up
    std::string boosterType;
};

// Tells the player how many wins are left until the super booster is active. When it has become active, shows a celebration.
class SuperBoosterEventPopup : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void OnPlayButtonClicked();
    void InfoButtonClicked();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnFadedIn() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowProgress();
    void ShowActivation(std::optional<Engine::Vector3> badgePos);
    CommandLibrary::CommandEnumerator FlyBadgeIntoPopup(Engine::Vector3 from);

    Engine::Handle<Engine::SceneObject> activated, notActivated;
    Engine::Handle<Engine::Image> background, progressBar, progressIcon, badge, flyingBadge;
    Engine::Handle<Engine::Text> title, description, progressText;
    std::vector<Engine::Handle<Engine::SceneObject>> activatedObjects;   // appear when the badge has arrived
    Engine::Handle<Engine::Button> playButton, infoButton;
};

// Explains the super booster event.
class SuperBoosterEventHelp : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Handle<Engine::Image> picture;
    Engine::Handle<Engine::Text> title, upperText, middleText, bottomText, printText, fakeProgressText;
    Engine::Handle<Engine::Image> fakeProgress;   // an example of a progress bar, 90 % full
};

// Tells the player that the super booster event is over.
class SuperBoosterEventEnd : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Image> boosterIcon;
    Engine::Handle<Engine::Text> header, description;
};

}  // namespace Corvex::Zuzivaz
