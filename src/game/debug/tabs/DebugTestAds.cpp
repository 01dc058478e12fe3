#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "game/ads/AdLoader.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/debug/DebugMenuTab.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

using Ads::AdMob::AdLoader;

// Shows ads of a selected test group, and logs what happens. A test group is an ad provider with a type of ads. It is a part of the
// main tab.
class DebugTestAds : public DebugMenuTab {
public:
    // Lists the test groups of the configuration, and selects the first one.
    void Refresh() override {
        const auto groups = GetGroups();
        std::vector<std::string> names;
        for (const TestAdGroup& group : groups) names.push_back(fmt::format("{} ({})", Engine::ToName(group.type), group.provider));
        if (groups.empty()) names.emplace_back("No Groups available");
        adTestGroupsDropdown->SetOptions(names);
        adTestGroupsDropdown->SetInteractable(!groups.empty());
        adTestGroupPlayButton->SetInteractable(!groups.empty());
        OnAdTestGroupChanged(0);
    }
    void Close() override { Choose({}); }

    // Called when a tester chooses an entry of the menu that lists the test groups.
    void OnAdTestGroupChanged(int index) {
        StopListening();   // no more messages about ads of the previous group
        ClearMessages();
        const auto groups = GetGroups();
        const bool isGroup = index < std::ssize(groups);   // if there are no groups, the only entry says so
        Choose(isGroup ? std::optional(groups[index]) : std::nullopt);
    }
    // Shows an ad from the selected test group, and lists what the ad network reports about it.
    void OnPlayCurrentTestAdGroup() {
        if (!AdLoader::currentTestAdGroup) return Engine::Log::Warning("No TestAdGroup available!");
        StopListening();   // no more messages about the previous ad
        ClearMessages();
        CallWithSelectedAds([this](auto& ads) { Play(ads); });
    }
    // Lists the latest calls to the ad network: on the screen, where the list replaces all messages, and in the log.
    void ShowLatestAdCalls() {
        const std::string calls =
            Ads::IAdNetwork::instance ? Ads::IAdNetwork::instance->DescribeLatestCalls() : "There is no ad network.";
        Engine::Log::Info("{}", calls);
        StopListening();   // until the next ad starts, so that no new messages appear below the list
        ClearMessages();
        AddMessage(calls);
    }

    // This part of the debug menu is built from a template, a file that describes its texts and buttons. Lists what the template
    // can use: the members that it sets, and the methods that its buttons call.
    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        LIST_FIELDS(fields, adTestGroupsDropdown, adTestGroupPlayButton, messageLog);
        fields.AddMethod("OnPlayCurrentTestAdGroup", &DebugTestAds::OnPlayCurrentTestAdGroup);
        fields.AddMethod("ShowLatestAdCalls", &DebugTestAds::ShowLatestAdCalls);
    }

protected:
    void OnCreate() override { adTestGroupsDropdown->changed.Add(this, &DebugTestAds::OnAdTestGroupChanged); }

private:
    static std::vector<TestAdGroup> GetGroups() {
        return DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration().GetTestAdGroups(AdNetworkType::AdMob);
    }
    static bool MustLoadNextAd(Ads::InterstitialResult result) { return result != Ads::InterstitialResult::FailedToShow; }
    static bool MustLoadNextAd(Ads::RewardedResult result) { return result != Ads::RewardedResult::Rewarded; }

    // Shows an ad to a tester, and lists on the screen what the ad network reports about it. `ads` are either the ads between two
    // screens, or the videos with a reward.
    template <class AdsOfOneType>
    void Play(AdsOfOneType& ads) {
        ads.messageLogged.Add(this, &DebugTestAds::AddMessage);   // the caller has removed the listener for the previous ad
        ads.ShowAd(/*placement=*/"Test", [&ads](typename AdsOfOneType::Result result) {
            if (MustLoadNextAd(result)) ads.LoadAd();
        });
    }

    // Passes the ads of the selected test group to `call`: either the interstitial ads, or the videos with a reward.
    template <class Call>
    static void CallWithSelectedAds(const Call& call) {
        const auto provider = DataFramework::Get<Ads::IAdProvider>();
        const AdType type = AdLoader::currentTestAdGroup ? AdLoader::currentTestAdGroup->type : AdType::None;
        if (type == AdType::Interstitial) call(provider->GetInterstitial());
        if (type == AdType::RewardedVideo) call(provider->GetRewarded());
    }
    // A test group is a source of ads that testers can try out. It has ads of one type, for example videos with a reward. After
    // this call, the game loads all ads of this type from the group. Without a group, it loads the same ads as for players.
    static void Choose(const std::optional<TestAdGroup>& group) {
        if (!group && !AdLoader::currentTestAdGroup) return;   // nothing changes
        // Discard the ads that are already loaded, because they come from another source. The two groups can have different types.
        const auto discard = [](auto& ads) { ads.DestroyLoadedAds(); };
        CallWithSelectedAds(discard);   // ads of the previous group's type
        AdLoader::currentTestAdGroup = group;
        CallWithSelectedAds(discard);   // ads of the new group's type
        const auto provider = DataFramework::Get<Ads::IAdProvider>();
        provider->GetInterstitial().LoadAd();
        provider->GetRewarded().LoadAd();
    }

    void AddMessage(const std::string& message) {
        if (!messages.empty()) messages += '\n';
        messages += message;
        messageLog->SetPlainText(messages);
    }
    void StopListening() {
        const auto provider = DataFramework::Get<Ads::IAdProvider>();
        provider->GetInterstitial().messageLogged.Remove(this, &DebugTestAds::AddMessage);
        provider->GetRewarded().messageLogged.Remove(this, &DebugTestAds::AddMessage);
    }
    void ClearMessages() {
        messages.clear();
        messageLog->SetText("");
    }

    Engine::Handle<Engine::Dropdown> adTestGroupsDropdown;
    Engine::Handle<Engine::Button> adTestGroupPlayButton;
    Engine::Handle<Engine::Text> messageLog;
    std::string messages;
};
REGISTER_COMPONENT(DebugTestAds)

}  // namespace Corvex
