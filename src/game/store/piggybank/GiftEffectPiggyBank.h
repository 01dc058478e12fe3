#pragma once

#include "game/popups/rewards/GiftEffect.h"

namespace Corvex::Zuzivaz {

struct GiftEffectDataPiggy : GiftEffectData {
    GiftData additionalGift;   // additional gold from a sale
};

// Shows the gold from a piggy bank that the player has opened during a sale. The gold that was in it comes
// first, and then the sale's additional gold, with a counter of its own.
class GiftEffectPiggyBank : public GiftEffect {
public:
    void ClosePopup() override;
    void OnLeaving() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnDisable() override;
    CommandLibrary::CommandEnumerator Present() override;

private:
    void OpenBox(GiftBox& box, const GiftData& gift, std::function<void()> afterwards);
    void RemoveAdditionalBox();

    Engine::Handle<GiftBox> additionalGiftBoxPrefab, additionalGiftBox;
    float upperCounterDistance = 300, lowerCounterDistance = 150;
};

}  // namespace Corvex::Zuzivaz
