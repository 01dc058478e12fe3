#pragma once

#include <filesystem>
#include <functional>
#include <memory>

#include "engine/core/JsonRecord.h"

namespace Services {

// The folder in which the services save their state: LANTERN_HARBOR_SERVICES, or the data folder if that isn't set. To
// simulate several phones, start the game with a different data folder for each, and the same LANTERN_HARBOR_SERVICES.
std::filesystem::path GetServicesFolder();

// Saves a file that a service needs after a restart. Logs an error and returns false if that fails, for example because the
// disk is full.
bool Keep(const std::filesystem::path& path, std::string_view bytes);

// A JSON document that is encrypted in the same way as the saved game. If the file is damaged, it is renamed, and Read()
// returns a default document. If the file can't be opened, for example because too many files are open, Read() throws, so
// that the caller doesn't overwrite an intact file.
class SealedFile {
public:
    explicit SealedFile(std::filesystem::path path) : path(std::move(path)) {}

    template <class T>
    T Read() const {   // returns a default T if the file is missing or damaged
        T content{};
        if (!Take([&](const Engine::Json& json) { Engine::ReadJson(json, content); })) content = T{};
        return content;
    }
    void Write(const Engine::Json& content) const;

    // Locks the file until the result is destroyed, because several simulated phones may share it. Each of them is a
    // separate process.
    std::shared_ptr<void> Hold() const;

private:
    bool Take(const std::function<void(const Engine::Json&)>& read) const;

    std::filesystem::path path;
};

}  // namespace Services
