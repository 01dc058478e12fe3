#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "game/backend/records/ClubRecords.h"
#include "services/clubs/Exchange.h"

namespace Services {

// Everything that real players have done in a club, and the invented players who have joined a club of a real player. All other
// facts about a club are calculated from its invented members, and never saved. Real players are identified by their account ids.
// Times are in Unix milliseconds.
struct ClubDeeds {
    // The club's settings, and the time at which a leader has saved them.
    struct Terms {
        std::int64_t from = 0;
        Corvex::Clubs::ClubData data;
    };
    // A real player's membership.
    struct Stay {
        std::string id;
        std::int64_t from = 0, until = 0;   // `until` is 0 for current members
    };
    // An invented player who has come to a club that a real player has founded.
    struct Newcomer {
        std::string id;
        int number = 0;   // how many invented players could have come before
        std::int64_t cameAt = 0, joinedAt = 0;   // `joinedAt` is 0 for those whom the club's leaders haven't accepted
    };
    struct Deed {
        std::string about;   // id of the member, applicant, request, post or gift box
        std::string by;
        std::int64_t at = 0;
    };
    struct Message {
        std::string id, by, text;
        std::int64_t at = 0;
        Occasion answer = Occasion::remark;   // what the message is about. Members answer accordingly.
        int exchange = -1;                    // the index of the exchange with which members answer; -1 if nobody does
    };
    struct HeartRequest {
        std::string id, by;
        std::int64_t at = 0;
        std::vector<Deed> helpers;   // help that is only planned has a time in the future
    };

    std::string founder;   // empty for invented clubs
    std::int64_t foundedAt = 0;
    int group = 0;   // invented players in this group can join; see Crowd::GetSeatsWithoutClub()
    int arrivals = 0;   // how many invented players could have come until now; see LetNewcomersIn()
    std::vector<Newcomer> newcomers;
    std::vector<Terms> terms;   // the last one has the current settings; empty for invented clubs with their first settings
    const Terms* GetLatestTerms() const { return terms.empty() ? nullptr : &terms.back(); }
    std::string pinnedMessage;

    std::vector<Stay> players;
    std::map<std::string, Corvex::Clubs::ClubMemberState> roles;
    std::vector<Deed> kicked, accepted, rejected;   // about members and applicants

    std::vector<Message> messages;
    std::vector<HeartRequest> requests;
    std::vector<Deed> helps, rewards, claims, flags;
    std::vector<Corvex::Clubs::ClubGiftBox> boxes;
    std::vector<std::string> wonLeaderboardIds;
};

}  // namespace Services
