#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The picture of the piggy bank, which fills with gold. During a sale, the map shows the sale instead of the amount of gold.
class PiggyBankStatusIcon : public Engine::Component {
public:
    // If showMaxNotifications is true, signs around the piggy bank tell when it is full.
    void ForceUpdate(int coins, int maxCoins, bool showMaxNotifications, bool isInMap);
    CommandLibrary::CommandEnumerator ShowProgress(int oldCoins, int newCoins, int maxCoins);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    void SetFilling(float share);
    void SetCoins(int coins);
    void SetFullMode(bool isOn);
    void ShowSale(bool isOnSale);
    CommandLibrary::CommandEnumerator CountUp(int oldCoins, int newCoins, int maxCoins);
    CommandLibrary::CommandEnumerator ShowFullSymbols();

    // A mask that is as high as the gold, and the gleam on the gold's surface.
    Engine::Handle<Engine::Transform> goldenHoverMaskTransform, goldenHoverTransform;
    Engine::Handle<Engine::Image> goldenFilling;
    Engine::Handle<Engine::SceneObject> bankIsFullSymbol, particleEffect, piggyBankIcon, piggyBankSaleIcon;
    Engine::Handle<Engine::SceneObject> percentageIcon, currentCoinContainer;
    Engine::Handle<Engine::Text> coinsText, coinsToAddText, bankIsFullText, timerText;
    Engine::Handle<Engine::CanvasGroup> coinsToAddCG;
    Engine::Handle<Engine::Animator> shinyAnimator;   // only active while the bank is full

    bool maxSymbolsShown = false;
};

}  // namespace Corvex
