#pragma once

#include "engine/graphics/Canvas.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The amount of a reward next to its icon. It fades out after `duration` seconds and is destroyed, unless
// `duration` is 0 or stayVisible is true.
class ItemAmountText : public Engine::Component {
public:
    enum class Kind { Count, Minutes, Gold, AdditionalGold };   // "x3", "90m", "25", "+25 bonus"

    void Show(int amount, Kind kind, double duration, bool stayVisible = false);
    void Hide(double delay, double duration);

    const Engine::Handle<Engine::Text>& GetAmountText() const { return amountText; }
    static std::string Format(int amount, Kind kind);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> amountText;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;
};

}  // namespace Corvex
