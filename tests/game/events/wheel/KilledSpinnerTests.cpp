#include <fstream>
#include <random>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/Play.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/wheel/SpinWheel.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {
namespace {

using namespace std::chrono_literals;
using Engine::Clock;
using Popup::PopupManager;

bool HasFailure() { return testing::Test::HasFailure(); }

// A file beside the saved game, with what the player expects to have. Each day lasts until 4:00 in the next morning.
struct Diary {
    int gold = 0, freeSpins = 0, tickets = 0, goldenSpins = 0;
    std::int64_t date = 0;   // in days since 1970
    bool hasSpun = false;

    void Read(const std::filesystem::path& path) {
        std::ifstream(path) >> gold >> freeSpins >> tickets >> goldenSpins >> date >> hasSpun;
    }
    void Write(const std::filesystem::path& path) const {
        std::ofstream(path) << gold << ' ' << freeSpins << ' ' << tickets << ' ' << goldenSpins << ' ' << date << ' ' << hasSpun;
    }
    void Turn() {
        const auto now = Clock::GetUtc() + Clock::GetLocalOffset(Clock::GetUtc());
        if (now <= Engine::UtcTime(std::chrono::days(date + 1)) + 4h) return;
        date = std::chrono::floor<std::chrono::days>(now).time_since_epoch().count();
        hasSpun = false;
    }
};

std::filesystem::path GetDiary() { return Engine::Files::GetDataFolder() / "diary.txt"; }

// One run of the game. All prizes are gold, which makes them easy to count.
class Spinner {
public:
    explicit Spinner(Engine::UtcTime now) {
        Clock::SetLocalZone("Europe/Berlin");
        diary.Read(path);
        StartGame(now);
        for (Bundle& bundle : GetConfiguration().bundles) {
            if (bundle.id.starts_with("spin") || (bundle.id.starts_with("golden") && bundle.id != "goldenSpin")) {
                bundle.goods = {{GoodType::Gold, 100}};
            }
        }
        GetConfiguration().PrepareData();
        GetPlayer().GetProgress().SetMaxEngagedLevel(30);
        GetPlayer().GetProgress().SetMaxLevel(29);
        Engine::World::Get().Step(0.05);
        diary.Turn();
    }

    bool HasExpectedGoods() {
        EXPECT_EQ(GetGold(), diary.gold);
        EXPECT_EQ(GetPlayer().GetConsumables().GetUnspunGoldenSpins(), diary.tickets - diary.goldenSpins);
        EXPECT_EQ(GetWheel().GetClaimedNormalSpin(), diary.hasSpun);
        return !HasFailure();
    }
    void Pay() {
        auto ticket = GetConfiguration().GetBundleById("goldenSpin");
        GetPlayer().GetConsumables().UpdateVirtualGoods({}, &*ticket);
        ++diary.tickets;
        isNew = true;
        Note();
    }
    void Spin(int frames) {   // opens the wheel, and taps its buttons for this many frames
        GetWheel().SetStarsForSpinCollected(10);
        SpinWheel::TryToOpen(false);
        for (int i = 0; i < frames; ++i) {
            const std::string popup = PopupManager::GetInstance().GetCurrentPopupName();
            for (const char* button : {"/Panel/Spin", "/Panel/Stop", "/Panel/Keep"}) {
                if (i % 10 == 0 && !popup.empty() && !PopupManager::IsAnimating() && Play::IsShown(popup + button)) {
                    Play::Tap(popup + button);
                }
            }
            Engine::World::Get().Step(0.05);
            Note();
        }
    }

private:
    static LuckyWheelSetting& GetWheel() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }
    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }
    void Note() {
        const bool hasSpunFree =
            GetWheel().GetClaimedNormalSpin() && !std::exchange(diary.hasSpun, GetWheel().GetClaimedNormalSpin());
        const int goldenSpins = diary.tickets - GetPlayer().GetConsumables().GetUnspunGoldenSpins();
        EXPECT_EQ(GetGold() > diary.gold, hasSpunFree || goldenSpins > diary.goldenSpins);
        if (GetGold() == diary.gold && !isNew) return;
        diary.freeSpins += hasSpunFree;
        diary.goldenSpins = goldenSpins;
        diary.gold = GetGold();
        GetPlayer().SaveNow();
        diary.Write(path);
        isNew = false;
    }

    const std::filesystem::path path = GetDiary();
    Diary diary;
    bool isNew = true;   // true if Note() must write the diary even though the gold hasn't changed
};

}  // namespace

// Plays for two months, in which summer time begins. On some days the player opens the wheel twice, on others not at all.
TEST(KilledSpinner, EachPrizeIsGrantedOnceAndPaidSpinsAreKept) {
    std::mt19937 random(5);
    const Engine::UtcTime start = std::chrono::sys_days(std::chrono::year(2026) / 3 / 2);
    for (Engine::UtcTime now = start; now < start + 61 * 24h && !HasFailure();
         now += 8h + std::chrono::minutes(random() % (76 * 60))) {
        const bool pays = random() % 4 == 0;
        const int frames = static_cast<int>(random() % 700);
        EXPECT_TRUE(RunUntilKilled([&] {
            Spinner player(now);
            if (!player.HasExpectedGoods()) return;
            if (pays) player.Pay();
            player.Spin(frames);
            if (!HasFailure()) raise(SIGKILL);
        })) << (now - start) / 24h << " days";
    }
    Diary diary;
    diary.Read(GetDiary());
    EXPECT_GT(diary.freeSpins, 5);
    EXPECT_GT(diary.goldenSpins, 1);
}

}  // namespace Corvex
