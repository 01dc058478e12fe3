#include "game/popups/framework/AutoPopupLogic.h"

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/AutoPopupManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/pool/ObjectPool.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/piggybank/PopupPiggyBankOverview.h"

namespace Corvex {

// The player is at level 11. Popups in the configuration open after each win by default.
class AutoPopupLogicTest : public testing::Test {
protected:
    using Moment = AutoPopupLogic::AutoPopupStartCondition;

    AutoPopupLogicTest() {
        Engine::Clock::Stop();
        Engine::Preferences::DeleteAll();
        Engine::Log::SetPrinting(false);
        GetPlayer().GetProgress().SetMaxLevel(10);
        Engine::World::Get().Step(0.1);
    }
    ~AutoPopupLogicTest() override { Engine::World::Reset(); }

    void Use(const std::vector<std::vector<std::string>>& groups) {
        Engine::Json document = Engine::Json::parse(R"({
            "core": {"segmentations": [{"id": "everybody"}]},
            "contentContainer": {"cities": [{"cityId": 0, "cityName": "Lisbon", "levelCount": 60, "gates": [{"levelNumber": 60}]}]}
        })");
        for (const auto& group : groups) {
            Engine::Json popups = Engine::Json::array();
            for (const std::string& fields : group) {
                Engine::Json popup = {{"fbConnectStatus", "Irrelevant"}, {"fbFriendsRequired", "Irrelevant"},
                                      {"piggyBankStatus", "Irrelevant"}, {"showAfterWin", true}};
                popup.update(Engine::Json::parse("{" + fields + "}"));
                popups.push_back(popup);
            }
            const std::string name = "group" + std::to_string(document["popupConfiguration"]["groups"].size());
            document["popupConfiguration"]["groups"].push_back({{"name", name}, {"popups", popups}});
        }
        DataFramework::Get<GameConfigBehaviour>()->UpdateGameConfiguration(document.dump());
        DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    }
    std::string GetDue(Moment moment = Moment::AfterWin) {
        std::string names;
        for (const auto& popup : logic->GetAutoPopups(moment)) names += popup.name + " ";
        return names;
    }

    Engine::Handle<AutoPopupLogic> logic = DataFramework::Get<AutoPopupLogic>();
};

TEST_F(AutoPopupLogicTest, PopupsOpenIfTheMomentAndThePlayerMatch) {
    const struct {
        const char* fields;
        Moment moment;
        bool isDue;
    } cases[] = {
        {"", Moment::AfterWin, true},
        {"", Moment::AfterAppStart, false},
        {"", Moment::Focus, false},
        {R"("showOnStartup": true)", Moment::AfterAppStart, true},
        {R"("showAfterFail": true)", Moment::AfterFail, true},
        {R"("minimumLevel": 11)", Moment::AfterWin, true},
        {R"("minimumLevel": 12)", Moment::AfterWin, false},
        {R"("fbConnectStatus": "Connected")", Moment::AfterWin, false},
        {R"("fbConnectStatus": "NotConnected")", Moment::AfterWin, true},
        {R"("fbFriendsRequired": "Playing")", Moment::AfterWin, false},
        {R"("piggyBankStatus": "Nonsense")", Moment::AfterWin, false},
        {R"("onlyShowAfterInterstitials": true)", Moment::AfterWin, false},
        {R"("name": "FBInvite")", Moment::AfterWin, false},
    };
    for (auto& each : cases) {
        const std::string fields = each.fields;
        Use({{fields.empty() ? R"("name": "A")" : R"("name": "A", )" + fields}});
        EXPECT_EQ(GetDue(each.moment), each.isDue ? "A " : "") << fields;
    }
}

TEST_F(AutoPopupLogicTest, EachGroupOpensItsHighestPriorityPopup) {
    Use({{R"("name": "A", "priority": 3)", R"("name": "B", "priority": 5)"}, {R"("name": "C")"}, {}});
    for (int i = 0; i < 10; ++i) EXPECT_EQ(GetDue(), "B C ");
}

TEST_F(AutoPopupLogicTest, PopupsReturnAfterTheirCooldown) {
    Use({{R"("name": "A", "cooldownLevels": 3)"}, {R"("name": "B", "cooldownMinutes": 60)"}});
    logic->IncreasePopupCooldown("A");
    logic->IncreasePopupCooldown("B");
    EXPECT_EQ(GetDue(), "");
    GetPlayer().GetProgress().SetMaxLevel(11);
    Engine::Clock::Advance(59 * 60);
    EXPECT_EQ(GetDue(), "");
    GetPlayer().GetProgress().SetMaxLevel(12);
    Engine::Clock::Advance(61);
    EXPECT_EQ(GetDue(), "A B ");

    logic->IncreasePopupCooldown("B");
    Engine::Preferences::SetText("group1-B-CooldownMinutes", "soon");
    EXPECT_EQ(GetDue(), "A B ") << "an invalid cooldown must be ignored";
}

TEST_F(AutoPopupLogicTest, ConfirmedPopupsDoNotReturn) {
    Use({{R"("name": "A", "ignoreIfConfirmed": true)"},
         {R"("name": "B", "ignoreIfConfirmed": true, "reactivateOnNewVersion": true)"}});
    EXPECT_EQ(GetDue(), "A B ");
    logic->SetPopupConfirmation("A", DataFramework::GetAppVersion(), true);
    logic->SetPopupConfirmation("B", DataFramework::GetAppVersion(), true);
    EXPECT_EQ(GetDue(), "");
    logic->SetPopupConfirmation("A", "1.0", true);
    logic->SetPopupConfirmation("B", "1.0", true);
    EXPECT_EQ(GetDue(), "B ");
    logic->SetPopupConfirmation("A", "1.0", false);
    EXPECT_EQ(GetDue(), "A B ");
}

// The piggy bank popup refuses to open, because there is no store.
TEST_F(AutoPopupLogicTest, RefusedPopupIsReusedNextTime) {
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    Use({{R"("name": "PiggyBankOverviewFull")"}});
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    const auto open = [&] {
        CommandLibrary::Commands::RunOn(popups.GetAutoPopupManager()->AutoPopupCommands(Moment::AfterWin), popups);
        for (int frame = 0; frame < 5; ++frame) Engine::World::Get().Step(0.1);
        return Zuzivaz::ObjectPool::GetInstance().GetComponentsInChildren<Zuzivaz::PopupPiggyBankOverviewFull>(true).size();
    };
    const auto idle = open();
    EXPECT_GE(idle, 1u);
    EXPECT_EQ(open(), idle);
}

}  // namespace Corvex
