#pragma once

#include <deque>
#include <string>
#include <vector>

#include "game/ads/network/IAdNetwork.h"

namespace Services {

// Stands in for the ads service. It advertises what nobody can buy, and knows what it was told of the player.
// AdTroubles says what goes wrong.
class AdNetwork : public Corvex::Ads::IAdNetwork {
public:
    struct Product {
        std::string id;        // its texts are ad_ID, ad_ID_1 and so on
        std::string picture;
        Engine::Color color = Engine::Color::White();
    };

    AdNetwork();

    void SetPrivacy(const std::string& adapter, const std::string& flag, const std::string& value) override {
        privacy[adapter + ' ' + flag] = value;
    }
    void Initialize(std::function<void(const std::map<std::string, Adapter>& adapters)> completed) override;
    void InitializeBidding(const std::string& appId, bool isTesting) override { bidder = appId; }
    void Load(Corvex::AdType type, const std::string& adUnitId, const Request& request, Loaded loaded) override;

    std::map<std::string, std::string> privacy;   // "AppLovin do_not_sell": "true"
    std::string bidder;
    std::map<std::string, std::string> lastExtras;

private:
    std::vector<Product> products;
    std::size_t next = 0;
};

}  // namespace Services
