#include "services/CrashReports.h"

#include "engine/platform/Files.h"

namespace Services {

void CrashReports::Init(const std::string&, const std::string& newVersion, const std::string& newUserId) {
    version = newVersion;
    if (!newUserId.empty()) userId = newUserId;
}

void CrashReports::Log(const std::string& text) {
    texts.push_back(text);
    if (texts.size() > maxTexts) texts.pop_front();
}

// Adds an error to `reports`, with the texts that were logged before it, and facts about the game and the player. Then writes all
// reports since the start of the game to the file, which replaces those of earlier runs.
void CrashReports::LogException(const Corvex::CrashlyticsException& exception) {
    ++errorCount;
    if (errorCount > maxErrors) return;   // an error in every frame must not fill the disk
    for (const auto& text : texts) reports += text + "\n\n";
    texts.clear();
    const std::string player = userId.empty() ? std::string() : ", player " + userId;
    reports += fmt::format("=== {} (version {}{})\n{}", exception.message, version, player, exception.stackTrace);
    for (const auto& [key, value] : customKeys) reports += fmt::format("{}: {}\n", key, value);
    for (const auto& [key, value] : exception.data) reports += fmt::format("{}: {}\n", key, value);
    Engine::Files::Write(Engine::Files::GetDataFolder() / "crash-reports.txt", reports + '\n');
}

}  // namespace Services
