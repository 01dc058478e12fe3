#pragma once

#include <cstdint>

#include "engine/core/Event.h"
#include "game/debug/DebugRows.h"

namespace Corvex {

// A row for one of the level's seeds, with the probability that the level is won.
class SeedInfo : public DebugRow {
public:
    static inline Engine::Event<SeedInfo&> onSeedClick;

    void UpdateContent(std::int32_t seedValue, float winChance, float clearedShare);
    static std::string FormatToPercent(float winChance);   // for example "45.67%" or "50.0%"
    std::int32_t GetSeedValue() const;                     // 0 if the row is empty

    void OnClicked();
    void DeSelect();

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> seedText, winText, clearedText;
    Engine::Handle<Engine::Image> background;
};

}  // namespace Corvex
