#include <fstream>
#include <random>

#include <gtest/gtest.h>

#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/platform/Files.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/BattlePassManager.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::Commands;
using Popup::PopupManager;

namespace {

constexpr int goldAtTheStart = 100;

// A file beside the saved game, with what the player expects to have: the passes seen so far, and the tickets paid for.
struct Diary {
    struct Pass {
        std::int64_t started;
        int level;
        bool isGolden;
    };
    std::vector<Pass> passes;
    int tickets = 0;

    void Read(const std::filesystem::path& path) {
        std::ifstream file(path);
        if (!(file >> tickets)) return;
        for (Pass pass; file >> pass.started >> pass.level >> pass.isGolden;) passes.push_back(pass);
    }
    void Write(const std::filesystem::path& path) const {
        std::ofstream file(path);
        file << tickets << '\n';
        for (const Pass& pass : passes) file << pass.started << ' ' << pass.level << ' ' << pass.isGolden << '\n';
    }
};

// One run of the game. Each month has a city pass until the 28th.
class PassHolder {
public:
    explicit PassHolder(Engine::UtcTime now) {
        diary.Read(path);
        StartGame(now);
        GetManager().UpdateState();
        map = &Engine::SceneObject::Create("Map").AddComponent<EmptyMap>();
        PopupManager::GetInstance().InjectLevelMap(map.Get());
        if (diary.passes.empty() && diary.tickets == 0) GetPlayer().GetConsumables().SetGold(goldAtTheStart);
        GetPlayer().GetProgress().SetMaxLevel(40);
        GetPlayer().GetProgress().SetMaxEngagedLevel(40);
    }

    int CountPasses() const { return static_cast<int>(diary.passes.size()); }

    // Returns true if each reached reward was granted exactly once. Rewards of the active pass may still be uncollected.
    bool HasExpectedGoods() {
        const BattlePassSetting& pass = GetPass();
        int gold = goldAtTheStart, golden = 0;
        for (const Diary::Pass& each : diary.passes) {
            const bool runs = pass.IsConfigurableActive() && GetStart() == each.started;
            golden += each.isGolden;
            for (int level = 0; level <= each.level; ++level) {
                if (!runs || pass.IsFreeRewardCollected(level)) gold += GetReward(level, false);
                if (each.isGolden && (!runs || pass.IsPaidRewardCollected(level))) gold += GetReward(level, true);
            }
        }
        const int waiting = GetPlayer().GetConsumables().GetWaitingPassTickets();
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold);
        EXPECT_EQ(golden + waiting, diary.tickets);
        return GetPlayer().GetConsumables().GetGold() == gold && golden + waiting == diary.tickets;
    }

    void Win() { GetManager().AddCollectedPoints(25); Note(); }
    void Pay() {
        auto ticket = GetConfiguration().GetBundleById("cityPassTicket");
        GetPlayer().GetConsumables().UpdateVirtualGoods({}, &*ticket);
        ++diary.tickets;
        Note();
    }
    void Take(int level, bool paid) { GetManager().ReceiveReward(level, paid, false, GetManager().GetObject()); }

    // Closes all popups by taps. The game may be killed after any frame, so the diary is updated in each frame.
    void LookAtMap(int frames) {
        Commands::RunOn(GetManager().CheckNewBattlePass(), PopupManager::GetInstance());
        for (int i = 0; i < frames; ++i) {
            if (PopupManager::GetInstance().HasOpenPopup() && i % 10 == 0) Tap();
            Step();
            Note();
        }
    }

private:
    static UserDataBehaviour& GetPlayer() { return *DataFramework::Get<UserDataBehaviour>(); }
    static BattlePassManager& GetManager() { return *BattlePassManager::GetInstance(); }
    static BattlePassSetting& GetPass() { return GetPlayer().GetProgress().GetEvent<BattlePassSetting>(); }
    static GameConfigurationWrapper& GetConfiguration() {
        return *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    }
    static std::int64_t GetStart() { return GetPass().GetStartedTimestamp().GetValue(); }
    static void Step() { Engine::World::Get().Step(0.05); }

    static int GetReward(int level, bool paid) {   // in gold; 0 if the reward contains no gold
        const auto record = DataFramework::Get<EventManager>()->GetEvent<BattlePass>([](auto&) { return true; });
        return (*GetConfiguration().GetBundleById(record->GetRewardId(level, paid)))[GoodType::Gold];
    }
    static void Tap() {
        const auto popup = PopupManager::GetInstance().GetCurrentPopup();
        if (!popup || PopupManager::IsAnimating()) return;
        popup->GetTypeName() == "GiftEffect" ? Engine::Input::Tap(Engine::Canvas::referenceSize / 2.f)
                                             : popup->TryBackButtonTrigger();
    }
    void Note() {
        if (GetPass().IsConfigurableActive()) {
            if (diary.passes.empty() || diary.passes.back().started != GetStart()) diary.passes.push_back({GetStart(), 0, false});
            diary.passes.back().level = GetPass().GetCurrentLevel();
            diary.passes.back().isGolden = GetPass().IsGolden();
        }
        GetPlayer().SaveNow();
        diary.Write(path);
    }

    const std::filesystem::path path = Engine::Files::GetDataFolder() / "diary.txt";
    Diary diary;
    Engine::Handle<EmptyMap> map;
};

}  // namespace

TEST(KilledPassHolder, EachRewardIsGrantedOnceAndEachTicketCounts) {
    const Engine::UtcTime start = std::chrono::sys_days(std::chrono::year(2026) / 3 / 2);
    std::mt19937 random(8);
    for (int day = 0; day < 92; day += 6) {
        const auto now = start + std::chrono::days(day);
        EXPECT_TRUE(RunUntilKilled([&] {
            PassHolder player(now);
            if (!player.HasExpectedGoods() || player.CountPasses() < day / 31) return;
            if (random() % 8 == 0) player.Pay();
            player.LookAtMap(static_cast<int>(random() % 120));
            for (int i = static_cast<int>(random() % 5); i > 0; --i) player.Win();
            player.Take(static_cast<int>(random() % 4), random() % 2);
            player.LookAtMap(static_cast<int>(random() % 60));
            if (random() % 8 == 0) player.Pay();
            raise(SIGKILL);
        })) << "day " << day;
        random.discard(9);
    }
}

}  // namespace Corvex
