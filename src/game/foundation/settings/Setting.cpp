#include "game/foundation/settings/Setting.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/JsonRecord.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Json;

namespace {

constexpr const char* persistentName = "_pE";   // "persistent entry": see InitAsPersistentEntry()

// Everything that the game saves about the player is in several trees of settings. Converts them to JSON, and joins them in one
// object. `convert` is the function that converts a tree: either to the format for the server, or to the one for this phone.
Json Merge(const Setting<>::Roots& roots, Json (Setting<>::*convert)() const) {
    std::vector<Json> trees;
    std::size_t memberCount = 0;
    for (const Setting<>* root : roots) {
        trees.push_back((root->*convert)());
        memberCount += trees.back().size();
    }

    Json merged = MakeJsonObject(memberCount);   // is still empty, but has room for all members, which is faster
    for (Json& tree : trees) {
        for (auto& [name, member] : tree.items()) {
            Assert::IsFalse(merged.contains(name), "Duplicate JSON key in Setting: " + name);
            merged[name] = std::move(member);
        }
    }
    return merged;
}

}  // namespace

Json MakeJsonObject(std::size_t memberCount) {
    Json object = Json::object();
    object.get_ref<Json::object_t&>().reserve(memberCount);
    return object;
}

Setting<>::Setting() = default;
Setting<>::~Setting() = default;

void Setting<>::SetName(std::string newName) {
    Assert::IsTrue(name.empty());
    name = std::move(newName);
}

std::string Setting<>::GetStringIdentifier() const {
    std::string key;
    AppendKey(key);
    return key;
}

// Returns true if the key, such as "consumables.gold", belongs to a setting below this one. The root has no name of its own, so its
// children are compared with the first part of the key.
bool Setting<>::IsAbove(std::string_view key) const {
    const std::string ownKey = GetStringIdentifier();
    if (!ownKey.empty()) return key.starts_with(ownKey + '.');
    return std::ranges::find(settings, key.substr(0, key.find('.')), &Setting<>::name) != settings.end();
}

// Appends the names of all settings from the root to this one, separated by dots.
void Setting<>::AppendKey(std::string& key) const {
    if (parent) parent->AppendKey(key);
    if (!key.empty()) key += '.';
    key += name;
}

void Setting<>::AddSetting(Setting<>& child) {
    child.parent = this;
    if (std::ranges::find(settings, &child) == settings.end()) settings.push_back(&child);
}

// Everything that the game saves about the player is a tree of settings. All of them are saved on the device, and some are also
// sent to the server. This function adds a setting of the second kind below this one. In the data for the server, its name is
// `jsonName`.
void Setting<>::AddSyncedSetting(Setting<>& child, const std::string& jsonName) {
    AddSetting(child);   // for the data on the device
    Assert::IsFalse(jsonName.empty());
    const auto sameName = std::ranges::find(syncedSettings, jsonName, &std::pair<std::string, Setting<>*>::first);
    const bool isNameFree = sameName == syncedSettings.end();
    Assert::IsTrue(isNameFree, "duplicate JSON name: " + jsonName);   // only logs a warning, so this function goes on
    if (isNameFree) {
        syncedSettings.emplace_back(jsonName, &child);
    } else {
        // The data can only contain one setting with this name. The new one replaces the other.
        auto& [usedName, settingWithThisName] = *sameName;
        settingWithThisName = &child;
    }
}

void Setting<>::RemoveSetting(Setting<>& child) {
    child.parent = nullptr;
    std::erase(settings, &child);
}

// Called when the value of a setting below this one has changed. Items of a collection remember that, because the server's format
// lists each item that was ever changed: see InitAsPersistentEntry().
void Setting<>::OnChanged(Setting<>& leaf) {
    const bool isForgotten = &leaf == this && !parent && !name.empty();   // values that needn't be saved have no name
    if (isForgotten) Assert::IsTrue(false, name + " is never saved, because it wasn't passed to AddSettings()");
    if (parent) parent->OnChanged(leaf);
    if (persistentSetting && leaf.name != persistentName) SetPersistentEntryModified();
    changed(leaf);
}

bool Setting<>::IsModified() const {
    return std::ranges::any_of(syncedSettings, [](auto& synced) { return synced.second->IsModified(); });
}

bool Setting<>::IsModifiedLocally() const {
    return std::ranges::any_of(settings, [](auto* child) { return child->IsModifiedLocally(); });
}

void Setting<>::Reset() {
    for (Setting<>* child : settings) child->Reset();
}

// Returns what the server gets: only synced settings, and only those that differ from their defaults.
Json Setting<>::GetJsonData() const {
    Json data = MakeJsonObject(syncedSettings.size());   // is still empty, but has room for all settings, which is faster
    for (auto& [jsonName, child] : syncedSettings) {
        if (child->IsModified()) data[jsonName] = child->GetJsonData();
    }
    return data;
}

// Returns all settings that differ from their defaults, also those that the server doesn't get.
Json Setting<>::GetJsonDataLocally() const {
    Json data = MakeJsonObject(settings.size());   // is still empty, but has room for all settings, which is faster
    for (const Setting<>* child : settings) {
        if (child->IsModifiedLocally()) data[child->name] = child->GetJsonDataLocally();
    }
    return data;
}

// Takes over the player's state from the server. It omits defaults, so settings that it lacks are reset.
void Setting<>::SetFromJsonData(const Json& data) {
    if (!data.is_object()) throw Engine::JsonError("settings must be an object, not " + std::string(data.type_name()));
    for (auto& [jsonName, child] : syncedSettings) {
        const auto member = data.find(jsonName);
        if (member != data.end()) {
            child->SetFromJsonData(*member);
        } else {
            child->Reset();
        }
    }
}

// Takes over what GetJsonDataLocally() has written. If a part can't be read, only this part is reset.
void Setting<>::SetFromJsonDataLocally(const Json& data) {
    Reset();
    if (!data.is_object()) return;
    for (auto& [memberName, member] : data.items()) {
        const auto child = std::ranges::find(settings, memberName, &Setting<>::name);
        if (child != settings.end()) Try([&] { (*child)->SetFromJsonDataLocally(member); });
    }
}

Json Setting<>::MergeSettingsToJsonData(const Roots& roots) { return Merge(roots, &Setting<>::GetJsonData); }
Json Setting<>::MergeSettingsToJsonDataLocally(const Roots& roots) {
    return Merge(roots, &Setting<>::GetJsonDataLocally);
}

// Loads everything that was saved on this phone.
void Setting<>::LoadFromPrefs() {
    CreateStoredEntries();   // items of collections only exist after this
    SettingTexts texts;
    SaveToDictionary(texts);   // lists the keys of all settings, with their present values
    Extension::PreferenceStoreExtension::LoadFromPrefs(texts);   // replaces the values that were saved
    LoadFromDictionary(texts);
}

void Setting<>::CreateStoredEntries() {
    for (Setting<>* child : settings) child->CreateStoredEntries();
}

void Setting<>::SaveToDictionary(SettingTexts& texts) const {
    for (const Setting<>* child : settings) child->SaveToDictionary(texts);
}

void Setting<>::LoadFromDictionary(const SettingTexts& texts) {
    for (Setting<>* child : settings) child->LoadFromDictionary(texts);
}

std::string Setting<>::ValueString() const { throw std::logic_error("Function not implemented in derived class."); }

// Called for each new item of a collection, for example of the player's souvenirs. Gives the item a flag, which OnChanged() sets
// when the item changes for the first time. From then on, the server always learns that the item exists. Without the flag, the
// server would lose items whose values are back at their defaults, because it only gets values that differ from them.
void Setting<>::InitAsPersistentEntry() {
    if (persistentSetting) return;   // the item was already in a collection
    Assert::IsFalse(std::ranges::find(settings, persistentName, &Setting<>::name) != settings.end());
    persistentSetting = std::make_unique<Setting<bool>>(persistentName, false);
    AddSetting(*persistentSetting);
    const bool wasChangedBefore = IsModified();
    if (wasChangedBefore) SetPersistentEntryModified();   // sets it to true
}

bool Setting<>::IsPersistent() const { return persistentSetting && persistentSetting->GetValue(); }

void Setting<>::SetPersistentEntryModified() {
    ASSERT_PRESENT(persistentSetting);
    if (persistentSetting) persistentSetting->SetValue(true);
}

void Setting<>::LogLoadError() const {
    Logger::Log(Logger::LogCode::SettingCannotBeLoaded, "Exception: " + Engine::DescribeError(std::current_exception()),
                Engine::DemangleTypeName(typeid(*this)));
}

}  // namespace Corvex
