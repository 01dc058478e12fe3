#include "sdk/analytics/store/MessageStore.h"

#include "engine/core/Random.h"
#include "sdk/analytics/AnalyticsSerializer.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::AnalyticsSdk {
namespace {

using namespace vn::analytics::event;

const CommonSdk::Logger& log = CommonSdk::LoggerManager::GetLogger("Vantor.AnalyticsSdk.Store.MessageStore");

}  // namespace

// Keeps an event in memory until CreateMessageBox() packs it.
void MessageStore::EnqueueMessage(const UUID& eventId, int schemaId, const std::string& subject, const std::string& bytes) {
    log.Trace([&] {
        return fmt::format("Enqueuing Message {}, subject {}, size {} bytes", eventId.ToString(), subject, bytes.size());
    });
    ids.push_back(eventId);
    messages.push_back({.avroSchemaId = schemaId, .avroBytes = {bytes}, .subject = subject});
    messageBytes += GetMessageBytes(bytes);
}

// Packs all events that were added since the last call into one message box, the unit in which they are saved and sent.
std::shared_ptr<AvroMessageBox> MessageStore::CreateMessageBox(bool maskIpAddress) {
    if (messages.empty()) return nullptr;
    const MessageBox record{std::exchange(messages, {}), versionInfo, maskIpAddress};
    const auto box = std::make_shared<AvroMessageBox>(
        AvroMessageBox{.id = Engine::Random::MakeGuid(), .avroBytes = std::make_shared<std::string>(Serialize(record))});
    log.Trace([&] {
        std::vector<std::string> names;
        for (const UUID& id : ids) names.push_back(id.ToString());
        return fmt::format("Created MessageBox {} with {} Messages and size {} bytes\nMessages: {}", box->id, ids.size(),
                           box->avroBytes->size(), fmt::join(names, ", "));
    });
    ids.clear();
    messageBytes = 0;
    return box;
}

}  // namespace Vantor::AnalyticsSdk
