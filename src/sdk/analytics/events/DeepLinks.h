#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"

namespace vn::analytics::event {

enum class DeepLinkType { Static, Dynamic };
enum class DeepLinkExecutionResult {
    Success, BeforeValidDate, AfterValidDate, Disabled, ServiceUnavailable, LinkNotFound, Unknown
};
enum class DeepLinkInteractionType { Create, Open, Complete, Reward };
enum class DeepLinkDataType { Gift, Location, FriendInvite };

struct DeepLinkGiftContent {
    std::string vnlBundleId;
};

struct DeepLinkLocationContent {
    std::string destination;
};

struct DeepLink {
    static constexpr int schemaId = 1226;

    EventHeader header;
    std::string linkId;
    UUID linkInvocationUUID;
    std::optional<Identifier> producerId;
    std::optional<std::string> linkTemplateId;
    std::optional<DeepLinkType> linkType;
    DeepLinkExecutionResult executionResult = {};
    std::optional<bool> firstDispatch;
    std::optional<bool> complete;
    DeepLinkInteractionType interactionType = DeepLinkInteractionType::Open;
    std::optional<DeepLinkDataType> dataType;
    std::optional<DeepLinkGiftContent> giftContent;
    std::optional<DeepLinkLocationContent> locationContent;
    std::optional<AvroMap<std::string>> linkMetadata;
};

}  // namespace vn::analytics::event
