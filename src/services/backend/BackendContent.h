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

// The backend's own content: everything in assets/backend.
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
        int afterDays = 0;                  // the gift comes this many days after the account was created
        std::optional<std::string> login;   // only players with this login get the gift, for example "Facebook"; "" means any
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
    std::vector<std::string> nicknames;   // for players who don't use their names
    Exchanges exchanges;
    std::map<std::string, Exchanges> translatedExchanges;   // by language
    std::map<std::string, std::vector<Sign>> signs;         // by language. If several signs match a message, the first one counts.

    // Returns what club members say on an occasion, in the player's language. Languages without any exchanges use the
    // English ones. The result is empty if a language has exchanges, but none for this occasion.
    const std::vector<Exchange>& GetExchanges(Occasion occasion) const;

    static const BackendContent& Get();
    static std::vector<std::string> FindMistakes();
};

}  // namespace Services
