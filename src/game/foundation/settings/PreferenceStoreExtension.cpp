#include "game/foundation/settings/PreferenceStoreExtension.h"

#include <algorithm>
#include <mutex>

#include "engine/core/Barrier.h"
#include "engine/core/Log.h"
#include "engine/core/Worker.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex::Extension {

using Engine::Files;
using Engine::Json;
using Engine::Preferences;

namespace {

std::filesystem::path GetBackupPath() { return Files::GetDataFolder() / "backup.json"; }

// Reports a problem with the backup. Only call this in a catch block, because it also logs the current exception.
void LogBackupError(const char* message) {
    Logger::Log(Logger::LogCode::BackupException, message,
                fmt::format("HasBackup: {}, Exception: {}", PreferenceStoreExtension::HasBackup() ? "True" : "False",
                            Engine::DescribeError(std::current_exception())));
}

// Returns an empty map if there is no backup, or if the backup is invalid. Renames an invalid backup. Throws if the file can't
// be read at the moment.
SettingTexts LoadBackUpFromDisk() {
    const auto text = Files::Read(GetBackupPath());
    try {
        return text ? Engine::FromJson<SettingTexts>(Json::parse(*text)) : SettingTexts();
    } catch (...) {
        LogBackupError("Failed to process backup");
        Engine::Guard([] {
            const auto aside = Files::SetAside(GetBackupPath());
            Engine::Log::Error("The backup can't be read. It was set aside as {}", aside.string());
        });
        return {};
    }
}

// Writes the backup on a background thread. Entries that arrive while the file is being written are collected, and then
// written together.
class BackupWriter {
public:
    // Adds entries to the backup. If `replacesBackup` is true, they replace everything in it.
    void Write(const SettingTexts& entries, bool replacesBackup = false) {
        {
            std::scoped_lock lock(mutex);
            if (replacesBackup) waiting.clear();
            for (auto& [key, text] : entries) waiting.insert_or_assign(key, text);
            waitingReplacesBackup |= replacesBackup;
        }
        worker.Run([this] { WriteWaiting(); });
    }

    void Delete() {
        worker.Wait();
        written.clear();
        std::filesystem::remove(GetBackupPath());
    }

    void Wait() { worker.Wait(); }

private:
    // Adds new entries to the backup of the player's progress. Runs on a background thread, once for each call of Write().
    void WriteWaiting() {
        try {
            // `written` is the content of the file. If it can't be read now, the new entries keep waiting for the next call.
            if (written.empty()) written = LoadBackUpFromDisk();
            SettingTexts entries;
            bool replacesBackup = false;
            {   // take over the waiting entries, so that the main thread can already add others
                std::scoped_lock lock(mutex);
                entries.swap(waiting);
                std::swap(replacesBackup, waitingReplacesBackup);
            }
            if (entries.empty()) return;   // an earlier call has already written them
            if (replacesBackup) written.clear();
            for (auto& [key, text] : entries) written.insert_or_assign(key, std::move(text));
            Files::Write(GetBackupPath(), JsonExtension::ToJson(written));
        } catch (...) {
            LogBackupError("Failed to generate backup");
        }
    }

    std::mutex mutex;
    SettingTexts waiting;
    bool waitingReplacesBackup = false;   // whether `waiting` replaces everything in the file
    SettingTexts written;                 // content of the file; only used by the worker's thread
    Engine::Worker worker;   // declared last, because its thread uses the other members until it is destroyed
};

BackupWriter& GetBackupWriter() {
    static BackupWriter writer;
    return writer;
}

}  // namespace

// Saves what has changed about the player, such as their gold, on the phone. Also writes it to a backup, in case the phone loses
// the saved data. `maxEngagedLevel` is the highest level that the player has started.
void PreferenceStoreExtension::SaveToPrefs(const SettingTexts& entries, int maxEngagedLevel) {
    if (showDebug) {
        for (auto& [key, text] : entries) Engine::Log::Info("Saved to PP: {}: {}", key, text);
    }
    Preferences::Change({entries.begin(), entries.end()});
    const bool hasProgress = maxEngagedLevel > 0;   // new players have nothing to lose, so they need no backup
    if (hasProgress && !entries.empty()) GetBackupWriter().Write(entries);
}

// Saves everything about the player on the phone, and also in a backup. `roots` are the trees of all settings, such as the player's
// gold. `maxEngagedLevel` is the highest level that the player has started.
void PreferenceStoreExtension::SaveAllToPrefs(const Setting<>::Roots& roots, int maxEngagedLevel) {
    SettingTexts entries;
    for (const Setting<>* root : roots) root->SaveToDictionary(entries);
    Preferences::Changes changes(entries.begin(), entries.end());
    // Delete saved entries whose settings no longer exist. Otherwise, they would come back at the next start.
    for (const std::string& key : Preferences::GetKeys()) {
        const bool belongsToRoots = std::ranges::any_of(roots, [&](auto* root) { return root->IsAbove(key); });
        if (belongsToRoots) changes.emplace(key, std::nullopt);   // does nothing if the setting exists, and so has a new text
    }
    Preferences::Change(changes);
    const bool hasProgress = maxEngagedLevel > 0;   // new players have nothing to lose, so they need no backup
    if (hasProgress) GetBackupWriter().Write(entries, /*replacesBackup=*/true);
}

void PreferenceStoreExtension::Save() { Preferences::Flush(); }

// Replaces the texts of those entries that were saved before. All others keep their defaults.
void PreferenceStoreExtension::LoadFromPrefs(SettingTexts& entries) {
    for (auto& [key, text] : entries) {
        if (!Preferences::Has(key)) continue;
        text = Preferences::GetText(key);
        if (showDebug) Engine::Log::Info("Loaded from PP: {}: {}", key, text);
    }
}

bool PreferenceStoreExtension::HasBackup() {
    std::error_code ignored;   // a missing permission counts as no backup
    return std::filesystem::exists(GetBackupPath(), ignored);
}

// Restores what the preference store has lost, for example because its file was damaged. Returns false if the backup has nothing
// that the store lacks.
bool PreferenceStoreExtension::LoadBackupIntoPrefs() {
    GetBackupWriter().Wait();
    SettingTexts entries;
    try {
        entries = LoadBackUpFromDisk();
    } catch (...) {
        LogBackupError("Failed to read backup");
    }
    std::erase_if(entries, [](auto& entry) { return Preferences::Has(entry.first); });   // entries in the store are newer
    if (entries.empty()) return false;
    Preferences::Change({entries.begin(), entries.end()});
    Preferences::Flush();
    return true;
}

void PreferenceStoreExtension::DeleteBackup() { GetBackupWriter().Delete(); }
void PreferenceStoreExtension::WaitForBackup() { GetBackupWriter().Wait(); }

}  // namespace Corvex::Extension
