#include "game/social/feed/FetchableItem.h"

#include "game/foundation/commands/Commands.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

const std::string& Fetchable::GetId() const {
    struct {
        const std::string& operator()(const std::shared_ptr<Clubs::ClubDonationRequest>& request) { return request->requestId; }
        const std::string& operator()(const std::shared_ptr<Clubs::ClubWeeklyStats>& stats) { return stats->messageId; }
        const std::string& operator()(const std::shared_ptr<Clubs::ClubChatMessage>& message) { return message->messageId; }
        const std::string& operator()(const std::shared_ptr<Clubs::ClubGiftBox>& box) { return box->id; }
    } getId;
    return std::visit(getId, record);
}

std::int64_t Fetchable::GetTimestamp() const {
    return std::visit([](const auto& held) -> std::int64_t {
        if constexpr (requires { held->requestTimestamp; }) {   // only requests for lives have this field
            return held->requestTimestamp;
        } else {
            return held->timestamp;
        }
    }, record);
}

CommandEnumerator FetchableItem::ShowItemAdded() {
    constexpr double seconds = 0.7;
    GetTransform().SetLocalScale({0, 0, 1});
    co_yield Commands::ScaleTo(GetObject(), 1, seconds, Ease::OutBounce());
    finishedShowAnimation = true;
}

void PlaceOnSide(Engine::Transform& part, bool isRight, float inset) {
    const float side = isRight ? 1 : 0;
    part.SetAnchors({side, part.GetAnchorMin().y}, {side, part.GetAnchorMax().y});
    part.SetPivot({side, part.GetPivot().y});
    part.SetAnchoredPosition({isRight ? -inset : inset, part.GetAnchoredPosition().y});
}

}  // namespace Corvex::Zuzivaz
