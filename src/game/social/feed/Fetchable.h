#pragma once

#include <memory>
#include <string>
#include <variant>

#include "game/backend/records/ClubRecords.h"

namespace Corvex::Zuzivaz {

// An entry of the club's feed: one of the records in its profile, which stays as long as somebody shows it. What an item
// writes into it, the next rebuild sees.
class Fetchable {
public:
    template <class Record>
    Fetchable(std::shared_ptr<Record> record) : record(std::move(record)) {}

    const std::string& GetId() const;
    std::int64_t GetTimestamp() const;
    template <class Record>
    std::shared_ptr<Record> As() const {   // none if it is another
        const auto* held = std::get_if<std::shared_ptr<Record>>(&record);
        return held ? *held : nullptr;
    }

private:
    std::variant<std::shared_ptr<Clubs::ClubDonationRequest>, std::shared_ptr<Clubs::ClubWeeklyStats>,
                 std::shared_ptr<Clubs::ClubChatMessage>, std::shared_ptr<Clubs::ClubGiftBox>> record;
};

}  // namespace Corvex::Zuzivaz
