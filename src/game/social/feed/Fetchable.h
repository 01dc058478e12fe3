#pragma once

#include <memory>
#include <string>
#include <variant>

#include "game/backend/records/ClubRecords.h"

namespace Corvex::Zuzivaz {

// An entry of the club's feed. It points to a record in the club's profile and keeps the profile alive. If an item
// changes the record, the change is still there when the feed is rebuilt.
class Fetchable {
public:
    template <class Record>
    Fetchable(std::shared_ptr<Record> record) : record(std::move(record)) {}

    const std::string& GetId() const;
    std::int64_t GetTimestamp() const;
    template <class Record>
    std::shared_ptr<Record> As() const {   // null if the entry has a different type
        const auto* held = std::get_if<std::shared_ptr<Record>>(&record);
        return held ? *held : nullptr;
    }

private:
    std::variant<std::shared_ptr<Clubs::ClubDonationRequest>, std::shared_ptr<Clubs::ClubWeeklyStats>,
                 std::shared_ptr<Clubs::ClubChatMessage>, std::shared_ptr<Clubs::ClubGiftBox>> record;
};

}  // namespace Corvex::Zuzivaz
