#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The pig, in which gold rises. On the map a sale takes the place of the count.
class PiggyBankStatusIcon : public Engine::Component {
public:
    void ForceUpdate(int coins, int maxCoins, bool showMaxNotifications, bool isInMap);
    CommandLibrary::CommandEnumerator ShowProgress(int from, int to, int maxCoins);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { SetFullMode(maxSymbolsShown); }

private:
    void SetFilling(float share);
    void SetCoins(int coins);
    void SetFullMode(bool isOn);
    void ShowSale(bool isOnSale);
    CommandLibrary::CommandEnumerator CountUp(int from, int to, int maxCoins);
    CommandLibrary::CommandEnumerator ShowFullSymbols();

    Engine::Handle<Engine::Transform> goldenHoverMaskTransform, goldenHoverTransform;   // as high as the gold, and its gleam
    Engine::Handle<Engine::Image> goldenFilling;
    Engine::Handle<Engine::SceneObject> bankIsFullSymbol, particleEffect, piggyBankIcon, piggyBankSaleIcon;
    Engine::Handle<Engine::SceneObject> percentageIcon, currentCoinContainer;
    Engine::Handle<Engine::Text> coinsText, coinsToAddText, bankIsFullText, timerText;
    Engine::Handle<Engine::CanvasGroup> coinsToAddCG;
    Engine::Handle<Engine::Animator> shinyAnimator;   // may be missing

    bool maxSymbolsShown = false;
};

}  // namespace Corvex
