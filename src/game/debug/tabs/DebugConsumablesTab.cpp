#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/debug/DebugGoods.h"
#include "game/debug/DebugMenu.h"
#include "game/debug/DebugRows.h"
#include "game/debug/ReadNumber.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

// Changes the player's goods, opens any bundle, and shows which gifts from links were claimed.
class DebugConsumablesTab : public DebugMenuTab {
public:
    void Init(DebugMenu& menu) override {
        DebugMenuTab::Init(menu);
        GetClaimedGifts().changed.Add(*this, [this](Setting<>&) { Refresh(); });
    }
    // Shows a toggle for each gift from a link. If testers switch it off, they can claim the gift again.
    void Refresh() override {
        ClearDebugRows(*gifts);
        auto& claimedGifts = GetClaimedGifts();
        for (const auto& [key, isClaimed] : claimedGifts) {
            const std::string id = key;   // a copy for the functions of the row, which are called later
            const auto getIsClaimed = [&claimedGifts, id] { return claimedGifts[id].GetValue(); };
            const auto setIsClaimed = [&claimedGifts, id](bool isOn) { claimedGifts[id].SetValue(isOn); };
            AddDebugRow<DebugToggleEntry>(*gifts).SetData(id, getIsClaimed, setIsClaimed);
        }
    }

    // Gives the player exactly the typed amount of the selected goods. For small tasks (MicroEvent) to earn gold,
    // the whole amount counts as earned, even if the player already had some of it.
    void SetGood() {
        const auto type = Engine::FromName<GoodType>(goodTypeDropdown->GetOptions().at(goodTypeDropdown->GetValue()));
        const auto amount = ReadAmount(amountInput->GetText());
        if (!type || !amount) return;
        SetGoodAmount(*type, *amount);
        if (*type == GoodType::Gold) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnGold, std::max(*amount, 0));
    }
    void ClearConsumables() {
        for (const auto& [type, name] : Engine::GetEnumNames<GoodType>()) SetGoodAmount(type, 0);
    }
    // Grants the bundle with the typed ID, and shows it as a gift.
    void OpenBundle() {
        auto bundle = GetConfiguration().GetBundleById(bundleInputField->GetText());
        if (!bundle) return;
        debugMenu->CloseDebugMenu();
        GrantFromDebugMenu(*bundle);
        Zuzivaz::GiftEffectData data;
        data.gift = {.goods = *bundle, .giftType = GiftType::Support};
        Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::GiftEffect>(Popup::OpenFlags::None, data);
    }

    // This page of the debug menu is built from a template, a file that describes its texts and buttons. Lists what the template
    // can use: the members that it sets, and the methods that its buttons call.
    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        LIST_FIELDS(fields, goodTypeDropdown, amountInput, bundleInputField, bundleOpenButton, bundleStatus, gifts);
        fields.AddMethod("SetGood", &DebugConsumablesTab::SetGood);
        fields.AddMethod("ClearConsumables", &DebugConsumablesTab::ClearConsumables);
        fields.AddMethod("OpenBundle", &DebugConsumablesTab::OpenBundle);
    }

protected:
    // Lists all goods, and lets testers open a bundle as soon as they have typed an ID that exists.
    void OnCreate() override {
        std::vector<std::string> names;
        for (const auto& [type, name] : Engine::GetEnumNames<GoodType>()) names.emplace_back(name);
        goodTypeDropdown->SetOptions(names);
        bundleOpenButton->SetInteractable(false);
        bundleInputField->changed.Add(*this, [this](const std::string& id) {
            const bool exists = GetConfiguration().GetBundleById(id).has_value();
            bundleOpenButton->SetInteractable(exists);
            bundleStatus->SetText(fmt::format("<color={}>{} is {} bundle</color>", exists ? "#1d6f1d" : "#c01820",
                                              Engine::Text::Escape(id), exists ? "a valid" : "an invalid"));
        });
    }

private:
    static SettingsDict<Setting<bool>>& GetClaimedGifts() { return GetPlayer().GetProgress().GetDeeplink().GetClaimedGiftIds(); }

    Engine::Handle<Engine::Dropdown> goodTypeDropdown;
    Engine::Handle<Engine::InputField> amountInput, bundleInputField;
    Engine::Handle<Engine::Button> bundleOpenButton;
    Engine::Handle<Engine::Text> bundleStatus;
    Engine::Handle<Engine::Transform> gifts;
};
REGISTER_COMPONENT(DebugConsumablesTab)

}  // namespace Corvex
