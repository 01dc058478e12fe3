#pragma once

#include <string>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct BattlePassEnterPopupData : PopupDataBase {
    std::string title;   // a key
};

// A new pass begins.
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
    bool hasGifts = false;   // that he hadn't taken
};

// A pass is over. What was left in it comes next.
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
