#pragma once

#include <memory>

#include "sdk/analytics/events/MessageBox.h"

namespace Vantor::AnalyticsSdk {

// Some events together, in the bytes that are kept and posted.
struct AvroMessageBox {
    std::string id;                                // a GUID, and the name of its file
    std::shared_ptr<const std::string> avroBytes;
    bool isPersisted = false;                      // it has a file
    bool isInflight = false;                       // it is being posted
};

// Holds the events that are in no box yet.
class MessageStore {
public:
    explicit MessageStore(vn::analytics::event::VersionInfo versionInfo) : versionInfo(std::move(versionInfo)) {}

    void EnqueueMessage(const vn::analytics::event::UUID& eventId, int schemaId, const std::string& subject,
                        const std::string& bytes);
    std::shared_ptr<AvroMessageBox> CreateMessageBox(bool maskIpAddress);   // of all; none if there are none

    std::size_t GetQueuedMessagesCount() const { return messages.size(); }
    std::size_t GetMessageBytes() const { return messageBytes; }
    static std::size_t GetMessageBytes(const std::string& event) { return event.size() + overheadBytes; }

private:
    static constexpr std::size_t overheadBytes = 42;   // of an event within a box, nearly

    const vn::analytics::event::VersionInfo versionInfo;
    std::vector<vn::analytics::event::UUID> ids;
    std::vector<vn::analytics::event::Message> messages;
    std::size_t messageBytes = 0;
};

}  // namespace Vantor::AnalyticsSdk
