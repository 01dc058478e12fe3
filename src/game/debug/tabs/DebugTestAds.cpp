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

    void OnAdTestGroupChanged(int index) {
        ClearMessages();
        const auto groups = GetGroups();
        Choose(index < std::ssize(groups) ? std::optional(groups[index]) : std::nullopt);
    }
    // Shows an ad of the selected test group. When it is over, loads the next one.
    void OnPlayCurrentTestAdGroup() {
        if (!AdLoader::currentTestAdGroup) return Engine::Log::Warning("No TestAdGroup available!");
        ClearMessages();
        WithAds([this](auto& ads) {
            using Result = typename std::remove_reference_t<decltype(ads)>::Result;
            ads.messageLogged.Add(this, &DebugTestAds::AddMessage);   // ClearMessages() has removed it
            ads.ShowAd("Test", [&ads](Result result) {
                if (IsGone(result)) ads.LoadAd();
            });
        });
    }
    // Lists the latest calls to the ad network: on the screen, where the list replaces all messages, and in the log.
    void ShowLatestAdCalls() {
        const std::string calls =
            Ads::IAdNetwork::instance ? Ads::IAdNetwork::instance->DescribeLatestCalls() : "There is no ad network.";
        Engine::Log::Info("{}", calls);
        ClearMessages();
        AddMessage(calls);
    }

    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        AUTHORED(fields, adTestGroupsDropdown, adTestGroupPlayButton, messageLog);
        fields.AddMethod("OnPlayCurrentTestAdGroup", &DebugTestAds::OnPlayCurrentTestAdGroup);
        fields.AddMethod("ShowLatestAdCalls", &DebugTestAds::ShowLatestAdCalls);
    }

protected:
    void OnCreate() override { adTestGroupsDropdown->changed.Add(this, &DebugTestAds::OnAdTestGroupChanged); }

private:
    static std::vector<TestAdGroup> GetGroups() {
        return DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration().GetTestAdGroups(AdNetworkType::AdMob);
    }
    static bool IsGone(Ads::InterstitialResult result) { return result != Ads::InterstitialResult::FailedToShow; }
    static bool IsGone(Ads::RewardedResult result) { return result != Ads::RewardedResult::Rewarded; }

    // Calls `call` with the ads that have the test group's type.
    template <class Call>
    static void WithAds(const Call& call) {
        const auto provider = DataFramework::Get<Ads::IAdProvider>();
        const AdType type = AdLoader::currentTestAdGroup ? AdLoader::currentTestAdGroup->type : AdType::None;
        if (type == AdType::Interstitial) call(provider->GetInterstitial());
        if (type == AdType::RewardedVideo) call(provider->GetRewarded());
    }
    // Selects the group from which the game loads its ads. Without a group, it loads normal ads again. Discards the ads that are
    // already loaded, because they belong to other groups.
    static void Choose(const std::optional<TestAdGroup>& group) {
        if (!group && !AdLoader::currentTestAdGroup) return;
        const auto discard = [](auto& ads) { ads.DestroyLoadedAds(); };
        WithAds(discard);   // ads of the previous group's type
        AdLoader::currentTestAdGroup = group;
        WithAds(discard);   // ads of the new group's type
        const auto provider = DataFramework::Get<Ads::IAdProvider>();
        provider->GetInterstitial().LoadAd();
        provider->GetRewarded().LoadAd();
    }

    void AddMessage(const std::string& message) {
        if (!messages.empty()) messages += '\n';
        messages += message;
        messageLog->SetPlainText(messages);
    }
    // Removes all messages from the screen. Further messages only appear after the next ad was started.
    void ClearMessages() {
        const auto provider = DataFramework::Get<Ads::IAdProvider>();
        provider->GetInterstitial().messageLogged.Remove(this, &DebugTestAds::AddMessage);
        provider->GetRewarded().messageLogged.Remove(this, &DebugTestAds::AddMessage);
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
