#pragma once

#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "game/store/purchases/IStore.h"

namespace Services {

// Stands in for the phone's store. It saves its purchases in a separate file, which remains if the saved game is deleted.
// Purchases that are paid but not confirmed are reported again at each start. Until they are confirmed, the player can't
// buy the same product again. StoreTroubles simulates problems.
class SimulatedStore : public Corvex::IStore {
public:
    SimulatedStore();

    void Connect(const std::string& environment) override;
    bool IsConnected() const override { return isConnected; }
    void Initialize(const std::vector<Product>& products) override;
    const Product* Find(const std::string& productId) const override;
    void Purchase(const std::string& productId) override;
    void Confirm(const std::string& transactionId) override;
    void RestoreTransactions() override;
    void Update() override;

    // How often the player has paid for each product, and how many purchases aren't confirmed yet.
    std::map<std::string, int> GetPaidCounts() const;
    int GetOpenCount() const;

private:
    enum class State { Open, Paid, Confirmed, Declined };
    struct Entry {
        std::string transactionId, productId;
        State state = State::Open;
        bool isConsumable = true;
        std::int64_t time = 0;
    };
    struct Offer {
        std::string storeId;
        std::string price;   // in dollars, for example "4.99"
    };
    struct Catalogue {
        std::string signingKey, currency;
        std::vector<Offer> products;
    };

    void AnswerLater(std::function<void()> answer);
    void FindPrices(const std::vector<Product>& requestedProducts);
    void ReportOpenPurchases();
    std::optional<Corvex::PurchaseFailureReason> FindReasonToRefuse(const std::string& productId, bool isConsumable) const;
    void Pay(const std::string& transactionId);
    void Refuse(const std::string& productId, Corvex::PurchaseFailureReason reason);
    void ReportPurchase(const Entry& entry, bool isRestoration);
    bool SaveEntries();
    Entry* FindEntry(const std::string& transactionId);

    Catalogue catalogue;
    std::filesystem::path path;
    std::vector<Entry> entries;
    std::vector<Product> products;
    bool isConnected = false;

    struct DelayedAnswer {
        double time;
        std::function<void()> answer;
    };
    std::deque<DelayedAnswer> delayedAnswers;
};

}  // namespace Services
