#include "game/events/MicroEventsManager.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {
namespace {

class MicroEventsCache : public AddressableCache {
protected:
    Addressable GetAddressable(const CorvexConfigurable&) const override { return {}; }
};

MicroEventsSetting& GetSettings() { return DataFramework::Get<UserDataBehaviour>()->GetSettings().GetMicroEvents(); }

}  // namespace

MicroEventsManager::MicroEventsManager(int maxItems, TriggerManager& triggersManager)
    : BaseEventsManager(maxItems, triggersManager, std::make_unique<MicroEventsCache>()) {}

const std::vector<MicroEvent>& MicroEventsManager::GetItemsSource() const {
    return DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration()->microEvents;
}

MicroEventSetting& MicroEventsManager::GetSettingInternal(const MicroEvent& item) { return GetSettings()[item]; }
bool MicroEventsManager::HasSetting(const MicroEvent& item) const { return GetSettings().Has(item); }

CommandLibrary::CommandDelegate MicroEventsManager::ShowItemPopup(const MicroEvent&, const PopupData&, bool) {
    return CommandLibrary::Commands::None();
}

}  // namespace Corvex
