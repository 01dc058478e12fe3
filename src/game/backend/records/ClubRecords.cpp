#include "game/backend/records/ClubRecords.h"

#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "game/config/ports/IPlayerFacts.h"

namespace Corvex::Clubs {

bool BasicClubProfile::IsMine() const { return IPlayerFacts::Get().IsMemberOf(clubId); }

bool SearchFilter::IsEmpty() const {
    return Engine::Trim(clubName).empty() && !showFullClubs && levelRequired == 0 && Engine::Trim(countryCode).empty();
}

}  // namespace Corvex::Clubs

template const Engine::JsonType& Engine::GetJsonType<std::shared_ptr<Corvex::Clubs::PrivateClubProfile>>();
