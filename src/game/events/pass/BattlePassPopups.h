#pragma once

#include <string>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct BattlePassEnterPopupData : PopupDataBase {
    std::string title;   // text key
};

// Announces a new city pass.
class PopupBattlePassEnter : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> title;
};

struct BattlePassExitPopupData : PopupDataBase {
    bool hasGifts = false;   // true if there are rewards that the player hadn't claimed
};

// Tells the player that the city pass is over. Rewards that they hadn't claimed are shown afterwards.
class PopupBattlePassExit : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> text;
};

}  // namespace Corvex::Zuzivaz
