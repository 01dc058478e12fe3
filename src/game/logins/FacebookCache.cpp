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

Engine::SpriteRef FacebookCache::FindPicture(const std::string& id) {
    if (const auto known = pictures.find(id); known != pictures.end()) return known->second;
    if (!IsId(id)) return nullptr;
    Engine::SpriteRef picture;
    Engine::Guard([&] {
        const auto path = GetPath(id);
        if (!std::filesystem::exists(path)) return;
        const auto written = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(path));
        if (IsFresh(std::chrono::time_point_cast<std::chrono::microseconds>(written))) {
            picture = Engine::Sprite::ReadPng(Files::Read(path).value_or(""));
        }
        if (!picture) std::filesystem::remove(path);
    }, "while reading a friend's picture");
    if (picture) pictures[id] = picture;
    return picture;
}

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

std::string FacebookCache::FindFirstName(const std::string& id) {
    if (const auto known = firstNames.find(id); known != firstNames.end()) return known->second;
    std::string name = Preferences::GetText(GetNameKey(id));
    if (name.empty() || !IsFresh(DateTimeExtension::FromTicks(Preferences::GetText(GetDateKey(id))))) {
        if (!name.empty()) Preferences::Change({{GetNameKey(id), {}}, {GetDateKey(id), {}}});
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
