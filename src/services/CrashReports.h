#pragma once

#include <deque>
#include <map>
#include <string>

#include "game/foundation/logging/LoggerCrashlytics.h"

namespace Services {

// Writes error reports to crash-reports.txt in the data folder, where players can find them. The first error of a run
// replaces the reports of earlier runs. Each report begins with the messages that were logged before the error.
class CrashReports : public Corvex::ICrashReporter {
public:
    void Init(const std::string& projectId, const std::string& version, const std::string& userId) override;
    void EnableCollection() override {}   // the reports stay on the player's device
    void SetUserId(const std::string& newUserId) override { userId = newUserId; }
    void SetCustomKey(const std::string& key, const std::string& value) override { customKeys[key] = value; }
    void Log(const std::string& text) override;
    void LogException(const Corvex::CrashlyticsException& exception) override;

private:
    std::string Describe(const Corvex::CrashlyticsException& exception) const;

    static constexpr std::size_t maxMessages = 20;
    static constexpr int maxErrors = 50;   // so that an error in every frame doesn't fill the disk

    std::string version, userId;
    std::map<std::string, std::string> customKeys;
    std::deque<std::string> recentMessages;
    std::string reports;
    int errorCount = 0;
};

}  // namespace Services
