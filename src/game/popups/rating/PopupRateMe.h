#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Asks whether the player likes the game. If they do, lets them rate it in the store.
class PopupRateBase : public PopupBase {
public:
    void Show(const std::string& currentScreen) override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    virtual void OnPositiveAnswer() { SubmitRating(); }
    virtual void OnNegativeAnswer() { ClosePopup(); }
    virtual void SubmitRating();

    void TrackRating(int stars, const std::string& reason);
    void SetTexts(const std::string& question, const std::string& yes, const std::string& no);
    void SetButtonTexts(const std::string& yes, const std::string& no);

    Engine::Handle<Engine::Text> rateText;

private:
    void OpenRateUrl();

    Engine::Handle<Engine::Button> yayButton, nayButton;
    Engine::Handle<Engine::Text> yayText, nayText;
};

// Like PopupRateBase, but players who don't like the game can contact the support team, if they have reached
// the level `minFeedbackLevel`.
class PopupRateMe : public PopupRateBase {
public:
    enum class Status { Rating, Feedback };

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnPositiveAnswer() override;
    void OnNegativeAnswer() override;

private:
    void SwitchToRateMode();
    void SwitchToFeedbackMode();
    void OnFeedbackConfirmed();

    Engine::Handle<Engine::Text> plainText;
    Engine::Handle<Engine::SceneObject> rateContainer;
    Status state = Status::Rating;
};

}  // namespace Corvex::Zuzivaz
