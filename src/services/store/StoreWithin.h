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

// Stands in for a phone's store. Its book is a file of its own, which outlives the saved game: what was paid and not yet
// confirmed is reported again at each start, and can't be bought anew until then. StoreTroubles says what goes wrong.
class StoreWithin : public Corvex::IStore {
public:
    StoreWithin();

    void Connect(const std::string& environment) override;
    bool IsConnected() const override { return isConnected; }
    void Initialize(const std::vector<Product>& products) override;
    const Product* Find(const std::string& productId) const override;
    void Purchase(const std::string& productId) override;
    void Confirm(const std::string& transactionId) override;
    void RestoreTransactions() override;
    void Update() override;

    // What the book says of each product: how often it was paid, and how many payments wait to be confirmed.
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
        std::string price;   // "4.99"
    };
    struct Catalogue {
        std::string signingKey, currency;
        std::vector<Offer> products;
    };

    void Answer(std::function<void()> act);
    void ReportOpenPurchases();
    void Pay(const std::string& transactionId);
    void Refuse(const std::string& productId, Corvex::PurchaseFailureReason reason);
    void Tell(const Entry& entry, bool isRestoration);
    bool WriteBook();
    Entry* FindEntry(const std::string& transactionId);

    Catalogue catalogue;
    std::filesystem::path path;
    std::vector<Entry> book;
    std::vector<Product> products;
    bool isConnected = false;

    struct Due {
        double time;
        std::function<void()> act;
    };
    std::deque<Due> due;
};

}  // namespace Services
