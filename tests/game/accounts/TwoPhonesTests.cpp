#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "engine/core/Random.h"
#include "engine/text/Text.h"
#include "game/Luck.h"
#include "game/Prices.h"
#include "game/accounts/MoveTest.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/maps/EmptyMap.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/StoreTroubles.h"
#include "services/backend/Backend.h"
#include "services/store/SimulatedStore.h"

namespace Corvex {
namespace {

// One player has two phones, and wins, buys, logs in, changes phones, or reinstalls the game, in random order. Answers get
// lost, and the game gets killed. The test keeps its own record of the progress that the player must have. After each step,
// it compares this record with what the game shows, what it has saved, and what the backend has.
class TwoPhones : public MoveTest, protected Luck {
protected:
    struct Game {
        int wins = 0;
        std::set<int> purchases;

        int GetLevel() const { return std::min(wins, 50); }
        int GetGold() const {
            int gold = 10 * wins;
            for (const int each : purchases) gold += GetGoldIn(packs[each % packs.size()]);
            return gold;
        }
        std::string Describe() const { return fmt::format("level {}, {} gold", GetLevel(), GetGold()); }
        void Add(const std::set<int>& more) { purchases.insert(more.begin(), more.end()); }
    };
    struct Phone {
        std::string name;
        Game game = {};
        std::set<std::string> logins = {};
        int account = 0;
    };
    static constexpr std::array packs = {"goldTier2", "goldTier5"};

    TwoPhones() {
        Engine::Random::Seed(seed);   // decides which answers get lost
        PaidGoods::maxPlaces = 1000;
    }
    ~TwoPhones() override {
        PaidGoods::maxPlaces = usualPlaces;
        BackendTroubles::Get() = {};
        StoreTroubles::Get() = {};
    }

    void Live() {
        for (Phone& each : phones) each.account = ++accounts;
        Take(phones[0]);
        const double end = Engine::Clock::GetUnscaledTime() + 60 * minutes;
        while (Engine::Clock::GetUnscaledTime() < end && !HasFailure()) {
            Act();
            BackendTroubles::Get() = {};
            Sync();
            Rest();
            Compare();
        }
    }

private:
    void Act() {
        const float share = OneOf(3) ? Draw(1, 10) / 10.0f : 0;
        BackendTroubles::Get() = {
            .delay = Draw(0, 30) / 10.0, .hasty = share, .refused = share / 2, .lost = share, .garbled = share / 3};
        if (share > 0) Note("answers get lost");
        switch (Draw(0, 9)) {
            case 0: case 1: case 2: return Win();
            case 3: case 4: return Buy();
            case 5: return LogIn("SignInWithGoogle");
            case 6: return LogIn("FB");
            case 7: return Take(*phone);
            case 8: return Take(phones[phone == &phones[0]]);
            default: return InstallAnew();
        }
    }

    void Win() {
        Note("win");
        const int wins = ++phone->game.wins;
        GetPlayer().GetSettings().GetSegmentation().CountWonLevel();
        GetPlayer().GetProgress().SetMaxLevel(phone->game.GetLevel());
        GetPlayer().GetConsumables().SetGold(phone->game.GetGold());
        GetPlayer().StartSaving();
        GetPlayer().GetCloudSync().SyncLevelScoreWithServer(0, std::min(wins, 50));
        if (OneOf(4)) Take(*phone);
    }

    void Buy() {
        constexpr int maxPurchases = 25;   // the game only remembers the contents of the last 30 purchases
        if (purchases == maxPurchases) return;
        const int number = purchases++;
        StoreTroubles::Get() = {.isPaymentOpen = OneOf(5), .isReportLost = OneOf(5)};
        Note(fmt::format("buy {}", packs[number % packs.size()]));
        DataFramework::Get<IAPHandler>()->BuyProductID(packs[number % packs.size()]);
        const bool isKilled = OneOf(3);
        Wait(isKilled ? Draw(0, 12) / 10.0 : 1.2);
        const bool isOpen = dynamic_cast<Services::SimulatedStore&>(*IStore::instance).GetOpenCount() > 0;
        (isOpen ? unreported : phone->game.purchases).insert(number);
        StoreTroubles::Get() = {};
        if (isOpen) return Take(phones[Draw(0, 1)]);   // the store reports the purchase to the phone that starts first
        if (isKilled) Take(*phone);
    }

    void LogIn(const std::string& provider) {
        if (!phone->logins.insert(provider).second) return;
        Note("log in: " + provider);
        SignIn("lena", provider);
        Follow(provider);
    }

    // If the login belongs to another account, all logins of the phone's account move to that account.
    void Follow(const std::string& login) {
        const int account = phone->account, known = owners.try_emplace(login, account).first->second;
        for (auto& [each, owner] : owners) {
            if (owner == account) owner = known;
        }
        phone->account = known;
    }

    void Take(Phone& next) {
        const bool isKilled = OneOf(2);
        Note((isKilled ? "killed; take " : "take ") + next.name);
        if (!isKilled) Engine::World::Get().SetPaused(true);
        phone = &next;
        BackendTroubles::Get() = {};   // Use() waits for the configuration, so the backend must answer
        Use(next.name);
        EmptyMap::Show();
        next.game.Add(unreported);
        unreported.clear();
        for (const std::string& login : next.logins) Follow(login);
    }

    void InstallAnew() {
        Note("install anew");
        const int account = ++accounts;
        *phone = {.name = fmt::format("installation {}", account), .account = account};
        Take(*phone);
    }

    // Waits until nothing happens any more, and answers questions about progress. If the game merges progress without a
    // question, nothing may be lost.
    void Rest() {
        const Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
        for (int calm = 0; calm < 60 && !HasFailure(); ++calm) {   // 6 seconds, because a refused login is reported after 4
            Wait(0.1);
            const bool isBusy = popups.IsExpectingPopup() || popups.IsAnimating() || popups.GetShowSpinner() ||
                                popups.HasUiBlockingCommands() || GetPlayer().GetCloudSync().IsSyncing();
            if (!isBusy && popups.IsClear()) continue;
            calm = 0;
            if (isBusy && popups.IsClear()) continue;
            if (GetPopup() == "PopupProgressSelection") {
                Answer();
            } else {
                ClearPopups();
            }
        }
        NoteTakeover();
        Game& agreed = copies[phone->account];
        phone->game.wins = std::max(phone->game.wins, agreed.wins);
        phone->game.Add(agreed.purchases);
        agreed = phone->game;
    }

    // If the player hasn't won any levels on a phone, the phone takes over the game of its account without a question. If a login
    // changes the account just after that, the phone still shows the game of the previous account.
    void NoteTakeover() {
        if (phone->game.wins > 0) return;
        const auto hasTaken = [this](Game copy) {
            copy.Add(phone->game.purchases);
            const bool isShown = copy.GetLevel() == GetLevel() && copy.GetGold() == GetGold();
            if (isShown) phone->game = copy;
            return isShown;
        };
        if (hasTaken(copies[phone->account])) return;   // checked first, because other accounts may have the same level and gold
        for (const auto& [account, copy] : copies) {
            if (hasTaken(copy)) return;
        }
    }

    void Answer() {
        NoteTakeover();
        Game& copy = copies[phone->account];
        const auto read = [](const char* side) {
            const Engine::SceneObject& popup = Popup::PopupManager::GetInstance().GetCurrentPopup()->GetObject();
            return popup.Find(side)->GetComponent<Engine::Text>()->GetText();
        };
        const auto tells = [](const std::string& text, const Game& game) {
            return text.starts_with(Translate("pu_progress_other_description", game.GetLevel() + 1, game.GetGold()));
        };
        const std::string local = read("Panel/Local/Text"), cloud = read("Panel/Cloud/Text");
        const auto isTold = [&](const auto& each) { return each.first != phone->account && tells(cloud, each.second); };
        if (!tells(cloud, copy) && std::ranges::any_of(copies, isTold)) {
            Note("not moved yet");   // the question is about the previous account; after the login, the game asks again
            Tap("PopupProgressSelection", "Panel/Local/Keep");
            return Wait(1.5);
        }
        EXPECT_TRUE(tells(local, phone->game)) << local << ", not " << phone->game.Describe();
        EXPECT_TRUE(tells(cloud, copy)) << cloud << ", not " << copy.Describe();
        const bool goesOnElsewhere = OneOf(4), keepsPhone = OneOf(2);
        if (goesOnElsewhere) WinOnTablet(copy);
        Note(fmt::format("keep {}", keepsPhone ? "this phone's" : "the account's"));
        Tap("PopupProgressSelection", keepsPhone ? "Panel/Local/Keep" : "Panel/Cloud/Keep");
        Wait(1.5);
        if (GetPopup() == "PopupYesNo") Tap("PopupYesNo", "Panel/Yes");
        Wait(1);
        Settle();
        if (goesOnElsewhere) {
            EXPECT_TRUE(StepUntil([] {
                const std::string popup = GetPopup();
                // A popup with purchased goods may open before the question.
                if (!popup.empty() && popup != "PopupProgressSelection") ClearPopups();
                return popup == "PopupProgressSelection";
            })) << "the game must ask again after the win on the tablet";
            return;
        }
        Game& kept = keepsPhone ? phone->game : copy;
        kept.Add((keepsPhone ? copy : phone->game).purchases);   // the player keeps the purchases of both games
        phone->game = copy = Game(kept);
    }

    // Simulates a win on a third device, which only exists at the backend.
    void WinOnTablet(Game& copy) {
        Note("win on the tablet");
        ++copy.wins;
        Services::BackendStore& store = Services::Backend::instance->GetStore();
        Services::Account& account = FindAccount(store.state);
        account.userData["maxLevel"] = copy.GetLevel();
        account.userData["gold"] = copy.GetGold();
        account.lastIdentity = "tablet";
        store.Save();
    }
    static Services::Account& FindAccount(Services::BackendState& state) {
        return state.accounts[state.devices[DataFramework::Get<PlayerIdHelper>()->GetPlayerId()]];
    }

    void Compare() {
        const std::string expected = phone->game.Describe();
        const auto describe = [](int level, int gold) { return fmt::format("level {}, {} gold", level, gold); };
        EXPECT_EQ(describe(GetLevel(), GetGold()), expected) << "shown on " << phone->name;

        UserProgress progress;
        UserConsumables consumables(progress);
        EXPECT_TRUE(EncryptedJsonFileStorage::Load({&progress, &consumables}) || phone->game.wins == 0);
        EXPECT_EQ(describe(progress.GetMaxLevel(), consumables.GetGold()), expected) << "saved on " << phone->name;

        Services::BackendStore store;   // reads the file
        const Engine::Json copy = FindAccount(store.state).userData;
        EXPECT_EQ(describe(copy.value("maxLevel", 0), copy.value("gold", 0)), expected) << "at the backend";
        Note("  " + expected);
        if (HasFailure()) ADD_FAILURE() << "SEED=" << seed << " MINUTES=" << minutes;
    }

    void Note(const std::string& what) const {
        if (printsSteps) fmt::print("{:9.2f} {}\n", Engine::Clock::GetUnscaledTime(), what);
    }

    const std::size_t usualPlaces = PaidGoods::maxPlaces;
    std::array<Phone, 2> phones = {Phone{"phone"}, Phone{"second"}};
    Phone* phone = nullptr;               // the phone in use
    std::map<int, Game> copies;           // the last synced game of each account
    std::map<std::string, int> owners;    // the account of each login
    std::set<int> unreported;             // paid purchases that the store hasn't reported yet
    int accounts = 0, purchases = 0;
};

TEST_F(TwoPhones, ProgressAndPurchasesAreNeverLost) { Live(); }

}  // namespace
}  // namespace Corvex
