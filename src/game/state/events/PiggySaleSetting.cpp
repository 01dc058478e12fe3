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
           DataFramework::Get<AWSCognitoLambda>()->HasFinishedGetConfiguration();
}

// Returns how long the piggy bank stays cheaper, for example "5h".
std::string PiggySaleSetting::GetTimeLeft() {
    const auto* sale = GetRecord();
    if (!sale) return "0h";
    const auto end = Extension::Int64Extension::ToValidDateTime(GetEndTimestamp(*sale), /*asLocal=*/false);
    if (!end) return "0h";
    return TimeHelper::GenerateTimeString(/*preLabel=*/"", *end - Engine::Clock::GetUtc(), /*postLabel=*/"", /*useFullWords=*/false,
                                          /*addOne=*/true);   // 4 hours and 20 minutes are shown as "5h"
}

}  // namespace Corvex
