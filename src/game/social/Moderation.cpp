#include "game/social/Moderation.h"

#include "engine/core/Barrier.h"

namespace Corvex::Zuzivaz {

using Vantor::ProfanityFilterSdk::ProfanityFilterService;
using Vantor::ProfanityFilterSdk::ValidationResult;
using Vantor::ProfanityFilterSdk::ValidationResultType;

void AskModeration(ModerationQuestion question, const std::string& text, std::function<void(Decency)> answered) {
    if (text.empty()) return answered(Decency::Decent);
    const bool isAsked = Engine::Guard([&] {
        (ProfanityFilterService::GetService().*question)(text)
            .Then([answered](const ValidationResult& result) {
                answered(result.result == ValidationResultType::Valid ? Decency::Decent : Decency::Indecent);
            })
            .Catch([answered](const std::exception_ptr&) { answered(Decency::Unknown); });
    }, "when a text is checked");
    if (!isAsked) answered(Decency::Unknown);
}

std::shared_ptr<const std::optional<Decency>> AskModeration(ModerationQuestion question, const std::string& text) {
    const auto answer = std::make_shared<std::optional<Decency>>();
    AskModeration(question, text, [answer](Decency decency) { *answer = decency; });
    return answer;
}

}  // namespace Corvex::Zuzivaz
