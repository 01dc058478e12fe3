#pragma once

#include <memory>

#include "sdk/analytics/events/MessageBox.h"

namespace Vantor::AnalyticsSdk {

// Several events together, in the format in which they are saved and sent.
struct AvroMessageBox {
    std::string id;   // a GUID, which is also the file name
    std::shared_ptr<const std::string> avroBytes;
    bool isPersisted = false;
    bool isInflight = false;
};

// Holds the events that aren't in a message box yet.
class MessageStore {
public:
    explicit MessageStore(vn::analytics::event::VersionInfo versionInfo) : versionInfo(std::move(versionInfo)) {}

    void EnqueueMessage(const vn::analytics::event::UUID& eventId, int schemaId, const std::string& subject,
                        const std::string& bytes);
    std::shared_ptr<AvroMessageBox> CreateMessageBox(bool maskIpAddress);   // returns null if there are no events

    std::size_t GetQueuedMessagesCount() const { return messages.size(); }
    std::size_t GetMessageBytes() const { return messageBytes; }
    static std::size_t GetMessageBytes(const std::string& event) { return event.size() + overheadBytes; }

private:
    static constexpr std::size_t overheadBytes = 42;   // approximate number of bytes that a box adds to each event

    const vn::analytics::event::VersionInfo versionInfo;
    std::vector<vn::analytics::event::UUID> ids;
    std::vector<vn::analytics::event::Message> messages;
    std::size_t messageBytes = 0;
};

}  // namespace Vantor::AnalyticsSdk
