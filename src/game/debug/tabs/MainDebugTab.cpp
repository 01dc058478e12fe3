#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/debug/DebugGoods.h"
#include "game/debug/DebugMenuTab.h"
#include "game/debug/ReadNumber.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

// How far the player is, and how fast time passes.
class MainDebugTab : public DebugMenuTab {
public:
    void Refresh() override {
        const WorldLevelIndex furthest = GetPlayer().GetProgress().GetMax();
        currentProgress->SetText(fmt::format("W: {} L: {}", furthest.worldIndex + 1, furthest.levelIndex + 1));
        adOrientedUA->SetOnWithoutNotify(GetPlayer().GetSettings().GetIsAdOriented());
    }

    void FinishLevelsUntil() {
        const WorldLevelIndex level = ReadLevel();
        GetPlayer().UnlockAllLevelsUntil(level.worldIndex, level.levelIndex);
        GetPlayer().GetProgress().SetFTUEsToDone(level.worldIndex, level.levelIndex);
        Refresh();
    }
    void SetStarsUntil(bool alsoSetTournamentStars) {
        const WorldLevelIndex level = ReadLevel();
        GetPlayer().SetStarsUntil(level.worldIndex, level.levelIndex, alsoSetTournamentStars);
        GetPlayer().GetProgress().SetMaxEngagedLevel(GetConfiguration().GetAbsoluteLevelIndex(level));
        Refresh();
    }
    void FinishGateSouveniers() {
        Bundle bundle;
        bundle.grantGateCollectables = true;
        GrantFromDebugMenu(bundle);
    }
    void ResetDailyEventsTimer() { GetPlayer().GetProgress().SetDailyChallengeSecondsLeft(1); }
    void SetTimeScale() {
        TimeHelper::SetBaseScale(std::clamp(ReadNumber<float>(timeScaleText->GetText()).value_or(1), 0.0f, 100.0f));
    }
    void OnSwitchAdWhale(bool isOn) { GetPlayer().GetSettings().SetIsAdOriented(isOn); }
    void ClearIdentity() {
        GetPlayer().GetCloudSync().ClearIdentityAndStopSyncing();
        Engine::World::Get().Quit();
    }

    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        AUTHORED(fields, worldText, levelText, timeScaleText, currentProgress, adOrientedUA);
        fields.Method("FinishLevelsUntil", &MainDebugTab::FinishLevelsUntil);
        fields.Method("SetStarsUntil", &MainDebugTab::SetStarsUntil);
        fields.Method("FinishGateSouveniers", &MainDebugTab::FinishGateSouveniers);
        fields.Method("ResetDailyEventsTimer", &MainDebugTab::ResetDailyEventsTimer);
        fields.Method("SetTimeScale", &MainDebugTab::SetTimeScale);
        fields.Method("OnSwitchAdWhale", &MainDebugTab::OnSwitchAdWhale);
        fields.Method("ClearIdentity", &MainDebugTab::ClearIdentity);
    }

private:
    // One that exists. What is no number means the last.
    WorldLevelIndex ReadLevel() const {
        const auto read = [](const auto& field) { return std::max(ReadNumber<int>(field->GetText()).value_or(99), 1) - 1; };
        WorldLevelIndex level = {read(worldText), read(levelText)};
        if (const auto* last = GetConfiguration().GetLastCity(true)) level.worldIndex = std::min(level.worldIndex, last->cityId);
        if (const auto* city = GetConfiguration().GetCity(level.worldIndex)) level.levelIndex = std::min(level.levelIndex, city->levelCount - 1);
        return level;
    }

    Engine::Handle<Engine::InputField> worldText, levelText, timeScaleText;
    Engine::Handle<Engine::Text> currentProgress;
    Engine::Handle<Engine::Toggle> adOrientedUA;
};
REGISTER_COMPONENT(MainDebugTab)

}  // namespace Corvex
