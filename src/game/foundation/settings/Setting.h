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

using SettingTexts = std::map<std::string, std::string>;   // the text of each leaf, by the leaf's key

// A node in the tree of everything that is saved about the player. The tree defines the format of the saved data: the
// key of a leaf is the path to it, such as "consumables.gold". Each node can be converted to two JSON formats. The
// server's format only has the children that were added by AddSyncedSetting(), under their JSON names. The local format
// has all children, under their own names. Both omit values that equal their defaults.
template <>
class Setting<> : public Engine::Object {
public:
    Setting();
    ~Setting() override;

    const std::string& GetName() const { return name; }
    void SetName(std::string newName);         // can only be called once
    std::string GetStringIdentifier() const;   // path to this node, such as "consumables.gold"
    bool IsAbove(std::string_view key) const;

    Engine::Event<Setting<>&> changed;         // passes the leaf that has changed: this node, or any below it

    virtual bool IsModified() const;           // true if any synced value differs from its default
    virtual bool IsModifiedLocally() const;    // true if any value differs from its default
    virtual void Reset();

    virtual Engine::Json GetJsonData() const;
    virtual Engine::Json GetJsonDataLocally() const;
    virtual void SetFromJsonData(const Engine::Json& data);          // resets synced children that `data` lacks
    virtual void SetFromJsonDataLocally(const Engine::Json& data);   // resets all children that `data` lacks, or that can't be read

    // Merge the members of several roots into a single object.
    using Roots = std::vector<Setting<>*>;
    static Engine::Json MergeSettingsToJsonData(const Roots& roots);
    static Engine::Json MergeSettingsToJsonDataLocally(const Roots& roots);

    void LoadFromPrefs();                      // only changes the values that the preference store has
    virtual void SaveToDictionary(SettingTexts& texts) const;
    virtual void LoadFromDictionary(const SettingTexts& texts);
    virtual std::string ValueString() const;   // only implemented by leaves

    // An item of a collection becomes persistent when one of its values is first changed. From then on, the server's format
    // always lists the item, even if all its values are back at their defaults.
    void InitAsPersistentEntry();
    bool IsPersistent() const;
    void SetPersistentEntryModified();

protected:
    void AddSetting(Setting<>& child);         // saved on this device, but not synced
    void AddSyncedSetting(Setting<>& child) { AddSyncedSetting(child, child.name); }
    void AddSyncedSetting(Setting<>& child, const std::string& jsonName);
    template <class... Children>
    void AddSettings(Children&... children) { (AddSetting(children), ...); }
    template <class... Children>
    void AddSyncedSettings(Children&... children) { (AddSyncedSetting(children), ...); }
    void RemoveSetting(Setting<>& child);      // only for children that aren't synced

    virtual void OnChanged(Setting<>& leaf);
    virtual void CreateStoredEntries();        // creates the collection items that the preference store contains

    // Runs one step of loading. If it throws, the error is logged, and only this step is skipped.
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
    std::vector<std::pair<std::string, Setting<>*>> syncedSettings;   // with their JSON names
    std::unique_ptr<Setting<bool>> persistentSetting;
};

// A leaf: a single value with a default. T is bool, int, std::int64_t, float, double or std::string.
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
    virtual void Check(const T& loaded) const {}   // throws if the loaded value is invalid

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

// A node with an index, which usually is its position in a list.
class IndexedSetting : public Setting<> {
public:
    int GetIndex() const { return index; }
    void SetIndex(int newIndex) { index = newIndex; }

private:
    int index = 0;
};

// Creates a JSON object with room for `memberCount` members. This is faster, because a JSON object that has to grow copies
// all its members.
Engine::Json MakeJsonObject(std::size_t memberCount);

// Declares accessors for a leaf: PROPERTY(int, MaxWorld, maxWorld) declares GetMaxWorld() and SetMaxWorld().
#define PROPERTY(Type, Name, leaf)                             \
    const Type& Get##Name() const { return leaf.GetValue(); }  \
    void Set##Name(Type value) { leaf.SetValue(std::move(value)); }

}  // namespace Corvex
