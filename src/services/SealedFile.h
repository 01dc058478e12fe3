#pragma once

#include <filesystem>
#include <functional>

#include "engine/core/JsonRecord.h"

namespace Services {

// The folder in which the services save their state: LANTERN_HARBOR_SERVICES, or the data folder if that isn't set. To simulate
// several phones, start the game with a different data folder for each, one after another, and the same LANTERN_HARBOR_SERVICES.
std::filesystem::path GetServicesFolder();

// Saves a file that a service needs after a restart. Logs an error and returns false if that fails, for example because the
// disk is full.
bool SaveState(const std::filesystem::path& path, std::string_view bytes);

using Decoder = Engine::Json (*)(const std::string& text);
Engine::Json ParsePlain(const std::string& text);
Engine::Json Unseal(const std::string& text);   // for a SealedFile

// Passes the content of a file to `read`. If the file is damaged, renames it. Returns false if it is missing or damaged.
bool TryToRead(const std::filesystem::path& path, Decoder decode, const std::function<void(const Engine::Json&)>& read);

// Returns the state that a service has saved, or `initial` if the file is missing or damaged. A damaged file is renamed,
// so that the service works again. Throws if the file can't be opened, for example because too many files are open. The file
// may be intact then, and shouldn't be overwritten.
template <class T>
T ReadState(const std::filesystem::path& path, const T& initial = {}, Decoder decode = ParsePlain) {
    T state = initial;
    return TryToRead(path, decode, [&](const Engine::Json& json) { Engine::ReadJson(json, state); }) ? state : initial;
}

// A JSON document that is encrypted in the same way as the saved game.
class SealedFile {
public:
    explicit SealedFile(std::filesystem::path path) : path(std::move(path)) {}

    template <class T>
    T Read() const { return ReadState<T>(path, {}, Unseal); }
    void Write(const Engine::Json& content) const;

private:
    std::filesystem::path path;
};

}  // namespace Services
