#pragma once

#include "game/foundation/settings/SettingsCollection.h"

namespace Corvex {

// A collection of settings whose keys are indices. T must be an IndexedSetting.
template <class T>
class SettingsList : public SettingsCollection {
public:
    explicit SettingsList(
        std::string name, std::function<std::shared_ptr<T>()> makeEntry = [] { return std::make_shared<T>(); })
        : SettingsCollection(std::move(name), KeyKind::Position, std::move(makeEntry)) {}

    T& operator[](int index) { return Has(index) ? GetEntry(index) : static_cast<T&>(Get(std::to_string(index))); }
    bool Has(int index) const { return index < GetCount(); }

    T& GetEntry(int index) const { return static_cast<T&>(*entries.at(index).setting); }
    auto begin() const { return Iterator<SettingsList>{this}; }
    std::default_sentinel_t end() const { return {}; }
};

}  // namespace Corvex
