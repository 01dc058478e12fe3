#include "game/foundation/settings/SettingsCollection.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "engine/core/JsonRecord.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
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
    AddSyncedSetting(listed);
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
    if (entries.empty()) return;
    for (const Entry& entry : entries) RemoveSetting(*entry.setting);
    dropped = std::exchange(entries, {});
    AddInitialEntries();
}

// Returns what the server gets. An item whose values are all defaults has no data of its own, so the server couldn't know that it
// exists. "_pE" therefore lists the keys of all items that were ever changed. For lists, the highest position is enough.
Json SettingsCollection::GetJsonData() const {
    Json data = MakeJsonObject(entries.size() + 1);
    Keys changedKeys;
    for (auto& [key, setting] : entries) {
        const bool isModified = setting->IsModified();
        const bool wasEverModified = isModified || setting->IsPersistent();
        if (isModified) data[key] = setting->GetJsonData();
        if (wasEverModified) changedKeys.push_back(key);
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
    Json data = MakeJsonObject(entries.size());
    for (auto& [key, setting] : entries) {
        const bool differsFromDefaults = setting->IsModifiedLocally();
        if (differsFromDefaults) data[key] = setting->GetJsonDataLocally();
    }
    return data;
}

// Returns the names of all items that the server has sent: "bomb" and "hint" for {"bomb": {…}, "_pE": "[\"bomb\",\"hint\"]"}. Items
// with default values are only listed in "_pE". The result can contain a name twice, which does no harm.
SettingsCollection::Keys SettingsCollection::GetSentNames(const Json& data) const {
    Keys names;
    for (auto& member : data.items()) {
        if (member.key() == persistentName) {
            Extension::GenericEnumerableExtensions::AddMultiple(names, ReadKeys(Json::parse(Engine::ReadText(member.value()))));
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

// Takes over the items from the server. Items that it lacks are reset, but stay in the collection.
void SettingsCollection::SetFromJsonData(const Json& data) {
    if (!data.is_object()) return Reset();
    for (auto& [key, setting] : entries) {
        if (!data.contains(key)) setting->Reset();
    }
    for (auto& key : keyKind == KeyKind::Position ? GetSentPositions(data) : GetSentNames(data)) {
        CreateIfMissing(key);
        Setting<>& entry = *Find(key)->setting;
        // If all values of an item are defaults, the server only sends its key, in a separate list.
        const auto member = data.find(key);
        if (member != data.end()) entry.SetFromJsonData(*member);
        entry.SetPersistentEntryModified();   // from now on, the server always gets the item's key, so it keeps the item
    }
    SaveKeys();
}

// Takes over what GetJsonDataLocally() has written to a file on this phone. Skips items that can't be read.
void SettingsCollection::SetFromJsonDataLocally(const Json& data) {
    Reset();
    if (!data.is_object()) return;
    for (auto& [key, member] : data.items()) {
        if (key == persistentName) continue;   // "_pE" isn't an item, but the list of the items' keys
        Try([&] {
            CreateIfMissing(key);
            Setting<>& entry = *Find(key)->setting;
            entry.SetFromJsonDataLocally(member);
            entry.SetPersistentEntryModified();   // from now on, the server always gets the item's key, so it keeps the item
        });
    }
    SaveKeys();
}

// Creates the items that were saved on this phone, so that their values can be loaded afterwards.
void SettingsCollection::CreateStoredEntries() {
    // `listed` is the setting with the keys of all items. Its text stays an empty list if nothing was saved.
    SettingTexts storedKeys = {{listed.GetStringIdentifier(), "[]"}};
    Extension::PreferenceStoreExtension::LoadFromPrefs(storedKeys);
    Try([&] {
        for (auto& key : ReadKeys(Json::parse(storedKeys.begin()->second))) CreateIfMissing(key);
    });
    Setting<>::CreateStoredEntries();
}

void SettingsCollection::LoadFromDictionary(const SettingTexts& texts) {
    Setting<>::LoadFromDictionary(texts);
    SaveKeys();   // corrects the list of keys, in case the loaded list was invalid
}

}  // namespace Corvex
