#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/App.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/PlayerState.h"

namespace vn::analytics::event {

enum class ProbeEventType { outbound, inbound, connectionTimeout, readTimeout };
enum class PerformanceMetric { FrameRate, LoadingTime };

struct MetricStats {
    std::optional<std::int32_t> count;
    std::optional<float> min;
    std::optional<float> max;
    std::optional<float> stdev;
    std::optional<float> avg;
};

struct MetricSegments {
    std::optional<MetricStats> outbound;
    std::optional<MetricStats> inbound;
    std::optional<MetricStats> roundtrip;
};

struct Probe {
    ProbeEventType type = {};
    std::int64_t clientTimestamp = 0;
    std::int32_t clientSeq = 0;
    std::optional<std::int64_t> serverTimestamp;
    std::optional<std::int32_t> serverSeq;
    std::optional<std::string> probeId;
};

// The quality of the connection to a host.
struct NetworkProbe {
    static constexpr int schemaId = 1238;

    EventHeader header;
    ConnectionType connection = {};
    std::string host;
    std::optional<std::string> hostIpAddress;
    std::string probeProtocol;
    std::optional<std::string> region;
    std::optional<std::string> provider;
    std::optional<MetricSegments> latency;
    std::optional<MetricSegments> jitter;
    std::optional<MetricSegments> packetLost;
    std::optional<std::vector<Probe>> probes;
};

// The game was slower than it should be.
struct GameLowPerformance {
    static constexpr int schemaId = 1230;

    EventHeader header;
    PerformanceMetric issueMetric = {};
    std::int32_t expectedValue = 0;
    std::int32_t actualValue = 0;
    std::optional<PlayerState> playerState;
    std::optional<std::string> description;
};

}  // namespace vn::analytics::event
