#pragma once

#include <functional>
#include <iterator>
#include <memory>
#include <string>
#include <vector>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Base class of SettingsList and SettingsDict. In a list, the keys are indices. Items are created when they are first
// accessed, and only Reset() removes them, all together. The leaf `listed` contains all keys, so that the items can be
// created again when the preference store is loaded.
class SettingsCollection : public Setting<> {
public:
    int GetCount() const { return static_cast<int>(entries.size()); }

    bool IsModified() const override;
    void Reset() override;

    Engine::Json GetJsonData() const override;
    Engine::Json GetJsonDataLocally() const override;
    void SetFromJsonData(const Engine::Json& data) override;
    void SetFromJsonDataLocally(const Engine::Json& data) override;

    void LoadFromDictionary(const SettingTexts& texts) override;

protected:
    enum class KeyKind { Position, Name };
    struct Entry {
        std::string key;
        std::shared_ptr<Setting<>> setting;
    };
    using Entries = std::vector<Entry>;
    using EntryMaker = std::function<std::shared_ptr<Setting<>>()>;

    SettingsCollection(std::string name, KeyKind keyKind, EntryMaker makeEntry, Entries initialEntries = {});

    Setting<>& Get(const std::string& key);                // creates missing items; a list also creates all items before `key`
    const Entry* Find(const std::string& key) const;

    // Stores a position instead of a pointer, so that items can be added during an iteration.
    template <class Collection>
    struct Iterator {
        using difference_type = std::ptrdiff_t;
        using value_type = std::remove_reference_t<decltype(std::declval<Collection&>().GetEntry(0))>;

        const Collection* collection = nullptr;
        int position = 0;

        decltype(auto) operator*() const { return collection->GetEntry(position); }
        Iterator& operator++() {
            ++position;
            return *this;
        }
        Iterator operator++(int) { return {collection, position++}; }
        bool operator==(const Iterator&) const = default;
        bool operator==(std::default_sentinel_t) const { return position >= collection->GetCount(); }
    };

    void CreateStoredEntries() override;

    Entries entries;

private:
    using Keys = std::vector<std::string>;

    void CreateIfMissing(const std::string& key);
    void Add(const Entry& entry);
    void AddInitialEntries();
    void SaveKeys();

    Engine::Json WriteKeys(const Keys& keys) const;
    Keys ReadKeys(const Engine::Json& written) const;
    Keys GetSentNames(const Engine::Json& data) const;
    Keys GetSentPositions(const Engine::Json& data) const;

    KeyKind keyKind;
    EntryMaker makeEntry;
    Entries initialEntries;
    // Items that the latest Reset() has removed. They are kept because callers may still have references to them.
    Entries dropped;
    Setting<std::string> listed;     // all keys, such as "[0,1]" or "["bomb","hint"]"
};

}  // namespace Corvex
