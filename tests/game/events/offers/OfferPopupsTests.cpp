#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/Prices.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/BattlePassManager.h"
#include "game/events/EventManager.h"
#include "game/events/TriggerManager.h"
#include "game/events/offers/PopUpImmediateOffer.h"
#include "game/events/offers/PopupLadderOffer.h"
#include "game/events/offers/PopupStandardOffer.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/StoreTroubles.h"
#include "services/Services.h"

namespace Corvex::Zuzivaz {
namespace {

using Popup::PopupManager;
using Death = StoreTroubles::Death;

// Runs the whole game with a simulated store, and opens offers.
class OfferPopupsTest : public testing::Test {
protected:
    OfferPopupsTest() {
        Engine::Clock::Stop();
        Engine::Log::SetPrinting(false);
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    }
    ~OfferPopupsTest() override {
        StoreTroubles::Get() = {};
        Engine::World::Reset();
        IStore::instance.reset();
    }

    static void Start() {
        Engine::World::Reset();
        Services::Install();
        StoreTroubles::Get() = {.answerAfter = 0};
        DataFramework::GetInstance()->Init();
        Play::Until([] { return IAPHandler::IsInitialized() && GetPlayer().IsInitialized(); });
        Play::For(0.2);
    }
    static std::shared_ptr<CorvexOffer> Find(std::string_view id) {
        const auto offer = std::make_shared<CorvexOffer>(*std::ranges::find(GetConfiguration().offers, id, &CorvexOffer::id));
        offer->start = {};   // the offer is available today
        offer->end = {};
        return offer;
    }
    static OfferSetting& GetSetting(const CorvexOffer& offer) { return GetPlayer().GetSettings().GetOffers()[offer]; }

    template <class T>
    static Engine::Handle<T> Open(const std::shared_ptr<CorvexOffer>& offer, std::function<void()> onClose = {}) {
        OfferData data;
        data.offer = offer;
        data.offerSetting = &GetSetting(*offer);
        data.onClose = std::move(onClose);
        if (!data.offerSetting->IsAvailable()) {
            data.offerSetting->Assign(*offer);
            data.offerSetting->MakeAvailable();
        }
        const Engine::Handle<T> popup(&PopupManager::GetInstance().ShowPopup<T>(Popup::OpenFlags::None, data));
        Play::For(1);
        return popup;
    }
    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }
    static int GetGoldOfLadder() {   // includes the reward at its end
        int gold = GetGoldIn("ladderCompletion");
        for (int step = 1; step <= 5; ++step) gold += GetGoldIn(fmt::format("ladder{}", step));
        return gold;
    }

    // Returns the offer of a city pass ticket that appears after a lost level.
    static ImmediateOfferData OfferTicket(const std::shared_ptr<CorvexOffer>& offer) {
        const auto events = DataFramework::Get<EventManager>();
        events->ActivateEvent(GetPlayer().GetProgress().GetEvent<BattlePassSetting>(),
                              *events->GetEvent<BattlePass>([](auto&) { return true; }), Placements::DebugMenu, "", true);
        ImmediateOfferData data;
        data.offer = offer;
        data.offerSetting = &GetSetting(*offer);
        data.offerSetting->Assign(*offer);
        data.offerSetting->MakeAvailable();
        return data;
    }
    static void Activate(const ImmediateOfferData& data) {
        const auto group = PopUpImmediateOffer::Prepare(data)->GetOfferGroups().front();
        group->GetObject().Find("Open/Activate")->GetComponent<Engine::Button>()->clicked();
        Play::For(1);
    }

    // Taps on gifts until isReached() returns true.
    static void TakeGiftsUntil(const std::function<bool()>& isReached, Play::Line line = Play::Line::current()) {
        for (int i = 0; i < 60 && !isReached(); ++i) {
            if (PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect") Engine::Input::Tap({375, 667});
            Play::For(0.5);
        }
        if (!isReached()) ADD_FAILURE_AT(line.file_name(), line.line()) << "timed out taking gifts; " << Play::DescribeScreen();
    }

    // Buys the next steps of a ladder offer.
    template <class Ladder>
    static void Climb(const Engine::Handle<Ladder>& ladder, int steps) {
        for (int bought = 0; bought < steps; ++bought) {
            const auto open = std::ranges::find_if(ladder->GetOfferGroups(), [](const auto& group) {
                return group->GetStocked().isUnlocked.GetValue() && group->GetStocked().stock.GetValue() > 0;
            });
            ASSERT_NE(open, ladder->GetOfferGroups().end());
            Play::For(3);   // waits until the list has stopped moving
            Play::Tap((*open)->GetBuyButton()->GetTransform());
            Play::For(0.2);
            TakeGiftsUntil([&] { return !ladder->IsBuying() || Play::IsShown("PopupLadderOfferComplete"); });
        }
    }
};

TEST_F(OfferPopupsTest, AllStepsOfALadderCanBeBought) {
    Start();
    const auto offer = Find("ladder");
    bool hasClosed = false;
    const auto ladder = Open<PopupLadderOffer>(offer, [&] { hasClosed = true; });
    EXPECT_EQ(ladder->GetOfferGroups().size(), 5u);
    Climb(ladder, 5);
    EXPECT_TRUE(GetSetting(*offer).IsSoldOut());
    EXPECT_EQ(GetGold(), GetGoldOfLadder()) << "the reward is granted before the player collects it";
    EXPECT_FALSE(hasClosed) << "onClose is called after the celebration";
    Play::For(1);
    Play::Tap("PopupLadderOfferComplete/Panel/Reward/Collect");
    TakeGiftsUntil([&] { return hasClosed; });
    EXPECT_EQ(GetGold(), GetGoldOfLadder());
}

TEST_F(OfferPopupsTest, AllPagesOfALadderCanBeBought) {
    Start();
    const auto offer = Find("pageLadder");
    Climb(Open<PopupPageLadderOffer>(offer), 3);
    EXPECT_TRUE(GetSetting(*offer).IsSoldOut());
    int gold = 0;
    for (const std::string& id : offer->bundleIds) gold += (*GetConfiguration().GetBundleById(id))[GoodType::Gold];
    EXPECT_EQ(GetGold(), gold);
}

TEST_F(OfferPopupsTest, LadderCanBeScrolledByHand) {
    Start();
    const auto ladder = Open<PopupLadderOffer>(Find("ladder"));
    Play::For(4);   // waits until the opening animation has ended
    const auto getPlace = [&] { return ladder->GetOfferGroups().front()->GetTransform().GetPosition().y; };
    const float before = getPlace();
    Engine::Input::Press({375, 600});
    for (int y = 600; y <= 900; y += 30) {
        Engine::Input::Move({375, y});
        Play::For(0.02);
    }
    Engine::Input::Release({375, 900});
    Play::For(0.1);
    EXPECT_GT(getPlace(), before);
}

// The game is killed right after a payment, and later just before it confirms another payment to the store.
TEST_F(OfferPopupsTest, PaidStepsOfALadderSurviveAKill) {
    const auto run = [](const std::function<void()>& play) {
        const pid_t child = fork();
        if (child == 0) {
            play();
            _exit(testing::Test::HasFailure());
        }
        int status = 0;
        waitpid(child, &status, 0);
        return WIFEXITED(status) && WEXITSTATUS(status) == 0;
    };
    const auto buyNext = [](Death death) {
        Start();
        const auto ladder = Open<PopupLadderOffer>(Find("ladder"));
        const auto open = std::ranges::find_if(ladder->GetOfferGroups(), [](const auto& group) {
            return group->GetStocked().isUnlocked.GetValue() && group->GetStocked().stock.GetValue() > 0;
        });
        StoreTroubles::Get().death = death;
        Play::For(3);
        Play::Tap((*open)->GetBuyButton()->GetTransform());
        Play::For(0.3);
    };
    run([&] { buyNext(Death::AfterPayment); });
    EXPECT_TRUE(run([&] { buyNext(Death::None); }));                  // buys the free step after the paid one
    run([&] { buyNext(Death::BeforeConfirmation); });
    EXPECT_TRUE(run([&] { buyNext(Death::None); }));
    EXPECT_TRUE(run([&] { buyNext(Death::None); }));                  // buys the last step, and doesn't collect its reward
    EXPECT_TRUE(run([&] {
        Start();
        EXPECT_TRUE(GetSetting(*Find("ladder")).IsSoldOut());
        EXPECT_EQ(GetGold(), GetGoldOfLadder());
    }));
}

TEST_F(OfferPopupsTest, OneTimeOfferAsksBeforeItCloses) {
    Start();
    const auto offer = Find("starterPack");
    const auto popup = Open<PopupStandardOffer>(offer);
    const std::function<void()> ways[] = {[] { Play::Tap("PopupOfferWarning/Panel/Back"); }, &Engine::Input::PressBack};
    for (const auto& stay : ways) {
        Play::Tap("PopupStandardOffer/Panel/CloseButton");
        Play::For(1);
        stay();
        Play::For(1);
        EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopup(), popup);
    }
    EXPECT_TRUE(GetSetting(*offer).IsActive(*offer));

    Play::Tap("PopupStandardOffer/Panel/CloseButton");
    Play::For(1);
    Play::Tap("PopupOfferWarning/Panel/Leave");
    Play::Until([] { return !Play::IsShown("PopupOfferWarning"); });
    const Engine::Transform& darkness = PopupManager::GetInstance().GetBackgroundImage()->GetTransform();
    EXPECT_GT(darkness.GetSiblingIndex(), popup->GetTransform().GetSiblingIndex()) << "the closing offer gets bright again";
    Play::For(2);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    EXPECT_FALSE(GetSetting(*offer).IsRunning());
}

TEST_F(OfferPopupsTest, ExpiredOfferClosesWithoutAQuestion) {
    Engine::Clock::Stop();
    Start();
    const auto offer = Find("starterPack");
    offer->end.durationInMs = 60'000;
    Open<PopupStandardOffer>(offer);
    EXPECT_FALSE(Play::IsShown("PopupStandardOffer/Panel/Time")) << "the player can't come back while there is time left";
    Engine::Clock::Advance(61);
    Play::For(2);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
}

// The timer shows the end of the offer or of the pass, whichever comes first.
TEST_F(OfferPopupsTest, TicketOfferEndsWithTheOfferOrThePass) {
    Start();
    const auto offer = Find("cityPassRescue");
    const ImmediateOfferData data = OfferTicket(offer);
    const auto now = Engine::Clock::GetUtc(), passEnd = now + BattlePassManager::GetInstance()->GetRemainTimeSpan();
    ASSERT_GT(passEnd, now + std::chrono::hours(2));
    for (const int hours : {1000, 2}) {
        offer->end.durationInMs = hours * 3'600'000LL;
        Activate(data);
        const std::string left = Extension::DateTimeExtension::FormatTimeLeft(
            std::min<Engine::UtcTime>(now + std::chrono::hours(hours), passEnd));
        EXPECT_EQ(Play::Find("PopupBattlePassTicketPurchase/Panel/Timer/Text")->GetComponent<Engine::Text>()->GetText(),
                  Translate("citypassOOM_timer", left));
        if (hours == 1000) PopupManager::GetInstance().ClosePopup();
        else Engine::Clock::Advance(hours * 3600);
        Play::For(1);
        EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    }
}

TEST_F(OfferPopupsTest, TicketOfferShowsItsItemsWithoutBoxes) {
    Start();
    const auto group = PopUpImmediateOffer::Prepare(OfferTicket(Find("cityPassRescue")))->GetOfferGroups().front();
    const auto& items = group->GetGeneratedBundleItems();
    ASSERT_EQ(items.size(), 2u);
    for (const auto& item : items) EXPECT_FALSE(item->GetObject().Find("Back")->IsActive());
    EXPECT_FALSE(items[0]->GetObject().Find("Plus")->IsActive());
    EXPECT_TRUE(items[1]->GetObject().Find("Plus")->IsActive());
}

TEST_F(OfferPopupsTest, TicketOfferAlsoGivesTheOtherGoodsOfItsBundle) {
    Start();
    for (Bundle& bundle : GetConfiguration().bundles) {
        if (bundle.id == "cityPassRescue") bundle.Set(GoodType::PowerUpShuffle, 2);
    }
    ImmediateOfferData data = OfferTicket(Find("cityPassRescue"));
    bool isBought = false;
    data.onPurchaseEnded = [&](bool answer) { isBought = answer; };
    Activate(data);
    Play::Tap("PopupBattlePassTicketPurchase/Panel/Purchase");
    Play::For(1);
    EXPECT_TRUE(BattlePassManager::GetInstance()->IsGolden());
    EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle), 2);
    TakeGiftsUntil([&] { return isBought; });   // the lost level then continues
}

TEST_F(OfferPopupsTest, FiveBundlesFitOnTheScreen) {
    Start();
    const auto offer = Find("weekend");
    offer->offeredProducts.assign(5, {.count = 1});
    offer->bundleIds.push_back("starterPack");
    const auto popup = Open<PopupStandardOffer>(offer);
    EXPECT_EQ(popup->GetOfferGroups().size(), 5u);
    const Engine::Transform& screen = popup->GetTransform();
    const float top = screen.GetPosition().y + Engine::Canvas::referenceSize.y / 200;   // in world units
    EXPECT_LT(Play::Find("PopupStandardOffer/Panel/CloseButton")->GetTransform().GetPosition().y, top);
}

TEST_F(OfferPopupsTest, ManyKeysFitInAStepOfALadder) {
    Start();
    const auto offer = Find("ladder");
    offer->bundleConfigs.front().locks = 8;
    const auto ladder = Open<PopupLadderOffer>(offer);
    const Engine::Transform& keys = ladder->GetOfferGroups().front()->GetObject().Find("Next/Locks/Keys")->GetTransform();
    const float left = keys.GetChild(0).GetLocalPosition().x - keys.GetChild(0).GetSize().x / 2;
    EXPECT_GT(left * keys.GetLocalScale().x, -keys.GetSize().x / 2 - 1);
}

TEST_F(OfferPopupsTest, OfferPopupsDontOpenWithoutAnOffer) {
    Start();
    for (const char* name : {"PopupStandardOffer", "PopUpImmediateOffer", "PopupLadderOffer", "PopupLadderOfferComplete"}) {
        PopupManager::GetInstance().ShowPopup(PopupManager::GetInstance().TakePopup(name), Popup::OpenFlags::None, {});
        Play::For(1);
        EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup()) << name;
    }
}

CommandLibrary::CommandEnumerator CountShown(int* shown) {
    *shown += co_yield DataFramework::Get<TriggerManager>()->OpenPopup("PopupMessage", MessageData());
}

// After closing an offer, the player may open a level before the next offer appears.
TEST_F(OfferPopupsTest, RemainingOffersDontOpenIfThePlayerContinues) {
    Start();
    for (const bool goesOn : {false, true}) {
        int shown = 0;
        bool hasFollowed = false;
        DataFramework::Get<TriggerManager>()->ShowPopups({CountShown(&shown), CountShown(&shown)}, [&] { hasFollowed = true; });
        Play::For(1);
        if (goesOn) PopupManager::GetInstance().ShowPopup<PopupOfferWarning>(Popup::OpenFlags::ClearStack, OfferWarningData());
        else PopupManager::GetInstance().ClosePopup();
        Play::For(2);
        EXPECT_EQ(hasFollowed, goesOn);
        PopupManager::GetInstance().ClosePopup();
        Play::For(2);
        EXPECT_TRUE(hasFollowed);
        EXPECT_EQ(shown, goesOn ? 1 : 2);
    }
}

// Goods of an offer that costs 100 gold, and the expected text of its label.
struct Saving {
    const char* label;
    int gold;
    const char* text;   // empty if the saving is too small to mention
};
const Saving savings[] = {
    {"BonusPercentage", 180, "+80%"}, {"PercentOff", 180, "+80%"}, {"BonusPercentage", 105, ""}, {"BonusValue", 350, "3x"},
    {"BonusValue", 140, ""},          {"CrossedOut", 180, "180"},  {"None", 180, ""},
};

TEST_F(OfferPopupsTest, LabelShowsHowMuchAnOfferSaves) {
    Start();
    GameConfigurationWrapper& configuration = GetConfiguration();
    configuration.products.push_back({"deal", {.gold = 100}});
    Bundle& deal = configuration.bundles.emplace_back();
    deal.id = deal.productId = "deal";
    const auto offer = Find("weekend");
    offer->bundleIds = {"deal"};
    offer->offeredProducts = {{.count = 1}};
    for (const auto& [label, gold, text] : savings) {
        configuration.bundles.back().goods = {{GoodType::Gold, gold}};
        configuration.PrepareData();
        offer->appearance->benefitLabel = label;
        const auto popup = Open<PopupStandardOffer>(offer);
        std::string shown;
        for (const auto& each : popup->GetOfferGroups().front()->GetObject().Find("Labels")->GetChildren()) {
            if (each->IsActive()) shown += each->GetComponentInChildren<Engine::Text>()->GetText();
        }
        EXPECT_EQ(shown.substr(0, shown.find(' ')), text) << label << ' ' << gold;
        popup->ClosePopup();
        Play::For(1);
    }
}

TEST_F(OfferPopupsTest, OfferWithAnUnknownBundleClosesAndIsLogged) {
    Start();
    const auto offer = Find("weekend");
    GetSetting(*offer).Assign(*offer);
    GetSetting(*offer).MakeAvailable();
    GetSetting(*offer).Activate(*offer, Placements::DebugMenu, "");
    GetSetting(*offer).GetBundles()["nothing"].stock.SetValue(1);
    int problems = 0;
    const int listener = Engine::Log::AddListener([&](const std::string&, const std::string&, Engine::LogType type) {
        problems += type != Engine::LogType::Log;
    });
    bool hasClosed = false;
    Open<PopupStandardOffer>(offer, [&] { hasClosed = true; });
    Engine::Log::RemoveListener(listener);
    EXPECT_TRUE(hasClosed);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    EXPECT_EQ(problems, 1);
}

}  // namespace
}  // namespace Corvex::Zuzivaz
