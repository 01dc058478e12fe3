#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"

namespace vn::analytics::event {

enum class TestEnum { TEST1, TEST2 };

struct Webhook {
    static constexpr int schemaId = 611;
    static constexpr bool isInternal = true;

    std::string method;
    std::string path;
    std::optional<std::string> query;
    std::string protocol;
    AvroMap<std::string> headers;
    AvroBytes body;
};

struct GooglePubsubMessage {
    static constexpr bool isInternal = true;

    std::optional<std::string> data;
    std::optional<AvroMap<std::string>> attributes;
    std::string messageId;
    std::string publishTime;
};

struct AdjustEvent {
    static constexpr int schemaId = 688;
    static constexpr bool isInternal = true;

    std::int64_t serverTimestamp = 0;
    std::string collectorVersion;
    std::string collectorId;
    std::string collectorEnv;
    std::string actionKind;
    std::string gameId;
    AvroMap<std::string> parameters;
};

struct Install {
    static constexpr int schemaId = 581;

    std::string source;
    std::string eventJson;
};

struct TestRecord {
    static constexpr bool isInternal = true;

    std::optional<std::string> location;
    std::optional<std::string> eventId;
    std::optional<std::string> subEventId;
    std::optional<std::int32_t> maxLevel;
    std::optional<std::int32_t> roomId;
    std::optional<std::string> roomVersion;
    std::optional<std::int32_t> currentMove;
    std::optional<TestUUID> testUUID;
    std::optional<AvroMap<std::string>> customStates;
};

// An event for tests. It has a field of each type.
struct TestEvent {
    static constexpr int schemaId = 604;
    static constexpr bool isInternal = true;

    std::int32_t testInt = 0;
    std::string testString;
    bool testBool = false;
    std::monostate testNull;
    std::int64_t testLong = 0;
    float testFloat = 0;
    double testDouble = 0;
    std::vector<std::int32_t> testArray;
    AvroMap<std::int32_t> testMap;
    TestEnum testEnum = {};
    TestEnum testEnum2 = {};
    TestUUID testFixed;
    TestUUID testFixed2;
    TestRecord testRecord;
    TestRecord testRecord2;
    std::int32_t amountToThousands = 0;
};

// Contains only the header, so that tools can decode the header of any event without knowing its type.
struct UniversalDecoder {
    static constexpr int schemaId = 1251;
    static constexpr bool isInternal = true;

    EventHeader header;
};

}  // namespace vn::analytics::event
