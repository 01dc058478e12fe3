#include "game/foundation/settings/SettingsCollection.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "engine/core/JsonRecord.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"

namespace Corvex {

using Engine::Json;

namespace {

constexpr std::string_view persistentName = "_pE";   // "persistent entries": see GetJsonData()
// Invalid data, perhaps from a friend's game, must not create millions of items.
constexpr int maxListSize = 10'000;

// In a list, the keys are positions. Throws if the key isn't one, or if it is too high.
int ReadPosition(const std::string& key) {
    int position = -1;
    const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), position);
    if (error != std::errc() || end != key.data() + key.size() || position < 0 || position >= maxListSize) {
        throw std::out_of_range("invalid list index: " + key);
    }
    return position;
}

}  // namespace

// Besides its items, a collection has a setting with all their keys (`listed`). Otherwise the next start of the game couldn't know
// which items to create.
SettingsCollection::SettingsCollection(std::string name, KeyKind keyKind, EntryMaker makeEntry, Entries initialEntries)
    : keyKind(keyKind),
      makeEntry(std::move(makeEntry)),
      initialEntries(std::move(initialEntries)),
      listed(keyKind == KeyKind::Position ? "listIndices" : "dictKeys", "[]") {
    SetName(std::move(name));
    AddSyncedSetting(listed);   // lets IsModified() return true if there are items. The server gets their keys as "_pE" instead
    AddInitialEntries();
}

// Returns the item with this key, or null if it hasn't been created yet.
const SettingsCollection::Entry* SettingsCollection::Find(const std::string& key) const {
    if (keyKind == KeyKind::Position) {
        const int position = ReadPosition(key);   // never negative: throws if the key isn't a valid position
        return position < GetCount() ? &entries[position] : nullptr;
    }
    const auto entry = std::ranges::find(entries, key, &Entry::key);
    return entry != entries.end() ? &*entry : nullptr;
}

// Returns the item with this key, and creates it if necessary.
Setting<>& SettingsCollection::Get(const std::string& key) {
    if (const Entry* entry = Find(key)) return *entry->setting;
    CreateIfMissing(key);
    SaveKeys();
    return *Find(key)->setting;
}

// Creates the item with this key. A list has no gaps, so it also gets all items before that one. Call SaveKeys() afterwards.
void SettingsCollection::CreateIfMissing(const std::string& key) {
    const auto create = [this](const std::string& newKey) {
        const auto setting = makeEntry();
        setting->SetName(newKey);
        if (keyKind == KeyKind::Position) static_cast<IndexedSetting&>(*setting).SetIndex(GetCount());
        Add({newKey, setting});
    };
    if (keyKind == KeyKind::Position) {
        const int position = ReadPosition(key);
        while (GetCount() <= position) create(std::to_string(GetCount()));
    } else if (!Find(key)) {
        create(key);
    }
}

void SettingsCollection::Add(const Entry& entry) {
    entries.push_back(entry);
    AddSetting(*entry.setting);
    entry.setting->InitAsPersistentEntry();
}

void SettingsCollection::AddInitialEntries() {
    if (initialEntries.empty()) return;
    for (const Entry& entry : initialEntries) Add(entry);
    SaveKeys();
}

// Saves the keys of all items, so that the items can be created again at the next start.
void SettingsCollection::SaveKeys() {
    Keys keys;
    for (const Entry& entry : entries) keys.push_back(entry.key);
    listed.SetValue(WriteKeys(keys).dump());
}

Json SettingsCollection::WriteKeys(const Keys& keys) const {
    Json written = Json::array();
    for (auto& key : keys) written.push_back(keyKind == KeyKind::Position ? Json(ReadPosition(key)) : Json(key));
    return written;
}

SettingsCollection::Keys SettingsCollection::ReadKeys(const Json& written) const {
    return Engine::FromJson<Keys>(written);
}

bool SettingsCollection::IsModified() const {
    return Setting<>::IsModified() ||
           std::ranges::any_of(entries, [](auto& entry) { return entry.setting->IsModified(); });
}

// Removes all items that were added since the collection was created. The removed ones stay in memory until the next reset, because
// callers may still have references to them.
void SettingsCollection::Reset() {
    Setting<>::Reset();
    if (entries.empty()) return;   // then there are no initial items, either
    for (const Entry& entry : entries) RemoveSetting(*entry.setting);
    dropped = std::exchange(entries, {});
    AddInitialEntries();
}

// Returns what the server gets about a collection, for example {"bomb": {…}, "_pE": "[\"bomb\",\"hint\"]"}. Items only have data of
// their own if they differ from their defaults. So that the server doesn't forget the other items, "_pE" has the keys of all items
// that were ever changed. In a list, the keys are positions, and the highest one is enough.
Json SettingsCollection::GetJsonData() const {
    Json data = MakeJsonObject(entries.size() + 1);   // with room for all items and "_pE"
    Keys changedKeys;
    for (auto& [key, setting] : entries) {
        const bool differsFromDefaults = setting->IsModified();
        if (differsFromDefaults) data[key] = setting->GetJsonData();
        const bool wasEverChanged = differsFromDefaults || setting->IsPersistent();
        if (wasEverChanged) changedKeys.push_back(key);
    }
    if (changedKeys.empty()) return data;
    const Json writtenKeys = WriteKeys(changedKeys);
    if (keyKind == KeyKind::Position) {
        data[persistentName] = writtenKeys.back();   // the highest one, because `entries` is in the order of positions
    } else {
        data[persistentName] = writtenKeys.dump();   // the server expects a text that contains the JSON list
    }
    return data;
}

// Returns the items that differ from their defaults.
Json SettingsCollection::GetJsonDataLocally() const {
    Json data = MakeJsonObject(entries.size());   // is still empty, but has room for all items, which is faster
    for (auto& [key, setting] : entries) {
        const bool differsFromDefaults = setting->IsModifiedLocally();
        if (differsFromDefaults) data[key] = setting->GetJsonDataLocally();
    }
    return data;
}

// Returns the names of all items that the server has sent: "bomb" and "hint" for {"bomb": {…}, "_pE": "[\"bomb\",\"hint\"]"}. The
// member "_pE" isn't an item. It lists all names, because items with default values have no member of their own. The result can
// contain a name twice, which does no harm.
SettingsCollection::Keys SettingsCollection::GetSentNames(const Json& data) const {
    Keys names;
    for (auto& member : data.items()) {
        if (member.key() == persistentName) {   // "_pE"
            const Keys listedNames = ReadKeys(Json::parse(Engine::ReadText(member.value())));
            names.insert(names.end(), listedNames.begin(), listedNames.end());
        } else {
            names.push_back(member.key());
        }
    }
    return names;
}

// Reads a list that the server has saved, such as {"1": {…}, "_pE": 2}. The key of each item is its position. Items with default
// values are left out, so "_pE" tells the last position. Returns the positions of all items, in this example "0", "1" and "2".
SettingsCollection::Keys SettingsCollection::GetSentPositions(const Json& data) const {
    int lastPosition = -1;
    for (const auto& member : data.items()) {
        const bool isLastPosition = member.key() == persistentName;   // "_pE"
        const std::string position = isLastPosition ? Engine::ReadText(member.value()) : member.key();
        lastPosition = std::max(lastPosition, ReadPosition(position));
    }
    Keys positions;
    for (int position = 0; position <= lastPosition; ++position) positions.push_back(std::to_string(position));
    return positions;
}

// Takes over the items that the server has saved, for example when the player changes to this phone. Items that the server lacks
// get their default values, but stay in the collection.
//
// An item whose values are all defaults has no member in `data`. Only the member "_pE", which isn't an item, tells that it exists.
void SettingsCollection::SetFromJsonData(const Json& data) {
    if (!data.is_object()) return Reset();
    for (auto& [key, setting] : entries) {
        if (!data.contains(key)) setting->Reset();   // sets its values to their defaults
    }
    const Keys sentKeys = keyKind == KeyKind::Position ? GetSentPositions(data) : GetSentNames(data);
    for (auto& key : sentKeys) {
        CreateIfMissing(key);
        Setting<>& item = *Find(key)->setting;
        const auto member = data.find(key);
        if (member != data.end()) item.SetFromJsonData(*member);
        item.SetPersistentEntryModified();   // from now on, the server always gets the item's key, so it keeps the item
    }
    SaveKeys();
}

// Takes over the items that GetJsonDataLocally() has written to a file on this phone. Skips items that can't be read.
void SettingsCollection::SetFromJsonDataLocally(const Json& data) {
    Reset();
    if (!data.is_object()) return;
    for (auto& [key, member] : data.items()) {
        if (key == persistentName) continue;   // "_pE" isn't an item. In data for the server, it lists the items' keys
        Try([&] {   // logs errors
            CreateIfMissing(key);
            Setting<>& item = *Find(key)->setting;
            item.SetFromJsonDataLocally(member);
            item.SetPersistentEntryModified();   // from now on, the server always gets the item's key, so it keeps the item
        });
    }
    SaveKeys();
}

// Called when the game starts. Creates the items that were saved on this phone, so that their values can be loaded afterwards.
void SettingsCollection::CreateStoredEntries() {
    // The keys of all items are saved in the setting `listed`. If nothing was saved, LoadFromPrefs() keeps the empty list.
    const std::string nameOfKeyList = listed.GetStringIdentifier();
    SettingTexts stored = {{nameOfKeyList, "[]"}};
    Extension::PreferenceStoreExtension::LoadFromPrefs(stored);
    Try([&] {   // logs an error if the list can't be read
        for (auto& key : ReadKeys(Json::parse(stored[nameOfKeyList]))) CreateIfMissing(key);
    });
    Setting<>::CreateStoredEntries();
}

void SettingsCollection::LoadFromDictionary(const SettingTexts& texts) {
    Setting<>::LoadFromDictionary(texts);
    SaveKeys();   // corrects the list of keys, in case the loaded list was invalid
}

}  // namespace Corvex
