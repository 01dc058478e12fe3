#pragma once

#include <cstdint>

#include "engine/core/Event.h"
#include "game/debug/DebugRows.h"

namespace Corvex {

// A seed of the level, and how often it is won.
class SeedInfo : public DebugRow {
public:
    static inline Engine::Event<SeedInfo&> onSeedClick;

    void UpdateContent(std::int32_t seedValue, float winChance, float shuffleValue);
    static std::string FormatToPercent(float winChance);   // "45.67%", "50.0%"
    std::int32_t GetSeedValue() const;                     // 0 if it shows none

    void OnClicked();
    void DeSelect();

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> seedText, winText, shuffleText;
    Engine::Handle<Engine::Image> background;
};

}  // namespace Corvex
