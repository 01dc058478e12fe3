#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "game/foundation/extensions/JsonDataExtension.h"

namespace Corvex {

template <class T = void>
class Setting;

using SettingTexts = std::map<std::string, std::string>;   // of leaves, by their keys

// One node of what is saved about the player. The tree of them is the save format: a leaf's key is the dotted path of
// names that leads to it, and every node gives and takes two JSON forms of itself. The server's form has the synced
// children under their JSON names, the local form has all of them under their own; both leave out what is at its
// default.
template <>
class Setting<> : public Engine::Object {
public:
    Setting();
    ~Setting() override;

    const std::string& GetName() const { return name; }
    void SetName(std::string newName);         // once
    std::string GetStringIdentifier() const;   // the key: "consumables.gold"
    bool IsAbove(std::string_view key) const;

    Engine::Event<Setting<>&> changed;         // with the leaf that changed, here or anywhere below

    virtual bool IsModified() const;           // whether anything that is synced differs from its default
    virtual bool IsModifiedLocally() const;    // whether anything at all does
    virtual void Reset();

    virtual Engine::Json GetJsonData() const;
    virtual Engine::Json GetJsonDataLocally() const;
    virtual void SetFromJsonData(const Engine::Json& data);          // synced children that it lacks are reset
    virtual void SetFromJsonDataLocally(const Engine::Json& data);   // everything else is, also what can't be read

    // The members of several roots side by side.
    using Roots = std::vector<Setting<>*>;
    static Engine::Json MergeSettingsToJsonData(const Roots& roots);
    static Engine::Json MergeSettingsToJsonDataLocally(const Roots& roots);

    void LoadFromPrefs();                      // what the key-value store doesn't know stays
    virtual void SaveToDictionary(SettingTexts& texts) const;
    virtual void LoadFromDictionary(const SettingTexts& texts);
    virtual std::string ValueString() const;   // of a leaf

    // Entries of collections remember that they ever held data, for whoever receives the server's form.
    void InitAsPersistentEntry();
    bool IsPersistent() const;
    void SetPersistentEntryModified();

protected:
    void AddSetting(Setting<>& child);         // a local one
    void AddSyncedSetting(Setting<>& child) { AddSyncedSetting(child, child.name); }
    void AddSyncedSetting(Setting<>& child, const std::string& jsonName);
    template <class... Children>
    void AddSettings(Children&... children) { (AddSetting(children), ...); }
    template <class... Children>
    void AddSyncedSettings(Children&... children) { (AddSyncedSetting(children), ...); }
    void RemoveSetting(Setting<>& child);      // from the local ones

    virtual void OnChanged(Setting<>& leaf);
    virtual void CreateStoredEntries();        // that the key-value store has of collections

    // One step of a load. An error is logged and costs nothing but that step.
    template <class Step>
    void Try(const Step& step) const {
        try {
            step();
        } catch (...) {
            LogLoadError();
        }
    }

private:
    void AppendKey(std::string& key) const;
    void LogLoadError() const;

    std::string name;
    Setting<>* parent = nullptr;
    std::vector<Setting<>*> settings;
    std::vector<std::pair<std::string, Setting<>*>> syncedSettings;   // by JSON name
    std::unique_ptr<Setting<bool>> persistentSetting;
};

// A leaf: one value with its default. T is bool, int, std::int64_t, float, double or std::string.
template <class T>
class Setting : public Setting<> {
public:
    explicit Setting(T value = T()) : defaultValue(value), value(std::move(value)) {}
    Setting(std::string name, T value) : Setting(std::move(value)) { SetName(std::move(name)); }

    const T& GetValue() const { return value; }
    void SetValue(T newValue);

    bool IsModified() const override;
    bool IsModifiedLocally() const override;
    void Reset() override;

    Engine::Json GetJsonData() const override;
    Engine::Json GetJsonDataLocally() const override { return GetJsonData(); }
    void SetFromJsonData(const Engine::Json& data) override;
    void SetFromJsonDataLocally(const Engine::Json& data) override { SetFromJsonData(data); }

    void SaveToDictionary(SettingTexts& texts) const override;
    void LoadFromDictionary(const SettingTexts& texts) override;
    std::string ValueString() const override;

protected:
    virtual void Check(const T& loaded) const {}   // throws for what must not be loaded

private:
    void Load(const Extension::JsonDataExtension::Value& loaded);

    T defaultValue;
    T value;
};

extern template class Setting<bool>;
extern template class Setting<int>;
extern template class Setting<std::int64_t>;
extern template class Setting<float>;
extern template class Setting<double>;
extern template class Setting<std::string>;

// A node that stands in a list, or has a number for another reason.
class IndexedSetting : public Setting<> {
public:
    int GetIndex() const { return index; }
    void SetIndex(int newIndex) { index = newIndex; }

private:
    int index = 0;
};

// Members that have to make room are copied with all that is below them, so there is room from the start.
Engine::Json MakeJsonObject(std::size_t memberCount);

// What other code reads and writes of a leaf: PROPERTY(int, MaxWorld, maxWorld) declares GetMaxWorld and SetMaxWorld.
#define PROPERTY(Type, Name, leaf)                             \
    const Type& Get##Name() const { return leaf.GetValue(); }  \
    void Set##Name(Type value) { leaf.SetValue(std::move(value)); }

}  // namespace Corvex
