#pragma once

#include <filesystem>
#include <functional>
#include <memory>

#include "engine/core/JsonRecord.h"

namespace Services {

// Where the services keep what they know: the player's data folder, or that of LANTERN_HARBOR_SERVICES. Several data folders
// that share one are phones on which the same people play.
std::filesystem::path GetServicesFolder();

// For what a service should still know at the next start. If it can't be written, as on a full disk, whoever waits for an
// answer gets that all the same.
bool Keep(const std::filesystem::path& path, std::string_view bytes);

// A document that is enciphered as the saved game is. A damaged one makes way, and a new one begins. One that can't be read
// just now, for instance with too many files open, throws: a new one would be written over it.
class SealedFile {
public:
    explicit SealedFile(std::filesystem::path path) : path(std::move(path)) {}

    template <class T>
    T Read() const {   // a new one if there is none
        T content{};
        if (!Take([&](const Engine::Json& json) { Engine::ReadJson(json, content); })) content = T{};
        return content;
    }
    void Write(const Engine::Json& content) const;

    // Another phone's services may share it: none but this one changes it as long as that is held.
    std::shared_ptr<void> Hold() const;

private:
    bool Take(const std::function<void(const Engine::Json&)>& read) const;

    std::filesystem::path path;
};

}  // namespace Services
