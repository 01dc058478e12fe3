#include "game/state/storage/CloudSync.h"

#include <gmock/gmock.h>

#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/PlayerTest.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {
namespace {

using Engine::Json;
using Result = CloudSync::Result;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr const char* guid = "0f8fad5b-d9cb-469f-a165-70867728950e";

struct Dialogs : ConflictDialogs {
    void AskYesNo(const std::string&, const std::string&, std::function<void(bool)> answered) override {
        answer = answered;
    }
    void AskForProgress(const ProgressSelectData& data, bool) override { choice = data; }
    CommandLibrary::Token ShowSpinner() override { return spinner.Hold(); }
    void ShowMessage(const std::string&, const std::string&) override { ++messages; }
    void ShowVersionUpdate() override { ++messages; }

    std::function<void(bool)> answer;
    ProgressSelectData choice;
    CommandLibrary::Holders spinner;
    int messages = 0;
};

class CloudSyncTest : public PlayerTest {
protected:
    CloudSyncTest() {
        auto owned = std::make_unique<Dialogs>();
        dialogs = owned.get();
        hub->GetCloudSync().dialogs = std::move(owned);
        hub->GetConsumables().SetGold(7);
    }

    void Sync(bool force = false) {
        hub->GetCloudSync().SyncProgress([this](Result result) { results.push_back(result); }, force);
    }
    void Accept(int request) { backend->syncs.at(request).onResult({.success = true}); }
    void Refuse(int request, Json userData) {
        refusal = {.createdAt = 5, .userData = std::move(userData)};
        backend->syncs.at(request).onResult(refusal);
    }
    // Before the game applies the player's choice, it asks the backend once more. Here, the backend gives the same answer again.
    void Choose(std::function<void()> ProgressSelectData::*side) {
        (dialogs->choice.*side)();
        EXPECT_FALSE(backend->syncs.back().forceOverride);
        EXPECT_TRUE(dialogs->spinner.IsHeld());
        backend->syncs.back().onResult(refusal);
    }
    std::vector<Result> TakeResults() { return std::exchange(results, {}); }

    Dialogs* dialogs;
    std::vector<Result> results;
    SyncProgressResult refusal;
};

}  // namespace

TEST_F(CloudSyncTest, OnlyOneSyncRunsAtATime) {
    GetLevel(0, 2).SetMaxScore(50);
    hub->GetCloudSync().SyncLevelScoreWithServer(0, 2);
    Sync();
    EXPECT_THAT(TakeResults(), ElementsAre(Result::AlreadySyncing));
    ASSERT_EQ(backend->syncs.size(), 1u);
    EXPECT_EQ(backend->syncs[0].userData["gold"], 7);
    EXPECT_THAT(backend->syncs[0].levelScores, ElementsAre(LevelScore{2, 50}));

    Sync(true);
    GetLevel(0, 2).SetMaxScore(60);
    hub->GetCloudSync().SyncLevelScoreWithServer(0, 2);   // the backend hasn't answered the two syncs yet
    backend->syncs[0].onResult({.success = true, .filteredName = "A**", .protectedGoods = {{GoodType::Gold, 9}}});
    EXPECT_EQ(hub->GetSettings().GetProfile().GetUserName(), "A**");
    EXPECT_EQ(hub->GetConsumables().GetGold(), 9);
    Accept(1);
    EXPECT_THAT(TakeResults(), ElementsAre(Result::Success));
    ASSERT_EQ(backend->syncs.size(), 3u) << "the new score must be sent automatically";
    EXPECT_THAT(backend->syncs[2].levelScores, ElementsAre(LevelScore{2, 60}));
}

TEST_F(CloudSyncTest, UnansweredSyncBlocksOthersForTenSeconds) {
    Sync();
    for (int i = 0; i < 60; ++i) Step(0.2);
    Sync();
    EXPECT_EQ(backend->syncs.size(), 2u);
    Accept(0);   // the late answer to the first sync must not let a third sync start
    Sync();
    EXPECT_EQ(backend->syncs.size(), 2u);
    EXPECT_THAT(TakeResults(), ElementsAre(Result::Success, Result::AlreadySyncing));
}

TEST_F(CloudSyncTest, PlayerChoosesBetweenConflictingStates) {
    GetProgress().SetMaxLevel(4);
    Sync();
    Refuse(0, {{"maxWorld", 1}, {"gold", 20}, {"clubName", "Foxes"}});
    EXPECT_THAT(TakeResults(), ElementsAre(Result::Pending));
    EXPECT_EQ(dialogs->choice.local.maxLevel, 4);
    EXPECT_EQ(dialogs->choice.cloud.gold, 20);
    EXPECT_EQ(dialogs->choice.cloud.clubName, "Foxes");
    Sync(true);
    EXPECT_THAT(TakeResults(), ElementsAre(Result::AlreadySyncing));

    Choose(&ProgressSelectData::onCloud);
    dialogs->choice.onLocal();   // the second choice is too late, so nothing happens
    ASSERT_EQ(backend->syncs.size(), 3u);
    EXPECT_TRUE(backend->syncs[2].forceOverride);
    EXPECT_EQ(backend->syncs[2].userData["gold"], 20);
    EXPECT_EQ(backend->syncs[2].localProgressToBackup["gold"], 7);
    EXPECT_EQ(hub->GetConsumables().GetGold(), 20);
    EXPECT_TRUE(dialogs->spinner.IsHeld());
    int applied = 0;
    hub->GetCloudSync().serverProgressApplied.Add([&] { ++applied; });
    Accept(2);
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{1, 0}));
    EXPECT_EQ(hub->GetConsumables().GetGold(), 20);
    EXPECT_EQ(applied, 1);
    EXPECT_FALSE(dialogs->spinner.IsHeld());
    EXPECT_THAT(TakeResults(), IsEmpty());

    Sync();
    Refuse(3, {{"gold", 1}});
    Choose(&ProgressSelectData::onLocal);
    EXPECT_EQ(backend->syncs[5].userData["gold"], 20);
    backend->syncs[5].onError({{"identifier", 601}, {"data", {{"backendDataVersion", 3}}}});
    EXPECT_EQ(GetProgress().GetSyncedProgressVersion(), 3);
    Sync();
    EXPECT_EQ(backend->syncs.size(), 7u);
}

// While the game asks which progress to keep, the player may continue on another phone or log in to another account.
TEST_F(CloudSyncTest, ProgressThatWasNeverShownIsNotOverwritten) {
    for (const auto side : {&ProgressSelectData::onLocal, &ProgressSelectData::onCloud}) {
        backend->syncs.clear();
        GetProgress().SetMaxLevel(4);
        Sync();
        Refuse(0, {{"maxLevel", 7}, {"gold", 20}});
        hub->GetConsumables().SetGold(9);   // the player continues on this device before they answer
        refusal.userData = {{"maxLevel", 30}, {"gold", 500}};
        Choose(side);
        EXPECT_EQ(backend->syncs.size(), 2u);
        EXPECT_EQ(hub->GetConsumables().GetGold(), 9);
        EXPECT_FALSE(dialogs->spinner.IsHeld());
        EXPECT_EQ(dialogs->choice.cloud.maxLevel, 30);
        EXPECT_EQ(dialogs->choice.local.gold, 9);
        Choose(side);
        EXPECT_EQ(backend->syncs[3].userData["gold"], side == &ProgressSelectData::onLocal ? 9 : 500);
        Accept(3);
    }
}

TEST_F(CloudSyncTest, ChosenProgressIsKeptIfTheBackendDoesNotAnswer) {
    GetProgress().SetMaxLevel(4);
    Sync();
    Refuse(0, {{"maxWorld", 1}, {"gold", 20}});
    Choose(&ProgressSelectData::onCloud);
    backend->syncs[2].onError({});
    EXPECT_FALSE(dialogs->spinner.IsHeld());
    Sync();
    EXPECT_EQ(backend->syncs[3].userData["gold"], 20);
    EXPECT_EQ(backend->syncs[3].userData["maxWorld"], 1);
}

TEST_F(CloudSyncTest, ImpossibleProgressIsRejected) {
    GetProgress().SetMaxLevel(4);
    const Json copies[] = {Json::object(), {{"maxLevel", -3}}, {{"maxWorld", -1}}, {{"maxWorld", 7}, {"maxLevel", 2}}};
    for (const Json& copy : copies) {
        Sync();
        backend->syncs.back().onResult({.userData = copy, .shouldForceGet = true});
        EXPECT_THAT(TakeResults(), ElementsAre(Result::Error)) << copy;
        EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{0, 4})) << copy;
    }
    Sync();
    backend->syncs.back().onResult(
        {.success = true, .protectedGoods = {{GoodType::Gold, 2'147'483'647}, {GoodType::Shell, -5}}});
    hub->GetConsumables().UpdateVirtualGoods({}, {{GoodType::Gold, 100}});
    EXPECT_GT(hub->GetConsumables().GetGold(), 0);
    EXPECT_EQ(hub->GetConsumables().GetShell(), 0);
}

// The player may have won all cities, or be in a city that was removed from the configuration.
TEST_F(CloudSyncTest, ProgressAfterTheLastCityIsRestored) {
    for (const int level : {0, 7}) {
        GetProgress().Reset();
        Sync();
        const int sent = static_cast<int>(backend->syncs.size()) - 1;
        Refuse(sent, {{"maxWorld", 3}, {"maxLevel", level}});
        Accept(sent + 1);
        EXPECT_THAT(TakeResults(), ElementsAre(Result::Success));
        EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{3, level}));
    }
}

// A purchase may arrive before a sync, or while the backend's answer is on its way.
TEST_F(CloudSyncTest, SyncNeverRemovesPaidGoods) {
    const auto deliver = [this](const char* transaction) {
        PaidGoods::Purchase purchase{.transactionId = transaction};
        purchase.goods.goods = {{GoodType::Gold, 2500}};
        hub->GetConsumables().SetGold(hub->GetConsumables().GetGold() + 2500);
        hub->GetSettings().GetPaidGoods().Add(purchase);
    };
    deliver("first");   // the purchase is delivered to an empty game
    Sync();
    Accept(0);
    Sync();
    Refuse(1, {{"maxLevel", 5}, {"gold", 20}});
    EXPECT_EQ(hub->GetConsumables().GetGold(), 2520);
    EXPECT_EQ(backend->syncs[2].userData["gold"], 2520);
    Accept(2);

    Sync();
    deliver("second");
    backend->syncs[3].onResult({.success = true, .protectedGoods = {{GoodType::Gold, 2520}}});
    EXPECT_EQ(hub->GetConsumables().GetGold(), 5020);
    Sync();
    // The backend's copy comes from another phone, which already has both purchases.
    Refuse(4, {{"maxLevel", 6}, {"gold", 5020}, {"grantedPurchases", "[\"first\",\"second\"]"}});
    Choose(&ProgressSelectData::onCloud);
    EXPECT_EQ(hub->GetConsumables().GetGold(), 5020);
}

// Some payments take days.
TEST_F(CloudSyncTest, OpenOrdersAreKeptWithTheOtherPhonesProgress) {
    GetProgress().SetMaxLevel(4);
    hub->GetSettings().GetPendingPurchases()["offer"].SetBundleId("bigBundle");
    Sync();
    Refuse(0, {{"maxLevel", 9}});
    Choose(&ProgressSelectData::onCloud);
    EXPECT_EQ(GetProgress().GetMaxLevel(), 9);
    EXPECT_EQ(hub->GetSettings().GetPendingPurchases()["offer"].GetBundleId(), "bigBundle");
}

// The player buys on one phone, takes that game over on another phone, and logs in to an old account there.
TEST_F(CloudSyncTest, PaidGoodsAreMergedButNeverDoubled) {
    const auto makeCopy = [](const char* transaction) {   // returns the state of a game in which the bought gold was spent
        UserProgress progress;
        UserSettings settings(progress);
        PaidGoods::Purchase purchase{.transactionId = transaction};
        purchase.goods.goods = {{GoodType::Gold, 100}};
        settings.GetPaidGoods().Add(purchase);
        Json copy = Setting<>::MergeSettingsToJsonData({&settings});
        copy["gold"] = 0;
        return copy;
    };
    const auto expectGold = [this](int gold) { EXPECT_EQ(hub->GetConsumables().GetGold(), gold); };
    Sync();
    Refuse(0, makeCopy("first"));
    expectGold(0);
    Accept(1);
    Sync();
    Refuse(2, makeCopy("old"));
    expectGold(100);
    EXPECT_EQ(backend->syncs[3].userData["gold"], 100);
    Accept(3);

    GetProgress().SetMaxLevel(4);
    Sync();
    Refuse(4, makeCopy("third"));
    Choose(&ProgressSelectData::onLocal);
    expectGold(200);
    EXPECT_EQ(backend->syncs[6].userData["gold"], 200);
    Accept(6);
    Sync();
    // The backend's copy contains all purchases, so none of them is granted again.
    Refuse(7, {{"maxLevel", 6}, {"gold", 20}, {"grantedPurchases", R"(["first","old","third","fourth"])"}});
    Choose(&ProgressSelectData::onCloud);
    expectGold(20);
}

TEST_F(CloudSyncTest, PaidLifeIsKeptAfterManyOtherPurchases) {
    UserProgress progress;
    UserSettings otherPhone(progress);
    for (int i = 0; i < 40; ++i) {
        PaidGoods::Purchase purchase{.transactionId = std::to_string(i)};
        purchase.goods.goods = {{i == 3 ? GoodType::ExtraHeart : GoodType::Gold, 1}};
        otherPhone.GetPaidGoods().Add(purchase);
    }
    Sync();
    Refuse(0, Setting<>::MergeSettingsToJsonData({&otherPhone}));
    EXPECT_TRUE(hub->GetConsumables().HasFirstAdditionalHeart());
}

TEST_F(CloudSyncTest, ChangesDuringASyncAreSentAfterIt) {
    Sync();
    hub->GetConsumables().SetGold(2507);
    hub->SyncWithServer();
    EXPECT_EQ(backend->syncs.size(), 1u);
    Accept(0);
    ASSERT_EQ(backend->syncs.size(), 2u);
    EXPECT_EQ(backend->syncs[1].userData["gold"], 2507);
    Accept(1);
    EXPECT_EQ(backend->syncs.size(), 2u);
}

TEST_F(CloudSyncTest, UnansweredQuestionIsAskedAgain) {
    GetProgress().SetMaxLevel(4);
    Sync();
    Refuse(0, {{"maxWorld", 1}});
    dialogs->choice = {};
    Sync();
    EXPECT_THAT(TakeResults(), ElementsAre(Result::Pending));
    Refuse(1, {{"maxWorld", 1}});
    EXPECT_TRUE(dialogs->choice.onCloud);
}

TEST_F(CloudSyncTest, InvalidStateFromTheBackendChangesNothing) {
    for (const Json& copy : {Json(), Json("x"), Json{{"gold", 20}, {"worlds", {{"x", 1}}}}}) {
        Sync();
        Refuse(static_cast<int>(backend->syncs.size()) - 1, copy);
        EXPECT_THAT(TakeResults(), ElementsAre(Result::Error));
        EXPECT_EQ(hub->GetConsumables().GetGold(), 7);
    }
}

TEST_F(CloudSyncTest, NewGameTakesOverTheBackendsStateAndCommands) {
    Sync();
    Refuse(0, {{"createCheckpointGUID", "../../x"}});
    EXPECT_THAT(TakeResults(), ElementsAre(Result::Error));
    EXPECT_EQ(backend->syncs.size(), 1u);

    Sync();
    Refuse(1, {{"gold", 20}, {"createCheckpointGUID", guid}});
    Accept(2);
    EXPECT_EQ(hub->GetConsumables().GetGold(), 20);
    EXPECT_EQ(dialogs->messages, 1);

    Sync();
    Refuse(3, {{"loadCheckpointGUID", guid}});
    dialogs->answer(true);
    EXPECT_EQ(backend->syncs[4].userData["gold"], 7);
    EXPECT_FALSE(Engine::World::Get().IsQuitting());
    Accept(4);
    EXPECT_TRUE(Engine::World::Get().IsQuitting());
}

TEST_F(CloudSyncTest, LostGameIsRestoredBeforeTheFirstLevel) {
    hub->StartRoutine(hub->Start());
    Step();
    backend->syncs.clear();
    const auto loader = DataFramework::Get<GameConfigLoader>();
    loader->serverConfigurationsLoaded();
    ASSERT_EQ(backend->syncs.size(), 1u);
    Refuse(0, {{"maxLevel", 5}, {"gold", 20}});
    Accept(1);
    EXPECT_EQ(GetProgress().GetMaxLevel(), 5);
    EXPECT_EQ(hub->GetConsumables().GetGold(), 20);
    loader->serverConfigurationsLoaded();
    EXPECT_EQ(backend->syncs.size(), 2u);
}

TEST_F(CloudSyncTest, OfflineProgressIsSentAtTheNextStart) {
    hub->StartRoutine(hub->Start());
    Step();
    GetProgress().SetMaxLevel(5);
    backend->syncs.clear();
    for (int i = 0; i < 2; ++i) DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    ASSERT_EQ(backend->syncs.size(), 1u);
    EXPECT_EQ(backend->syncs[0].userData["maxLevel"], 5);
}

TEST_F(CloudSyncTest, InvalidAnswersDoNotBlockTheNextSync) {
    Sync();
    backend->syncs[0].onError({{"identifier", 99999999999999}});
    Sync();
    backend->syncs[1].onError({{"identifier", 601}, {"data", {{"backendDataVersion", "x"}}}});
    Sync();
    EXPECT_THAT(TakeResults(), ElementsAre(Result::Error, Result::Error));
    EXPECT_EQ(backend->syncs.size(), 3u);
}

TEST_F(CloudSyncTest, ClearIdentityDeletesTheSavedGame) {
    hub->StartRoutine(hub->Start());
    Step();
    GetProgress().SetMaxEngagedLevel(3);
    Step();
    hub->SaveNow();

    Sync();
    Refuse(static_cast<int>(backend->syncs.size()) - 1, {{"clearIdentity", "true"}});
    dialogs->answer(true);
    EXPECT_TRUE(Engine::Preferences::Has("LastUsedProgressSaveMethod"));
    backend->syncs.back().onError({{"identifier", 5}});
    EXPECT_TRUE(Engine::World::Get().IsQuitting());
    hub->GetConsumables().SetGold(8);
    Step();
    for (const char* file : {"data.json", "backup.json"}) EXPECT_FALSE(std::filesystem::exists(folder / file));
    EXPECT_FALSE(Engine::Preferences::Has("LastUsedProgressSaveMethod"));
    TakeResults();
    Sync();
    EXPECT_THAT(TakeResults(), ElementsAre(Result::Error));
}

}  // namespace Corvex
