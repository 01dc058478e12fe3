#include "game/backend/records/ClubRecords.h"

#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Clubs {

bool BasicClubProfile::IsMine() const {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    const auto* document = config ? config->GetGameConfiguration() : nullptr;
    return document && document->clubProfile && document->clubProfile->clubId == clubId;
}

bool SearchFilter::IsEmpty() const {
    return Engine::Trim(clubName).empty() && !showFullClubs && levelRequired == 0 && Engine::Trim(countryCode).empty();
}

}  // namespace Corvex::Clubs

template const Engine::JsonType& Engine::GetJsonType<std::shared_ptr<Corvex::Clubs::PrivateClubProfile>>();
