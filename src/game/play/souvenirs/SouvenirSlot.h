#pragma once

#include <optional>

#include "game/play/souvenirs/CollectableProgressBar.h"

namespace Corvex {

struct SouvenirSlotData {
    int amount = 0, neededAmount = 0;
    std::optional<int> collectableIndex = {};   // the souvenir whose picture is shown; if empty, the picture stays the same
};

// A souvenir of the city, and how many copies of it the player has found.
class SouvenirSlot : public Engine::Component {
public:
    // If increaseMode is true, the bar stays as it is, because CollectableProgressBar::Increase() has already updated it.
    void UpdateWithData(const SouvenirSlotData& data, bool increaseMode);
    void IncreaseAmount();   // does nothing if the player already has enough copies

    Engine::Transform& GetIconTrans() const { return GetTransform(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowPicture(int souvenir);

    Engine::Handle<Engine::Image> collected;
    Engine::Handle<CollectableProgressBar> progress;
    int amount = 0, needed = 0;
};

}  // namespace Corvex
