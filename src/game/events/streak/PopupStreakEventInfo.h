#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Announces the streak event, once, to whoever knows how it goes.
class PopupStreakEventIntro : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }

protected:
    void UpdatePopup(const PopupData& newData) override;
};

// Tells how it goes. The first time it also announces it.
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
