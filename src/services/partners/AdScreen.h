#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "services/partners/AdNetwork.h"
#include "services/partners/PartnerScreen.h"

namespace Services {

// An ad that covers the screen. The player can close it after 5 seconds. If the ad pays a reward, the player gets that
// after 15 seconds.
class AdScreen : public PartnerScreen {
public:
    std::function<void()> opened, earned, closed;   // `opened` is called as soon as the ad covers the whole screen

    void Play(const AdNetwork::Product& product, bool isRewarded);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;
    void OnBack() override;

private:
    static constexpr double secondsUntilClose = 5, secondsUntilReward = 15;
    static constexpr double secondsPerSlogan = 5;
    static constexpr int sloganCount = 3;

    void ShowSlogan(int number);                    // from 1
    void ShowCountdown(double secondsSinceStart);   // shows how many seconds are left
    void Animate(double secondsSinceStart);
    void Leave();   // the player has tapped the close button

    Engine::Handle<Engine::Image> background, picture;
    Engine::Handle<Engine::Text> productText, slogan, countdown;
    Engine::Handle<Engine::Button> closeButton;

    std::string productId;
    bool isRewarded = false;       // the player gets a reward for watching the ad
    bool wasRewardGiven = false;
    double startedAt = 0, sloganAt = 0;
    int shownSlogan = 0;
};

// The banner at the bottom of the screen.
class AdBanner : public Engine::Component {
public:
    static constexpr float height = 104;   // canvas units

    void Show(const AdNetwork::Product& product);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Image> background, picture;
    Engine::Handle<Engine::Text> productText, slogan;
};

}  // namespace Services
