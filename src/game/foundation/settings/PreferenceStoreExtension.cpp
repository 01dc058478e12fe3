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
    // Adds entries to the backup. If `isComplete` is true, they replace everything in it.
    void Write(const SettingTexts& entries, bool isComplete = false) {
        {
            std::scoped_lock lock(mutex);
            if (isComplete) waiting.clear();
            for (auto& [key, text] : entries) waiting.insert_or_assign(key, text);
            replacesAll |= isComplete;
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
    // Adds the entries in `waiting` to the backup, whose contents are in `written`. Runs on the background thread, once for each
    // call of Write(). If an earlier run has already written all entries, there is nothing left to do.
    void WriteWaiting() {
        try {
            if (written.empty()) written = LoadBackUpFromDisk();   // if this throws, `waiting` is kept for the next attempt
            SettingTexts entries;
            bool mustReplaceBackup = false;
            {
                std::scoped_lock lock(mutex);
                entries.swap(waiting);
                std::swap(mustReplaceBackup, replacesAll);
            }
            if (entries.empty()) return;
            if (mustReplaceBackup) written.clear();
            for (auto& [key, text] : entries) written.insert_or_assign(key, std::move(text));
            Files::Write(GetBackupPath(), JsonExtension::ToJson(written));
        } catch (...) {
            LogBackupError("Failed to generate backup");
        }
    }

    std::mutex mutex;
    SettingTexts waiting;
    bool replacesAll = false;   // whether `waiting` replaces everything in the file
    SettingTexts written;    // content of the file; only used by the worker's thread
    Engine::Worker worker;   // declared last, because its thread uses the other members until it is destroyed
};

BackupWriter& GetBackupWriter() {
    static BackupWriter writer;
    return writer;
}

}  // namespace

// Saves what has changed about the player. Only players who have started a level get a backup, because the others have no progress
// to lose.
void PreferenceStoreExtension::SaveToPrefs(const SettingTexts& entries, int maxEngagedLevel) {
    if (showDebug) {
        for (auto& [key, text] : entries) Engine::Log::Info("Saved to PP: {}: {}", key, text);
    }
    Preferences::Change({entries.begin(), entries.end()});
    if (maxEngagedLevel > 0 && !entries.empty()) GetBackupWriter().Write(entries);
}

// Saves everything about the player. Also deletes entries whose settings no longer exist, because they would come back at the next
// start. Only players who have started a level get a backup, because the others have no progress to lose.
void PreferenceStoreExtension::SaveAllToPrefs(const Setting<>::Roots& roots, int maxEngagedLevel) {
    SettingTexts entries;
    for (const Setting<>* root : roots) root->SaveToDictionary(entries);
    Preferences::Changes changes(entries.begin(), entries.end());
    for (const std::string& key : Preferences::GetKeys()) {
        const bool belongsToRoots = std::ranges::any_of(roots, [&](auto* root) { return root->IsAbove(key); });
        if (belongsToRoots) changes.emplace(key, std::nullopt);   // deletes the entry, unless `changes` has a text for it
    }
    Preferences::Change(changes);
    if (maxEngagedLevel > 0) GetBackupWriter().Write(entries, /*isComplete=*/true);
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
