#pragma once

#include <optional>

#include "game/play/souvenirs/CollectableProgressBar.h"

namespace Corvex {

struct SouvenirSlotData {
    int amount = 0, neededAmount = 0;
    std::optional<int> collectableIndex = {};   // whose picture it shows; none: the one that it has
};

// One souvenir of the city, and how many copies of it were found.
class SouvenirSlot : public Engine::Component {
public:
    void UpdateWithData(const SouvenirSlotData& data, bool increaseMode);
    void IncreaseAmount();   // unless it is full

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
