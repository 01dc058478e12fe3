#include "game/state/events/PiggySaleSetting.h"

#include "game/backend/AWSCognitoLambda.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

const PiggySale* PiggySaleSetting::GetCurrentSale() {
    const auto* sale = TryValidate() ? GetCurrentConfig() : nullptr;
    return CanShowPopup(sale) ? sale : nullptr;
}

bool PiggySaleSetting::CanShowPopup(const PiggySale* sale) {
    return sale && sale->GetCurrentSalePercentage() > 0 && FTUEManager::GetInstance()->HasPlayedFTUE<PiggyBankFTUE>() &&
           DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession();
}

std::string PiggySaleSetting::GetTimeLeft() {
    const auto* sale = GetRecord();
    if (!sale) return "0h";
    const auto end = Extension::Int64Extension::ToValidDateTime(GetEndTimestamp(*sale), /*asLocal=*/false);
    if (!end) return "0h";
    return TimeHelper::GenerateTimeString("", *end - Engine::Clock::GetUtc(), "", /*useFullWords=*/false, /*addOne=*/true);
}

}  // namespace Corvex
