#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Announces a new streak event to players who already know how it works.
class PopupStreakEventIntro : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }

protected:
    void UpdatePopup(const PopupData& newData) override;
};

// Explains the streak event, and announces it to players who see it for the first time.
class PopupStreakEventInfo : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> buttonText;
};

}  // namespace Corvex::Zuzivaz
