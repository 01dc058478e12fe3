#pragma once

#include <functional>
#include <iterator>
#include <memory>
#include <string>
#include <vector>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// What lists and dictionaries of settings have in common; a list is one whose keys are positions. Entries come into
// being when they are first asked for, and go only all together, by a reset. One leaf names them, so that the key-value
// store can bring them back.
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

    Setting<>& Get(const std::string& key);                // made if it is missing, as are those before it in a list
    const Entry* Find(const std::string& key) const;

    // Goes by position, so that entries may be made while others are visited.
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

    Setting<>& Require(const std::string& key);
    void Add(const Entry& entry);
    void AddInitialEntries();
    void ListEntries();

    Engine::Json WriteKeys(const Keys& keys) const;
    Keys ReadKeys(const Engine::Json& written) const;
    Keys GetSentKeys(const Engine::Json& data) const;

    KeyKind keyKind;
    EntryMaker makeEntry;
    Entries initialEntries;
    Entries dropped;                 // by the latest reset: somebody may still be looking at them
    Setting<std::string> listed;     // "[0,1]", or "["bomb","hint"]"
};

}  // namespace Corvex
