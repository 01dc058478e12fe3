#pragma once

#include <exception>
#include <memory>
#include <string>
#include <utility>

#include "engine/core/Event.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Preferences.h"

namespace Corvex {

// Saves a document in the preference store.
class ConfigurationCache {
public:
    explicit ConfigurationCache(std::string key) : key(std::move(key)) {}

    std::string Read() const { return Engine::Preferences::GetText(key); }   // empty if nothing was saved
    void Write(const Engine::Json& document) const;
    void Delete() const { Engine::Preferences::Delete(key); }

    void LogLoadError(std::exception_ptr error, const std::string& rawJson) const;

private:
    std::string key;   // class name of the document's owner
};

// Holds one of the configuration documents, and saves it for the next start. A new document replaces the whole previous
// one. If the new document is invalid, the previous one is kept.
template <class T>
class BaseConfiguration {
public:
    virtual ~BaseConfiguration() = default;

    T* GetConfiguration() const { return configuration.get(); }

    virtual void UpdateContent(const std::string& rawJson);   // an empty text removes the document
    virtual void LoadFromPrefs();

    Engine::Event<> configurationChanged;

protected:
    explicit BaseConfiguration(std::string className) : cache(std::move(className)) {}

    // Prepare() is called before a new document is used, OnLoaded() after that. Exceptions are logged, but only Prepare()
    // can reject the document by throwing one.
    virtual void Prepare(T& newDocument) const {}
    virtual void OnLoaded() {}

    virtual void SaveToPrefs();

    ConfigurationCache cache;
    std::shared_ptr<T> configuration;

private:
    void LoadFromJson(const std::string& rawJson);
};

// Keep these definitions outside of the class. Otherwise they would be inline, and each file that includes this header
// would compile them again.

// Takes over a new document from the server, and saves it for the next start. If the server has sent none, `rawJson` is empty. Then
// the game also forgets the previous document.
template <class T>
void BaseConfiguration<T>::UpdateContent(const std::string& rawJson) {
    if (rawJson.empty()) {
        configuration = nullptr;
    } else {
        LoadFromJson(rawJson);
    }
    SaveToPrefs();
}

template <class T>
void BaseConfiguration<T>::LoadFromPrefs() {
    const std::string rawJson = cache.Read();
    if (!rawJson.empty()) LoadFromJson(rawJson);
}

// Saves the document for the next start of the game.
template <class T>
void BaseConfiguration<T>::SaveToPrefs() {
    if (configuration) {
        cache.Write(Engine::ToJson(*configuration));
    } else {
        cache.Delete();
    }
}

// Replaces the document with a new one. If the new one is invalid, logs that and keeps the previous document. The text "null" is
// valid: it means that there is no document any more.
template <class T>
void BaseConfiguration<T>::LoadFromJson(const std::string& rawJson) {
    try {
        const Engine::Json json = Engine::Json::parse(rawJson);
        std::shared_ptr<T> newDocument;
        if (!json.is_null()) {
            newDocument = std::make_shared<T>();
            Engine::ReadJson(json, *newDocument);
            Prepare(*newDocument);
        }
        configuration = std::move(newDocument);
        OnLoaded();
    } catch (...) {
        cache.LogLoadError(std::current_exception(), rawJson);
    }
}

}  // namespace Corvex
