#include "game/popups/framework/PopupManager.h"

#include "engine/graphics/Image.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/PopupTest.h"
#include "game/popups/framework/OneTimePopupBase.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::Popup {
namespace {

using Zuzivaz::DragDetector;
using Zuzivaz::MessageData;
using Zuzivaz::PopupMessage;
using Zuzivaz::PopupYesNo;
using Zuzivaz::YesNoData;

// A popup that can refuse to open, fail, or never finish loading.
class TestPopup : public PopupBase {
public:
    ErrorType answer = ErrorType::None;
    bool fails = false, loads = true;
    int uses = 0;   // number of calls of PrewarmAssets() minus number of calls of ReleaseAssets()

    ErrorType CheckOpenConditions(const PopupData&) override { return answer; }
    void PrewarmAssets(const PopupData&, std::function<void()> onComplete) override {
        ++uses;
        if (loads) onComplete();
    }
    void ReleaseAssets() override { --uses; }
    void UpdatePopup(const PopupData& data) override {
        if (fails) throw std::runtime_error("on purpose");
        if (data) onClose = data->onClose;
    }

    static TestPopup& Make() {
        auto& object = Engine::SceneObject::Create("TestPopup");
        object.SetActive(false);
        object.AddComponent<Engine::Canvas>();
        return object.AddComponent<TestPopup>();
    }
};
REGISTER_COMPONENT(TestPopup)

YesNoData MakeQuestion(std::string& story) {
    YesNoData data;
    data.onOption1 = [&] { story += "yes "; };
    data.onOption2 = [&] { story += "no "; };
    data.onClose = [&] { story += "closed "; };
    data.closeAfterChoosing = true;
    return data;
}

}  // namespace

TEST_F(PopupTest, PopupsOpenOneAfterAnotherAndCloseOnTap) {
    std::string story;
    PopupManager::firstPopupOpening.Add([&] { story += "first "; });
    PopupManager::lastPopupClosing.Add([&] { story += "last "; });
    PopupYesNo& question = manager.ShowPopup<PopupYesNo>(OpenFlags::None, MakeQuestion(story));
    PopupMessage& message = manager.ShowPopup<PopupMessage>(OpenFlags::None, MessageData());
    EXPECT_TRUE(manager.HasOpenPopup());

    Wait(0.5);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupYesNo");
    EXPECT_TRUE(DragDetector::GetPreventDragging());
    Wait(1);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupMessage, PopupYesNo");
    EXPECT_EQ(question.GetComponent<Engine::Canvas>()->sortingOrder, 30003);
    EXPECT_EQ(message.GetComponent<Engine::Canvas>()->sortingOrder, 30007);

    TapOn(message, "Panel/OkCloseButton");
    EXPECT_EQ(manager.GetCurrentPopup(), &question);
    Wait(0.3);
    EXPECT_FALSE(message.GetObject().IsActive());
    TapOn(question, "Panel/Yes");   // the question closes once the message has closed
    TapOn(question, "Panel/No");
    Wait(1.5);
    EXPECT_EQ(story, "first yes last closed ");
    EXPECT_FALSE(manager.HasOpenPopup());
    EXPECT_FALSE(DragDetector::GetPreventDragging());
    EXPECT_FALSE(manager.GetPopupCamera()->IsEnabled());
}

TEST_F(PopupTest, DoubleTapDoesNotHitTheNewPopup) {
    std::string story;
    PopupYesNo& question = manager.ShowPopup<PopupYesNo>(OpenFlags::None, MakeQuestion(story));
    Wait(0.25);
    TapOn(question, "Panel/Yes");
    EXPECT_EQ(story, "");
    Wait(0.2);
    TapOn(question, "Panel/Yes");
    EXPECT_EQ(story, "yes ");
    Wait(1);
    EXPECT_EQ(story, "yes closed ");
}

TEST_F(PopupTest, TapsWhileTheGameHangsDoNotHitTheNewPopup) {
    std::string story;
    PopupYesNo& question = manager.ShowPopup<PopupYesNo>(OpenFlags::None, MakeQuestion(story));
    Wait(0.1);
    const auto yes = Play::FindTouchPoint(*question.GetObject().Find("Panel/Yes")->GetComponent<Engine::Button>());
    ASSERT_TRUE(yes);
    Engine::Input::Tap(center);
    Engine::Input::Tap(*yes);
    Engine::World::Get().Step(/*seconds=*/1);
    Wait(1);
    EXPECT_EQ(story, "");
    TapOn(question, "Panel/Yes");
    Wait(1.5);
    EXPECT_EQ(story, "yes closed ");
}

TEST_F(PopupTest, RepeatedTapsOpenOnlyOnePopup) {
    PopupYesNo& question = manager.ShowPopup<PopupYesNo>(OpenFlags::None, YesNoData());
    const auto button = question.GetObject().Find("Panel/Yes")->GetComponent<Engine::Button>();
    button->clicked.Clear();
    button->clicked.Add([&] { manager.ShowPopup<PopupMessage>(OpenFlags::None, MessageData()); });
    Wait(0.35);   // the popup accepts taps, but is still opening, so the next popup has to wait
    while (manager.GetCurrentPopupName() != "PopupMessage") {
        TapOn(question, "Panel/Yes");
        Wait(0.05);
    }
    Wait(2);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupMessage, PopupYesNo");
}

TEST_F(PopupTest, SlowlyLoadingPopupShowsASpinnerAndCanBeCancelled) {
    for (const auto [keepsWaiting, isSlow] : {std::pair(true, false), {false, false}, {false, true}}) {
        std::optional<Play::SlowPhone> phone;
        if (isSlow) phone.emplace();
        bool isOver = false;
        Zuzivaz::PopupDataBase data;
        data.onClose = [&] { isOver = true; };
        TestPopup& slow = TestPopup::Make();
        slow.loads = false;
        manager.ShowPopup(slow, OpenFlags::None, data);
        Wait(1.5);
        EXPECT_TRUE(manager.GetShowSpinner());
        if (!keepsWaiting) Engine::Input::PressBack();
        Wait(keepsWaiting ? 5 : 0.1);
        EXPECT_FALSE(manager.GetShowSpinner());
        EXPECT_EQ(manager.IsClear(), !keepsWaiting);
        EXPECT_EQ(isOver, !keepsWaiting);
        EXPECT_EQ(slow.uses, keepsWaiting);
        manager.ClosePopup();
        Wait(1);
        EXPECT_EQ(slow.uses, 0);
    }
}

TEST_F(PopupTest, OpenConditionsCanRefuseAPopup) {
    struct Case {
        ErrorType answer;
        const char *story, *open;
    };
    for (const auto& [answer, expected, open] : {Case{ErrorType::None, "", "TestPopup"},
                                                 Case{ErrorType::Silent, "silent ", ""},
                                                 Case{ErrorType::InsufficientFunds, "", "PopupMessage"}}) {
        std::string story;
        Zuzivaz::PopupDataBase data;
        data.onSilentError = [&] { story += "silent "; };
        data.onClose = [&] { story += "closed "; };
        TestPopup& popup = TestPopup::Make();
        popup.answer = answer;
        manager.ShowPopup(popup, OpenFlags::None, data);
        Wait(1);
        EXPECT_EQ(story, expected);
        EXPECT_EQ(manager.GetCurrentPopupName(), open);
        manager.ClosePopup();
        Wait(1);
        EXPECT_EQ(story, answer == ErrorType::Silent ? "silent " : "closed ");
    }
}

TEST_F(PopupTest, FailingPopupsDoNotBlockOthers) {
    std::string story;
    Zuzivaz::PopupDataBase data;
    data.onClose = [&] { story += "closed "; };
    TestPopup& broken = TestPopup::Make();
    broken.fails = true;
    manager.ShowPopup(broken, OpenFlags::None, data);
    TestPopup& withoutPictures = TestPopup::Make();
    withoutPictures.loads = false;
    manager.ShowPopup(withoutPictures, OpenFlags::None, {});
    Wait(1);
    EXPECT_EQ(story, "closed ");
    EXPECT_EQ(broken.uses, 0);
    Wait(6);
    EXPECT_EQ(manager.GetCurrentPopup(), &withoutPictures);
    EXPECT_FALSE(PopupManager::IsAnimating());
}

TEST_F(PopupTest, PopupCanHideThePopupsBelow) {
    PopupBase& below = manager.ShowPopup<PopupMessage>(OpenFlags::None, MessageData());
    Wait(1);
    TestPopup& above = TestPopup::Make();
    above.hidesPopupsBelow = true;
    manager.ShowPopup(above, OpenFlags::None, {});
    Wait(0.5);
    const auto group = below.GetComponent<Engine::CanvasGroup>();
    EXPECT_EQ(group->alpha, 0);
    EXPECT_TRUE(below.GetObject().IsActive());
    Wait(1);
    manager.ClosePopup();
    Wait(0.5);
    EXPECT_EQ(group->alpha, 1);
    EXPECT_EQ(manager.GetCurrentPopup(), &below);
}

TEST_F(PopupTest, HiddenPopupDoesNotComeBackOnlyToClose) {
    const std::function<void(PopupBase&)> waysToClose[] = {
        [&](PopupBase&) { manager.ShowPopup<PopupYesNo>(OpenFlags::ClearStack, YesNoData()); },   // closes all others
        [&](PopupBase& hidden) { hidden.Close(), manager.ClosePopup(); },
        [&](PopupBase& hidden) { hidden.comesBack = false, manager.ClosePopup([&] { hidden.Close(); }); },
    };
    for (const auto& close : waysToClose) {
        PopupBase& hidden = manager.ShowPopup<PopupMessage>(OpenFlags::None, MessageData());
        Wait(1.5);
        TestPopup& above = TestPopup::Make();
        above.hidesPopupsBelow = true;
        manager.ShowPopup(above, OpenFlags::None, {});
        Wait(1.5);
        close(hidden);
        float brightest = 0;
        for (int frame = 0; frame < 150; ++frame) {
            Wait(1 / 60.);
            if (hidden.GetObject().IsActive()) brightest = std::max(brightest, hidden.GetComponent<Engine::CanvasGroup>()->alpha);
            // The dark background must fade out before its camera is switched off.
            EXPECT_TRUE(manager.GetPopupCamera()->IsEnabled() || manager.GetBackgroundImage()->GetAlpha() < 0.05f);
        }
        EXPECT_EQ(brightest, 0);
        EXPECT_FALSE(hidden.GetObject().IsActive());
        manager.ClearAllStack();
        Wait(1.5);
    }
}

namespace {

class OncePopup : public Zuzivaz::OneTimePopupBase {
public:
    void GenerateUniqueId(const PopupData& data) override { uniqueId = "once_" + data->data; }
};
REGISTER_COMPONENT(OncePopup)

}  // namespace

TEST_F(PopupTest, ClosingPopupWaitsForThePopupAboveIt) {
    std::string story;
    PopupYesNo& question = manager.ShowPopup<PopupYesNo>(OpenFlags::None, MakeQuestion(story));
    PopupMessage& message = manager.ShowPopup<PopupMessage>(OpenFlags::None, MessageData());
    Wait(2);
    question.ClosePopup();
    Wait(1);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupMessage, PopupYesNo");
    TapOn(message, "Panel/OkCloseButton");
    Wait(0.4);   // both disappear together
    EXPECT_FALSE(question.GetObject().IsActive());
    EXPECT_EQ(manager.GetStackedPopupNames(), "");
}

TEST_F(PopupTest, PopupThatDoesNotOpenClearsNoOthers) {
    manager.ShowPopup<PopupMessage>(OpenFlags::None, MessageData());
    Wait(1.5);
    manager.ShowPopup<PopupYesNo>(OpenFlags::ClearStack, YesNoData()).Close();
    Wait(1.5);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupMessage");
}

TEST_F(PopupTest, OneTimePopupsOpenOnlyOnce) {
    auto& object = Engine::SceneObject::Create("OncePopup");
    object.SetActive(false);
    object.AddComponent<Engine::Canvas>();
    OncePopup& popup = object.AddComponent<OncePopup>();
    EmptyMap::Show();
    const struct {
        const char* edition;
        bool isAsked, opens;
    } cases[] = {{"a", true, true},   {"a", true, false}, {"b", true, true},  {"a", false, false},
                 {"c", false, true}, {"d", false, true}, {"c", false, false}};
    for (const auto& [edition, isAsked, opens] : cases) {
        Zuzivaz::PopupDataBase data;
        data.data = edition;
        if (isAsked) {
            manager.ShowPopup(popup, OpenFlags::None, data);
        } else {
            CommandLibrary::Commands::RunOn(manager.ShowIfFree(popup, data), manager);
        }
        Wait(1);
        EXPECT_EQ(!manager.IsClear(), opens) << edition;
        if (opens) popup.ClosePopup();
        Wait(1);
    }
}

TEST_F(PopupTest, PopupCanReplaceAllOthers) {
    std::string story;
    for (const char* name : {"a ", "b "}) {
        Zuzivaz::PopupDataBase data;
        data.onClose = [&story, name] { story += name; };
        manager.ShowPopup(TestPopup::Make(), OpenFlags::None, data);
        Wait(1);
    }
    manager.ShowPopup<PopupMessage>(OpenFlags::ClearStack, MessageData());
    Wait(1);
    EXPECT_EQ(story, "b a ");
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupMessage");
}

TEST_F(PopupTest, NoPopupOpensOverAnUnclearablePopup) {
    bool isRefused = false;
    manager.ShowPopup<PopupMessage>(OpenFlags::IsUnclearable, MessageData());
    Zuzivaz::PopupDataBase data;
    data.onUnopenable = [&] { isRefused = true; };
    manager.ShowPopup(TestPopup::Make(), OpenFlags::None, data);
    EXPECT_TRUE(isRefused);
    Wait(2);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupMessage");
}

TEST_F(PopupTest, BackButtonClosesPopupsOnlyAfterTheyHaveOpened) {
    manager.ShowPopup<PopupMessage>(OpenFlags::None, MessageData());
    Wait(0.5);
    Engine::Input::PressBack();
    Wait(0.6);
    EXPECT_EQ(manager.GetCurrentPopupName(), "PopupMessage");
    Engine::Input::PressBack();
    Wait(1);
    EXPECT_TRUE(manager.IsClear());
}

TEST_F(PopupTest, BannersOpenAboveAllPopupsAndCloseThemselves) {
    manager.ShowPopup<PopupYesNo>(OpenFlags::None, Zuzivaz::YesNoData());
    Wait(1);
    manager.ShowStageBanner("Shuffling", true);
    manager.ShowPopup<PopupMessage>(OpenFlags::None, MessageData());
    Wait(1);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupStageBanner, PopupYesNo");
    Wait(2);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupMessage, PopupYesNo");
}

}  // namespace Corvex::Popup
