#pragma once

#include <deque>
#include <map>
#include <string>

#include "game/foundation/logging/LoggerCrashlytics.h"

namespace Services {

// Keeps the reports where the player can find them: crash-reports.txt in the data folder holds the first errors of the
// last run that had any, each after what was logged before it.
class CrashReports : public Corvex::ICrashReporter {
public:
    void Init(const std::string& projectId, const std::string& version, const std::string& userId) override;
    void EnableCollection() override {}   // the reports stay on the player's device
    void SetUserId(const std::string& newUserId) override { userId = newUserId; }
    void SetCustomKey(const std::string& key, const std::string& value) override { customKeys[key] = value; }
    void Log(const std::string& text) override;
    void LogException(const Corvex::CrashlyticsException& exception) override;

private:
    static constexpr std::size_t keptTexts = 20;
    static constexpr int keptErrors = 50;   // one may come back each frame

    std::string version, userId;
    std::map<std::string, std::string> customKeys;
    std::deque<std::string> texts;
    std::string reports;
    int errorCount = 0;
};

}  // namespace Services
