#include "engine/scene/Templates.h"
#include "engine/text/Text.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/events/PopupSurvey.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/PopupTest.h"
#include "game/popups/messages/PopupHelp.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupNoInternet.h"
#include "game/popups/messages/PopupVersionUpdate.h"
#include "game/popups/messages/PopupYesNo.h"

namespace Corvex::Popup {
namespace {

std::string Read(const PopupBase& popup, std::string_view path) {
    return popup.GetObject().Find(path)->GetComponent<Engine::Text>()->GetText();
}

bool IsShown(const PopupBase& popup, std::string_view path) { return popup.GetObject().Find(path)->IsActive(); }

}  // namespace

TEST_F(PopupTest, MessageTextDependsOnItsType) {
    Zuzivaz::MessageData offline, product, ownWords;
    offline.errorType = ErrorType::NoInternetConnection;
    product.errorType = ErrorType::UnknownProductMeta;
    ownWords.uniqueMessage = "New tiles!";
    ownWords.messageType = Zuzivaz::PopupMessageType::Notice;
    ownWords.notificationIconType = Zuzivaz::NotificationIconType::TileSets;

    struct Case {
        Zuzivaz::MessageData data;
        std::string header, message;
        bool hasOk, hasIcon;
    };
    for (const auto& [data, header, message, hasOk, hasIcon] :
         {Case{offline, "pu_error_header", "pu_error_connection", true, false},
          Case{product, "pu_error_header", "pu_error_unknownProductMeta", false, false},
          Case{ownWords, "pu_notice_header", "New tiles!", true, true}}) {
        const PopupBase& popup = manager.ShowPopup<Zuzivaz::PopupMessage>(OpenFlags::None, data);
        Wait(1);
        EXPECT_EQ(Read(popup, "Panel/Title/Label"), Translate(header));
        EXPECT_EQ(Read(popup, "Panel/Text"), Translate(message));
        EXPECT_EQ(IsShown(popup, "Panel/OkCloseButton"), hasOk);
        EXPECT_EQ(IsShown(popup, "Panel/Icon"), hasIcon);
        manager.ClosePopup();
        Wait(1);
    }
}

TEST_F(PopupTest, RequiredUpdatePopupCannotBeClosed) {
    using enum GameConfigLoader::VersionStatus;
    for (const auto status : {Deprecated, RunningButNewVersionAvailable}) {
        const PopupBase& popup =
            manager.ShowPopup<Zuzivaz::PopupVersionUpdate>(OpenFlags::None, Zuzivaz::VersionUpdateData(status));
        Wait(1);
        EXPECT_EQ(IsShown(popup, "Panel/CloseButton"), status == RunningButNewVersionAvailable);
        manager.ClosePopup();
        Wait(1);
    }
}

TEST_F(PopupTest, NoInternetPopupClosesWhenTheNetworkIsBack) {
    manager.ShowPopup<Zuzivaz::PopupNoInternet>();
    Wait(1);
    const auto& changed = DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged;
    changed({Engine::NetworkReachability::NotReachable});
    EXPECT_FALSE(manager.IsClear());
    changed({Engine::NetworkReachability::ReachableViaLocalAreaNetwork});
    EXPECT_TRUE(manager.IsClear());
}

TEST_F(PopupTest, HelpSectionsCollapseOnTap) {
    manager.ShowHelpPopup(HelpPuType::InGame);
    Wait(1);
    EXPECT_FALSE(manager.GetShowSpinner());
    const auto help = manager.GetPopup<Zuzivaz::PopupHelp>();
    const Engine::Transform& list = help->GetObject().Find("Panel/View/List")->GetTransform();
    const float height = list.GetSize().y;
    TapOn(*help, "Panel/View/List/HelpRegion/Head");
    Wait(0.1);
    EXPECT_LT(list.GetSize().y, height - 300);
}

TEST_F(PopupTest, OpenedHelpSectionMovesUpButNotBeyondTheEndOfTheList) {
    manager.ShowHelpPopup(HelpPuType::InGame);
    Wait(1);
    const Engine::Transform& list = manager.GetPopup<Zuzivaz::PopupHelp>()->GetObject().Find("Panel/View/List")->GetTransform();
    const Engine::Transform& view = *list.GetParent();
    const auto getTop = [&](const Engine::Transform& part) {
        return view.InverseTransformPoint(part.TransformPoint({0, part.GetRect().GetMax().y, 0})).y;
    };
    for (const int section : {2, 1}) {
        const Engine::Transform& opened = list.GetChild(section);
        opened.Find("Head")->GetComponent<Engine::Toggle>()->SetOn(true);
        Wait(0.05);   // not long enough for the list to spring back from beyond its end
        const float below = getTop(view) - getTop(opened);
        const float end = getTop(list) - list.GetSize().y, lowerEdge = view.GetRect().min.y;
        EXPECT_LE(end, lowerEdge + 0.01f) << section;
        EXPECT_GE(below, -0.01f) << section;
        EXPECT_TRUE(below < 0.01f || end > lowerEdge - 0.01f) << section << " is " << below << " units below the top";
    }
}

TEST(PopupSurvey, SurveyLinkContainsThePlayersIds) {
    Survey survey;
    survey.numericId = 7;
    survey.link = "https://example.org/{surveyId}?device={orbix}&player={cognitoId}&again={surveyId}";
    EXPECT_EQ(Zuzivaz::PopupSurvey::FillLink(survey, "a b", "eu:1&x={surveyId}"),
              "https://example.org/7?device=a%20b&player=eu%3A1%26x%3D%7BsurveyId%7D&again=7");
}

}  // namespace Corvex::Popup
