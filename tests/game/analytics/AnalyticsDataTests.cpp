#include "game/analytics/records/AnalyticsData.h"

#include <gtest/gtest.h>

#include <clocale>

#include "engine/core/Log.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AnalyticsDataDispatcherExtensions.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Engine::Json;

enum class Fruit { Apple, Pear };

int CountWarnings(const std::function<void()>& act) {
    int count = 0;
    const int token = Engine::Log::AddListener([&](const std::string&, const std::string&, Engine::LogType type) {
        count += type == Engine::LogType::Warning;
    });
    Engine::Log::SetPrinting(false);
    act();
    Engine::Log::RemoveListener(token);
    return count;
}

}  // namespace

TEST(AnalyticsValue, ValuesAreFormattedForTheServices) {
    const struct {
        AnalyticsValue value;
        std::string text;
    } cases[] = {
        {{}, ""},
        {"two words", "two words"},
        {true, "True"},
        {-1234567, "-1234567"},
        {std::int64_t(1) << 40, "1099511627776"},
        {0.1f, "0.1"},
        {1 / 3.0f, "0.3333333"},
        {1 / 3.0, "0.333333333333333"},
        {3.0, "3"},
        {0.0001, "0.0001"},
        {0.00001, "1E-05"},
        {1e15, "1E+15"},
        {12345678.0f, "1.234568E+07"},
        {Decimal{4990, 3}, "4.990"},
        {Decimal{-5, 2}, "-0.05"},
        {Decimal{7, 0}, "7"},
        {Fruit::Pear, "Pear"},
        {static_cast<Fruit>(7), "7"},
        {std::optional<int>(), ""},
        {AnalyticsDataEntry(7), "7"},
        {vn::analytics::event::UUID{{0xAB, 0, 7}}, "AB000700000000000000000000000000"},
        {vn::analytics::event::Identifier{{}, "me"}, "me"},
    };
    for (const auto& [value, text] : cases) EXPECT_EQ(value.ToText(), text);
}

TEST(AnalyticsData, FieldsKeepTheirOrderAndType) {
    AnalyticsLevelData record;
    record.SetScore(5).SetWon(false).SetAbsoluteNumber(3).SetNewStars({}).SetScore(7);
    EXPECT_EQ(ToText(record), "level.score=7 level.won=False level.absoluteNumber=3 level.newStars=");
    EXPECT_EQ(record.GetScore(), 7);
    EXPECT_FALSE(record.GetNewStars());
    EXPECT_FALSE(record.GetSeed());
    EXPECT_EQ(record.GetPlayedTileSetEventId(), 0);

    EXPECT_EQ(CountWarnings([&] {
        EXPECT_THROW(record.GetValueOrDefault<std::optional<std::int64_t>>("level.score"), std::runtime_error);
        EXPECT_THROW(record.GetValueOrDefault<std::string>("level.won"), std::runtime_error);
    }), 2);
    EXPECT_EQ(record.GetValueOrDefault<int>("level.newStars"), 0);

    record.GetDataDict()["entry"] = AnalyticsDataEntry(9);
    record.GetDataDict()["none"] = AnalyticsDataEntry(std::optional<int>());
    EXPECT_EQ(CountWarnings([&] {
        EXPECT_EQ(record.GetValueOrDefault<int>("entry"), 9);
        EXPECT_FALSE(record.GetValueOrDefault<std::optional<int>>("none"));
        EXPECT_THROW(record.GetValueOrDefault<int>("none"), std::runtime_error);
    }), 3);
}

TEST(AnalyticsData, NestedDataIsFlattened) {
    AnalyticsData record;
    const char* document = R"({"a": 1.5, "b": {"c": [true, "x", null, [{"name": 2}]]}, "d": {}, "e": []})";
    record.AddAnalyticsData(Json::parse(document), "p");
    EXPECT_EQ(ToText(record), "p.a=1.5 p.b.c.[0]=True p.b.c.[1]=x p.b.c.[2]= p.b.c.[3].[0].name=2");
    EXPECT_FALSE(record.GetDataDict().Find("p.b.c.[2]")->IsNull());

    AnalyticsData other;
    other.AddAnalyticsData(Json(), "p");
    other.AddAnalyticsData(std::map<std::string, std::string>{{"k", "v"}}, "q");
    EXPECT_EQ(ToText(other), "p= q.k=v");
    EXPECT_TRUE(other.GetDataDict().Find("p")->IsNull());

    record.RemoveAnalyticsData("p.b");
    record.AddAnalyticsData(std::vector{other, other}, "r");
    EXPECT_EQ(ToText(record), "p.a=1.5 r.[0].p= r.[0].q.k=v r.[1].p= r.[1].q.k=v");
    record.RemoveAnalyticsData("r");
    record.GetDataDict()["pa"] = 1;
    record.RemoveAnalyticsData("p");
    record.ExtendDataBy(other);
    EXPECT_EQ(ToText(record), "pa=1 p= q.k=v");
    EXPECT_EQ(CountWarnings([&] { record.RemoveAnalyticsData(" "); }), 1);
}

TEST(AnalyticsData, TopLevelValuesOfADocumentBecomeFields) {
    const AnalyticsJsonData data(Json::parse(R"({"a": {"b": 1}, "c": "x", "d": null})"), "r");
    EXPECT_TRUE(data.IsReadable());
    EXPECT_EQ(ToText(data), "r.a={\n  \"b\": 1\n} r.c=x r.d=");
    EXPECT_EQ(ToText(AnalyticsJsonData(Json{{"a", 1}}, " ")), "a=1");
    for (const char* text : {"null", "[1]", "1", "{}"}) {
        EXPECT_FALSE(AnalyticsJsonData(Json::parse(text), "r").IsReadable()) << text;
    }
}

TEST(AnalyticsItemReceivedData, RecordContainsReasonSenderAndTransaction) {
    AnalyticsItemReceivedData record(ItemAction::Use, ItemReceivedReason::Spin, ItemReceivedReasonGroup::Spin);
    record.SetMEWatermarksInLevel(3).SetSenderId(vn::analytics::event::Identifier{{}, "friend"});
    record.SetTransactionUUID(vn::analytics::event::UUID{{0xAB}});
    EXPECT_EQ(ToText(record),
              "itemReceived.reason=Spin itemReceived.reasonGroup=Spin microEvent.watermarksInLevel=3 "
              "itemReceived.senderId=friend itemReceived.transactionUUID=AB000000000000000000000000000000");
    EXPECT_EQ(record.GetReason(), ItemReceivedReason::Spin);
    record.SetTransactionUUID({});
    EXPECT_TRUE(record.GetDataDict().Find("itemReceived.transactionUUID")->IsNull());
}

TEST(AnalyticsDataDispatcherExtensions, OnlyExistingValuesAreAdded) {
    struct {
        void AddCustomData(const std::string& key, const std::string& value) { text += key + '=' + value + ' '; }
        std::string text;
    } builder;
    const auto add = [&](const AnalyticsValue& value) {
        AnalyticsDataDispatcherExtensions::AddNullableString(builder, "k", value);
    };
    add(std::optional<bool>());
    add(std::optional(false));
    add(0);
    EXPECT_EQ(builder.text, "k=False k=0 ");
}

TEST(AnalyticsIdfaData, EnumsAreWrittenByName) {
    AnalyticsIdfaData record;
    record.SetPopup(AnalyticsIdfaData::Popups::System).SetOldState(AnalyticsIdfaData::TrackingStatus::Unsupported);
    EXPECT_EQ(ToText(record), "idfa.popup=System idfa.oldState=Unsupported");
    EXPECT_EQ(record.GetPopup(), AnalyticsIdfaData::Popups::System);
    record.SetPopup({});
    EXPECT_FALSE(record.GetPopup());
}

namespace {

struct HalfAnswer : IAdResponseInfo {
    std::string GetMediationAdapterClassName() const override { throw std::runtime_error("gone"); }
    std::string GetResponseId() const override { return "7"; }
};

}  // namespace

TEST(AnalyticsAdData, PartialResponseInfoIsAccepted) {
    Engine::Log::SetPrinting(false);
    AnalyticsAdData record;
    record.SetResponseInfo(std::make_shared<HalfAnswer>());
    record.SetAdValue(AdValue{AdValue::PrecisionType::Precise, 1500000, "USD"});
    EXPECT_EQ(ToText(record), "ad.responseId=7 ad.adValue.precision=Precise ad.adValue.value=1500000 "
                              "ad.adValue.currencyCode=USD");
    record.SetResponseInfo({});
    record.SetAdValue({});
    EXPECT_EQ(ToText(record), "ad.responseId= ad.adValue.precision= ad.adValue.value= ad.adValue.currencyCode= "
                              "ad.className=");
}

}  // namespace Corvex::AnalyticsDataDispatching
