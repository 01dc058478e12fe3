#include "game/logins/FacebookCache.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Deadline.h"
#include "sdk/common/extensions/Paths.h"

namespace Corvex {

using Engine::Files;
using Engine::Preferences;
using Extension::DateTimeExtension;

namespace {

constexpr std::chrono::days DaysUntilExpiration{2};
constexpr std::size_t maxIdLength = 100;

std::string GetNameKey(const std::string& id) { return id + "_firstName"; }
std::string GetDateKey(const std::string& id) { return id + "_creationDateTicks"; }

bool IsFresh(Engine::UtcTime savedAt) { return !Deadline(savedAt + DaysUntilExpiration, DaysUntilExpiration).HasPassed(); }

}  // namespace

// Returns true if an id from Facebook has the usual form. Other ids must not be used, because the names of files contain the id.
bool FacebookCache::IsId(std::string_view id) {
    const auto isPlain = [](unsigned char letter) {
        return letter < 128 && (std::isalnum(letter) || letter == '-' || letter == '_');
    };
    return !id.empty() && id.size() <= maxIdLength && std::ranges::all_of(id, isPlain);
}

std::filesystem::path FacebookCache::GetFolder() { return Files::GetDataFolder() / "cachedPictures"; }
std::filesystem::path FacebookCache::GetPath(const std::string& id) { return GetFolder() / (id + ".png"); }

void FacebookCache::Clear() {
    pictures.clear();
    firstNames.clear();
    std::error_code ignored;
    std::filesystem::remove_all(GetFolder(), ignored);
}

// Returns a user's picture from memory or from its file. Files are deleted when they are older than two days, or damaged. The
// result is null then.
Engine::SpriteRef FacebookCache::FindPicture(const std::string& id) {
    if (const auto loaded = pictures.find(id); loaded != pictures.end()) return loaded->second;
    if (!IsId(id)) return nullptr;
    Engine::SpriteRef picture;
    Engine::Guard([&] {
        const auto path = GetPath(id);
        if (!std::filesystem::exists(path)) return;
        const auto savedAt = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(path));
        if (IsFresh(std::chrono::time_point_cast<std::chrono::microseconds>(savedAt))) {
            picture = Engine::Sprite::ReadPng(Files::Read(path).value_or(""));
        }
        if (!picture) std::filesystem::remove(path);
    }, "while reading a friend's picture");
    if (picture) pictures[id] = picture;
    return picture;
}

// Saves a downloaded picture, and returns it as a sprite, or null if it is damaged.
Engine::SpriteRef FacebookCache::KeepPicture(const std::string& id, const std::string& png) {
    const auto picture = IsId(id) ? Engine::Sprite::ReadPng(png) : nullptr;
    if (!picture) return nullptr;
    pictures[id] = picture;
    Engine::Guard([&] {
        const auto path = GetPath(id);
        std::filesystem::create_directories(path.parent_path());
        Files::Write(path, png);
        // Sets the file's date to the game's time, because the device's date may be wrong.
        Vantor::CommonSdk::TouchFile(path);
    }, "while writing a friend's picture");
    return picture;
}

// Returns a user's first name from memory or from the preferences. The result is empty if the name isn't saved, or is older than
// two days.
std::string FacebookCache::FindFirstName(const std::string& id) {
    if (const auto loaded = firstNames.find(id); loaded != firstNames.end()) return loaded->second;
    std::string name = Preferences::GetText(GetNameKey(id));
    if (name.empty()) return {};
    if (!IsFresh(DateTimeExtension::FromTicks(Preferences::GetText(GetDateKey(id))))) {
        Preferences::Change({{GetNameKey(id), {}}, {GetDateKey(id), {}}});   // deletes both
        return {};
    }
    return firstNames[id] = std::move(name);
}

void FacebookCache::KeepFirstName(const std::string& id, const std::string& name) {
    firstNames[id] = name;
    Preferences::Change({{GetNameKey(id), name},
                         {GetDateKey(id), DateTimeExtension::ToTicks(Engine::Clock::GetUtc())}});
}

}  // namespace Corvex
