#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "game/backend/records/ClubRecords.h"
#include "services/clubs/Exchange.h"

namespace Services {

// What players did to a club. All else about it follows from the people in it, and is never kept. Players are named by
// their accounts, and times are Unix milliseconds.
struct ClubDeeds {
    struct Terms {
        std::int64_t from = 0;
        Corvex::Clubs::ClubData data;
    };
    struct Stay {
        std::string id;
        std::int64_t from = 0, until = 0;   // 0: he is still there
    };
    struct Deed {
        std::string about;   // a member, an applicant, a request, a post, a box
        std::string by;
        std::int64_t at = 0;
        std::string device;   // which may ask again for an answer that got lost
    };
    struct Application {   // of a player
        std::string id, by, text;
        std::int64_t at = 0;
    };
    struct Message {
        std::string id, by, text;
        std::int64_t at = 0;
        Occasion answer = Occasion::remark;   // what the others say to it…
        int exchange = -1;                    // …and which of those exchanges; nothing if none
    };
    struct HeartRequest {
        std::string id, by;
        std::int64_t at = 0;
        std::vector<Deed> helpers;   // in their order, some of them still to come
    };

    std::string founder;   // none if it was always there
    std::int64_t foundedAt = 0;
    int group = 0;   // of the people who may come to it
    std::vector<Terms> terms;
    std::string pinnedMessage;

    std::vector<Stay> players;
    std::map<std::string, Corvex::Clubs::ClubMemberState> roles;
    std::vector<Deed> promoted, kicked, accepted, rejected;   // members, and who has asked to be one
    std::vector<Application> applications;

    std::vector<Message> messages;
    std::vector<HeartRequest> requests;
    std::vector<Deed> helps, rewards, claims, flags;
    std::vector<Corvex::Clubs::ClubGiftBox> boxes;
    std::vector<std::string> wonLeaderboardIds;
};

}  // namespace Services
