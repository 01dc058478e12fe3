#include "services/CrashReports.h"

#include "engine/platform/Files.h"

namespace Services {

void CrashReports::Init(const std::string&, const std::string& newVersion, const std::string& newUserId) {
    version = newVersion;
    if (!newUserId.empty()) userId = newUserId;
}

void CrashReports::Log(const std::string& text) {
    recentMessages.push_back(text);
    if (recentMessages.size() > maxMessages) recentMessages.pop_front();
}

// Called when an error has occurred in the game. Writes a report about it to a file on the player's device. The report begins with
// the last messages in the log, because they can show what led to the error. The file contains all reports since the game started.
void CrashReports::LogException(const Corvex::CrashlyticsException& exception) {
    ++errorCount;
    if (errorCount > maxErrors) return;   // an error in every frame must not fill the disk
    for (const auto& message : recentMessages) reports += message + "\n\n";
    recentMessages.clear();   // the next report needn't repeat them
    reports += Describe(exception);
    Engine::Files::Write(Engine::Files::GetDataFolder() / "crash-reports.txt", reports + '\n');
}

// Returns a text that describes an error, with the functions that were running, and facts about the game and the player.
std::string CrashReports::Describe(const Corvex::CrashlyticsException& exception) const {
    const std::string player = userId.empty() ? std::string() : ", player " + userId;
    std::string report = fmt::format("=== {} (version {}{})\n{}", exception.message, version, player, exception.stackTrace);
    for (const auto& [key, value] : customKeys) report += fmt::format("{}: {}\n", key, value);
    for (const auto& [key, value] : exception.data) report += fmt::format("{}: {}\n", key, value);
    return report;
}

}  // namespace Services
