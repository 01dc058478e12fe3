#pragma once

#include <exception>
#include <memory>
#include <string>
#include <utility>

#include "engine/core/Event.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Preferences.h"

namespace Corvex {

// What holders of all documents share.
class ConfigurationCache {
public:
    explicit ConfigurationCache(std::string key) : key(std::move(key)) {}

    std::string Read() const { return Engine::Preferences::GetText(key); }   // empty if there is none
    void Write(const Engine::Json& document) const;
    void Delete() const { Engine::Preferences::Delete(key); }

    void LogLoadError(std::exception_ptr error, const std::string& rawJson) const;

private:
    std::string key;   // the name of the holder's class
};

// Holds one of the documents that tune the game, and keeps it for the next start. Each that arrives replaces the last
// as a whole; one that can't be read changes nothing.
template <class T>
class BaseConfiguration {
public:
    virtual ~BaseConfiguration() = default;

    T* GetConfiguration() const { return configuration.get(); }

    virtual void UpdateContent(const std::string& rawJson);   // an empty one leaves no document
    virtual void LoadFromPrefs();

    Engine::Event<> configurationChanged;

protected:
    explicit BaseConfiguration(std::string className) : cache(std::move(className)) {}

    // Before a document takes the last one's place, and after. What they throw is logged; only Check keeps it out.
    virtual void Check(const T& fresh) const {}
    virtual void OnLoaded() {}

    virtual void SaveToPrefs();

    ConfigurationCache cache;
    std::shared_ptr<T> configuration;

private:
    void LoadFromJson(const std::string& rawJson);
};

// --- Not within the class, or every file that sees it would compile them, whoever has them already.

template <class T>
void BaseConfiguration<T>::UpdateContent(const std::string& rawJson) {
    if (rawJson.empty()) configuration = nullptr;
    if (!rawJson.empty()) LoadFromJson(rawJson);
    SaveToPrefs();
}

template <class T>
void BaseConfiguration<T>::LoadFromPrefs() {
    const std::string rawJson = cache.Read();
    if (!rawJson.empty()) LoadFromJson(rawJson);
}

template <class T>
void BaseConfiguration<T>::SaveToPrefs() {
    if (configuration) {
        cache.Write(Engine::ToJson(*configuration));
    } else {
        cache.Delete();
    }
}

template <class T>
void BaseConfiguration<T>::LoadFromJson(const std::string& rawJson) {
    try {
        const Engine::Json json = Engine::Json::parse(rawJson);
        std::shared_ptr<T> fresh;
        if (!json.is_null()) {
            fresh = std::make_shared<T>();
            Engine::ReadJson(json, *fresh);
            Check(*fresh);
        }
        configuration = std::move(fresh);
        OnLoaded();
    } catch (...) {
        cache.LogLoadError(std::current_exception(), rawJson);
    }
}

}  // namespace Corvex
