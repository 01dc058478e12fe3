#include <algorithm>

#include "engine/core/Log.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/debug/DebugGoods.h"
#include "game/debug/DebugMenu.h"
#include "game/debug/ReadNumber.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/controller/SeedChoice.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using Engine::World;

// The player's progress, and the speed of the game.
class MainDebugTab : public DebugMenuTab {
public:
    void Refresh() override {
        const WorldLevelIndex furthest = GetPlayer().GetProgress().GetMax();
        currentProgress->SetText(fmt::format("W: {} L: {}", furthest.worldIndex + 1, furthest.levelIndex + 1));
        // Whether the player has come to the game through advertising for players who like to watch ads. "UA" is user acquisition.
        adOrientedUA->SetOnWithoutNotify(GetPlayer().GetSettings().GetIsAdOriented());
        logSeedDecisions->SetOnWithoutNotify(Zuzivaz::SeedChoice::logsDecisions);
    }

    // Makes the player win all levels up to the typed one, and marks their tutorials as played.
    void FinishLevelsUntil() {
        const WorldLevelIndex level = ReadLevel();
        GetPlayer().UnlockAllLevelsUntil(level.worldIndex, level.levelIndex);
        GetPlayer().GetProgress().SetFTUEsToDone(level.worldIndex, level.levelIndex);
        GetPlayer().GetCloudSync().differentMaxWorldProgressLoaded();   // leads to the world map if the map shows another city
        Refresh();
    }
    // Gives the player all stars of the levels up to the typed one, and if requested also the stars that count for the tournament.
    void SetStarsUntil(bool alsoSetTournamentStars) {
        const WorldLevelIndex level = ReadLevel();
        GetPlayer().SetStarsUntil(level.worldIndex, level.levelIndex, alsoSetTournamentStars);
        const int levelsBefore = GetConfiguration().GetAbsoluteLevelIndex(level);
        GetPlayer().GetProgress().SetMaxEngagedLevel(levelsBefore);   // the player has now started at least so many levels
        Refresh();
    }
    void FinishGateSouvenirs() {
        Bundle bundle;
        bundle.grantGateCollectables = true;
        GrantFromDebugMenu(bundle);
    }
    // Gives the player one more of each souvenir that they need for the gates of the city that they are looking at.
    void IncrementAllCurrentSouvenirs() {
        const int cityId = GetPlayer().GetNonPersistent().GetSelectedWorldId();
        const auto* city = GetConfiguration().GetCity(cityId);
        if (!city) return;
        auto& collected = GetPlayer().GetProgress().GetWorld(cityId).GetCollection().GetCollectables();
        Bundle bundle;
        for (int gate = 0; gate < city->GetGateCount(); ++gate) {
            for (const int souvenir : city->GetCollectableIndicesForGate(gate)) {
                const bool isMissing = collected[souvenir].GetAmount() < city->GetRequiredAmountForCollectable(souvenir);
                if (isMissing) bundle.collectables[cityId].collectables[souvenir] = 1;
            }
        }
        GrantFromDebugMenu(bundle);
    }
    void ResetDailySpin() { GetWheel().ResetDailySpin(); }
    void ResetDailySpinAndStar() { GetWheel().SetStarsForSpinCollected(1); }
    void EnableGoldenSpin() {   // as if the player had paid for one
        UserConsumables& goods = GetPlayer().GetConsumables();
        goods.SetUnspunGoldenSpins(std::max(goods.GetUnspunGoldenSpins(), 1));
        GetWheel().EnableGoldenSpin("Debug Menu");
    }
    void ResetDailyEventsTimer() { GetPlayer().GetProgress().SetDailyChallengeSecondsLeft(1); }
    void SetTimeScale() {
        TimeHelper::SetBaseScale(std::clamp(ReadNumber<float>(timeScaleText->GetText()).value_or(1), 0.0f, 100.0f));
    }
    void OnSwitchAdWhale(bool isOn) { GetPlayer().GetSettings().SetIsAdOriented(isOn); }
    void OnSwitchLogSeedDecisions(bool isOn) { Zuzivaz::SeedChoice::logsDecisions = isOn; }

    // Switches all rectangular masks off or on, to show what they hide.
    void ToggleMasks() {
        auto masks = World::Get().FindComponents<Engine::Mask>(/*withInactive=*/true);
        std::erase_if(masks, [](const auto& mask) { return mask->usesPicture; });
        const bool areOn = !masks.empty() && masks.front()->IsEnabled();
        for (const auto& mask : masks) mask->SetEnabled(!areOn);
    }
    void OnTriggerApplicationFocus() {
        DataFramework::Get<ZuzivazAddressableManager>()->TriggerApplicationFocus();
        DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
    }
    void UnloadUnusedAssets() {
        Engine::Log::Info("UnloadUnusedAssets");
        Engine::Texture::DropUnseen();
    }
    void ForceOnLowMemory() {
        Engine::Log::Info("Low memory callback");
        debugMenu->TriggerLowMemoryWarning();
        debugMenu->CloseDebugMenu();
    }
    void ClearIdentity() {
        GetPlayer().GetCloudSync().ClearIdentityAndStopSyncing();
        World::Get().Quit();
    }

    // This page of the debug menu is built from a template, a file that describes its texts and buttons. Lists what the template
    // can use: the members that it sets, and the methods that its buttons call. It spells some methods differently.
    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        LIST_FIELDS(fields, worldText, levelText, timeScaleText, currentProgress, adOrientedUA, logSeedDecisions);
        fields.AddMethod("FinishLevelsUntil", &MainDebugTab::FinishLevelsUntil);
        fields.AddMethod("SetStarsUntil", &MainDebugTab::SetStarsUntil);
        fields.AddMethod("FinishGateSouveniers", &MainDebugTab::FinishGateSouvenirs);
        fields.AddMethod("ResetDailySpin", &MainDebugTab::ResetDailySpin);
        fields.AddMethod("ResetDailySpinAndStar", &MainDebugTab::ResetDailySpinAndStar);
        fields.AddMethod("EnableGoldenSpin", &MainDebugTab::EnableGoldenSpin);
        fields.AddMethod("ResetDailyEventsTimer", &MainDebugTab::ResetDailyEventsTimer);
        fields.AddMethod("SetTimeScale", &MainDebugTab::SetTimeScale);
        fields.AddMethod("OnSwitchAdWhale", &MainDebugTab::OnSwitchAdWhale);
        fields.AddMethod("IncrementAllCurrentSouveniers", &MainDebugTab::IncrementAllCurrentSouvenirs);
        fields.AddMethod("OnSwitchLogSeedDecisions", &MainDebugTab::OnSwitchLogSeedDecisions);
        fields.AddMethod("ToggleMasks", &MainDebugTab::ToggleMasks);
        fields.AddMethod("OnTriggerApplicationFocus", &MainDebugTab::OnTriggerApplicationFocus);
        fields.AddMethod("UnloadUnusedAssets", &MainDebugTab::UnloadUnusedAssets);
        fields.AddMethod("ForceOnLowMemory", &MainDebugTab::ForceOnLowMemory);
        fields.AddMethod("ClearIdentity", &MainDebugTab::ClearIdentity);
    }

private:
    static LuckyWheelSetting& GetWheel() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }

    // Returns the level that was typed, or the nearest one that exists. If a field has no number, the last city or level is
    // used.
    WorldLevelIndex ReadLevel() const {
        const auto readIndex = [](const auto& field) {
            constexpr int beyondLast = 99;
            const int number = ReadNumber<int>(field->GetText()).value_or(beyondLast);   // testers count from 1
            return std::max(number, 1) - 1;
        };
        WorldLevelIndex level = {readIndex(worldText), readIndex(levelText)};
        const auto* lastCity = GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
        if (lastCity) level.worldIndex = std::min(level.worldIndex, lastCity->cityId);
        if (const auto* city = GetConfiguration().GetCity(level.worldIndex)) {
            level.levelIndex = std::min(level.levelIndex, city->levelCount - 1);
        }
        return level;
    }

    Engine::Handle<Engine::InputField> worldText, levelText, timeScaleText;
    Engine::Handle<Engine::Text> currentProgress;
    Engine::Handle<Engine::Toggle> adOrientedUA, logSeedDecisions;
};
REGISTER_COMPONENT(MainDebugTab)

}  // namespace Corvex
