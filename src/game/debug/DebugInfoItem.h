#pragma once

#include <memory>
#include <optional>
#include <string>

#include "game/debug/DebugRows.h"

namespace Corvex {

class ConfigurableSetting;
class CorvexConfigurable;

// An item of the configuration, as a tester sees it: he reads why this player gets it or not, and starts and stops it all
// the same.
class BaseInfoItem {
public:
    static constexpr Engine::Color ValidSegmentationAndTimeRangeColor = {0, 1, 1, 0.1f};
    static constexpr Engine::Color ValidSegmentationColor = {0, 1, 0, 0.1f};
    static constexpr Engine::Color InvalidSegmentationColor = {1, 0, 0, 0.1f};
    static constexpr Engine::Color SegmentationUnfitColor = {1, 1, 0, 0.1f};

    struct State {
        std::string name, info;
        Engine::Color color;
        std::optional<bool> isActive;   // none: it can't be started
    };

    virtual ~BaseInfoItem() = default;
    virtual State GetState() = 0;
    virtual bool Activate() { return false; }   // whether it has begun: then the menu makes room
    virtual void Deactivate() {}

protected:
    static const char* ToWord(bool value) { return value ? "True" : "False"; }
    static std::string ToDate(std::int64_t milliseconds);
    static std::string DescribeTimes(const CorvexConfigurable& record, ConfigurableSetting& setting);
};

class DebugInfoRow : public DebugExpandableEntry {
public:
    void Init(std::shared_ptr<BaseInfoItem> newItem);
    void Refresh() override;

    void Activate();
    void Deactivate();

    void Describe(Engine::Fields& fields) override;

private:
    std::shared_ptr<BaseInfoItem> item;
    Engine::Handle<Engine::Text> infoText;
    Engine::Handle<Engine::Button> activateButton, deactivateButton;
    Engine::Handle<Engine::Image> backgroundImage;
};

}  // namespace Corvex
