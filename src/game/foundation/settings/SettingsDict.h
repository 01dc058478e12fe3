#pragma once

#include "game/foundation/settings/SettingsCollection.h"

namespace Corvex {

// A collection of settings whose keys are names, in the order in which they were created. Numbers can be used as keys, too.
template <class T>
class SettingsDict : public SettingsCollection {
public:
    explicit SettingsDict(
        std::string name, std::function<std::shared_ptr<T>()> makeEntry = [] { return std::make_shared<T>(); })
        : SettingsCollection(std::move(name), KeyKind::Name, std::move(makeEntry)) {}
    SettingsDict(std::string name, const std::string& initialKey, std::shared_ptr<T> initialEntry)
        : SettingsCollection(std::move(name), KeyKind::Name, [] { return std::make_shared<T>(); },
                             {{initialKey, std::move(initialEntry)}}) {}

    T& operator[](const std::string& key) { return static_cast<T&>(Get(key)); }
    T& operator[](int key) { return (*this)[std::to_string(key)]; }
    bool Has(const std::string& key) const { return Find(key) != nullptr; }
    bool Has(int key) const { return Has(std::to_string(key)); }

    std::pair<const std::string&, T&> GetEntry(int position) const {
        const Entry& entry = entries.at(position);
        return {entry.key, static_cast<T&>(*entry.setting)};
    }
    auto begin() const { return Iterator<SettingsDict>{this}; }
    std::default_sentinel_t end() const { return {}; }
};

}  // namespace Corvex
