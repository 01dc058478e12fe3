#pragma once

#include <string>

#include "engine/scene/Component.h"

// What lives below the popup manager and nobody has built yet. Whoever builds one removes it here.
namespace Corvex {

class AutoPopupManager : public Engine::Component {};
class FBFriendsRanking : public Engine::Component {};

struct AutoPopup;

// What the player has seen of an automatic popup. Until that is kept, none may show.
class AutoPopupSetting {
public:
    std::string GetCurrentConfigurableSubId() const { return {}; }
    bool IsAssigned() const { return false; }
    void Reset() {}
    void Assign(const AutoPopup& configurable) {}
    bool CanShowConfigurable(const AutoPopup& configurable) const { return false; }
    void UpdateConfigurable(const AutoPopup& configurable) {}

    static AutoPopupSetting& Get(const std::string& id) {
        static AutoPopupSetting setting;
        return setting;
    }
};

class InterfaceCurrency : public Engine::Component {
public:
    void PlayIntroAnimation() {}
    void PlayOutroAnimation() {}
    void PlayWiggleAnimation(int amountNecessaryForPurchase) {}
    bool IsAnimating() const { return false; }
};

namespace UI {

class DownloadProgressBar : public Engine::Component {
public:
    void Hide() { GetObject().SetActive(false); }
};

}  // namespace UI

namespace Zuzivaz {

class Challenge;

class ChallengeItem : public Engine::Component {
public:
    void Init(const Challenge& challenge, int index) {}
};

}  // namespace Zuzivaz
}  // namespace Corvex
