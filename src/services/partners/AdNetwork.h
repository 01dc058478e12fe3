#pragma once

#include <deque>
#include <filesystem>
#include <string>
#include <vector>

#include "game/ads/network/IAdNetwork.h"

namespace Services {

// Stands in for the ad network. It shows ads for invented products, and saves what the game says about the player's
// consent. AdTroubles simulates problems.
//
// A frequency cap limits interstitials, even after a restart. Rewarded videos are always available, but each of them counts as an
// interstitial.
class AdNetwork : public Corvex::Ads::IAdNetwork {
public:
    struct Product {
        std::string id;        // its texts have the keys ad_ID, ad_ID_1, ad_ID_2 and so on
        std::string picture;
        Engine::Color color = Engine::Color::White();
    };

    struct FrequencyCap {
        std::vector<std::string> adUnitIds;   // ad units that are limited
        double minutesBetween = 0;
        int perHour = 0;
    };
    struct Offer {
        FrequencyCap frequencyCap;
        std::vector<Product> products;
    };

    AdNetwork();

    void SetPrivacy(const std::string& adapter, const std::string& flag, const std::string& value) override {
        privacy[adapter + ' ' + flag] = value;
    }
    void Initialize(std::function<void(const std::map<std::string, Adapter>& adapters)> completed) override;
    void InitializeAudienceNetwork() override { Note("Audience Network: started"); }
    void InitializeBidding(const std::string& appId, bool isTesting) override { bidder = appId; }
    void Load(Corvex::AdType type, const std::string& adUnitId, const Request& request, Loaded loaded) override;

    std::string DescribeLatestCalls() const override;

    std::map<std::string, std::string> privacy;   // for example "AppLovin do_not_sell": "true"
    std::string bidder;
    std::map<std::string, std::string> extrasOfLatestRequest;

private:
    std::string FindProblem(const std::string& adUnitId);
    std::shared_ptr<Corvex::Ads::IAd> MakeAd(Corvex::AdType type, bool isLimited);
    bool IsLimited(const std::string& adUnitId) const;
    bool IsWithinFrequencyCap();
    void CountFullScreenAd();

    void Note(std::string call);

    Offer offer;
    std::deque<std::string> latestCalls;
    std::size_t productCount = 0;   // how many products were shown. They take turns.
    const std::filesystem::path path;
    std::vector<std::int64_t> latestAds;   // times of full-screen ads in the last hour, in Unix milliseconds
};

}  // namespace Services
