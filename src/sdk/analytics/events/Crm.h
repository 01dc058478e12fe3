#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"

namespace vn::analytics::event {

enum class CrmActionType { Custom, Gift, MapBadge, Sale, WebLink, Xpromo };
enum class CrmActionCompleteState { Completed, Canceled };
enum class Source { Server, Client };
enum class SendReceive { Send, Receive };

struct CrmTriggerCheck {
    static constexpr int schemaId = 1225;

    EventHeader header;
    std::string triggerId;
    UUID triggerCheckUUID;
    std::vector<std::string> actions;
};

struct CrmActionStart {
    static constexpr int schemaId = 1224;

    EventHeader header;
    std::string triggerId;
    std::string actionId;
    std::optional<CrmActionType> actionType;
    UUID triggerCheckUUID;
};

struct CrmUserInteraction {
    std::string type;
    std::optional<std::int64_t> atEpochMs;
    AvroMap<std::string> data;
};

struct CrmActionComplete {
    static constexpr int schemaId = 1223;

    EventHeader header;
    std::string triggerId;
    std::string actionId;
    std::optional<CrmActionType> actionType;
    UUID triggerCheckUUID;
    std::int64_t actionStartEpochMs = 0;
    CrmActionCompleteState state = {};
    std::vector<CrmUserInteraction> userInteractions;
};

struct SendPush {
    static constexpr int schemaId = 1248;

    EventHeader header;
    std::string pushId;
};

struct OpenPush {
    static constexpr int schemaId = 1239;

    EventHeader header;
    std::string pushId;
};

struct Inbox {
    static constexpr int schemaId = 1235;

    EventHeader header;
    Source source = {};
    SendReceive sendOrReceive = {};
    std::optional<Identifier> receiverId;
    std::optional<std::string> messageSubject;
    std::optional<std::string> messageDetails;
};

}  // namespace vn::analytics::event
