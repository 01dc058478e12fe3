#pragma once

#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/config/records/ExperimentRecords.h"
#include "game/config/records/NotificationRecords.h"
#include "game/config/records/TileSetEventRecords.h"
#include "services/clubs/Exchange.h"
#include "services/logins/People.h"
#include "services/people/Nation.h"

namespace Services {

// What the backend hands out besides the documents that the game comes with: assets/backend.
struct BackendContent {
    struct ExperimentPlan {
        struct Group {
            std::string experimentGroup;
            int share = 0;
            std::optional<Corvex::ConfigurationDelta> configurationDelta;
        };

        std::string experimentName;
        std::vector<Group> groups;

        const Group& Draw() const;
        const Group* Find(const std::string& experimentGroup) const;
    };
    struct GiftPlan {
        std::string id;
        int afterDays = 0;         // since the account was made
        bool needsLogin = false;   // for who has signed in somewhere
        std::string type = "Support";
        std::string giftId, descriptionLocTag;
        Corvex::Bundle bundle;
    };

    std::vector<ExperimentPlan> experiments;
    Corvex::LocalNotificationsWrapper localNotifications;
    std::vector<Corvex::TilesetEventWrapper> tileSetEvents;
    std::vector<GiftPlan> gifts;
    std::vector<Person> people;
    std::vector<Nation> nations;
    std::vector<std::string> nicknames;   // of players who don't use their names
    Exchanges exchanges;
    std::map<std::string, Exchanges> translatedExchanges;   // by the languages of the game
    std::map<std::string, std::vector<Sign>> signs;         // by language, those that count first before the others

    // What is said then, in the language that the player reads. They say less in some, and nothing about what these lack.
    const std::vector<Exchange>& GetExchanges(Occasion occasion) const;

    static const BackendContent& Get();
    static std::vector<std::string> FindMistakes();
};

}  // namespace Services
