#pragma once

#include <memory>
#include <optional>
#include <string>

#include "game/debug/DebugRows.h"

namespace Corvex {

class ConfigurableSetting;
class CorvexConfigurable;

// An entry of the configuration, such as an offer, in a list of the debug menu. Testers can see why the player gets the
// offer or doesn't get it. They can also start and stop it.
class BaseInfoItem {
public:
    static constexpr Engine::Color ValidSegmentationAndTimeRangeColor = {0, 1, 1, 0.1f};
    static constexpr Engine::Color ValidSegmentationColor = {0, 1, 0, 0.1f};
    static constexpr Engine::Color InvalidSegmentationColor = {1, 0, 0, 0.1f};
    static constexpr Engine::Color SegmentationUnfitColor = {1, 1, 0, 0.1f};

    struct State {
        std::string name, info;
        Engine::Color color;
        std::optional<bool> isActive;   // empty if the entry can't be started
    };

    virtual ~BaseInfoItem() = default;
    virtual State GetState() = 0;
    virtual bool Activate() { return false; }   // returns true if the entry has started. The debug menu closes then.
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
