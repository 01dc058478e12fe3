#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"

namespace vn::analytics::event {

// An event in binary form.
struct Message {
    static constexpr bool isContainer = true;

    std::int32_t avroSchemaId = 0;
    AvroBytes avroBytes;
    std::optional<std::string> clientIp;
    std::optional<std::string> subject;
};

struct VersionInfo {
    static constexpr bool isContainer = true;

    std::string clientAnalyticsVersion;
    std::string platform;
};

// The body of a request to the collector: several events together.
struct MessageBox {
    static constexpr int schemaId = 994;
    static constexpr bool isContainer = true;

    std::vector<Message> messages;
    std::optional<VersionInfo> versionInfo;
    std::optional<bool> maskIpAddress;
};

}  // namespace vn::analytics::event
