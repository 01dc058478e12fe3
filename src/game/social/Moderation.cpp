#include "game/social/Moderation.h"

#include "engine/core/Barrier.h"
#include "game/backend/ErrorCodes.h"
#include "game/social/ClubPage.h"
#include "sdk/common/injection/CommonInjector.h"

namespace Corvex::Zuzivaz {

using Vantor::CommonSdk::EngineCommonService;
using Vantor::ProfanityFilterSdk::ProfanityFilterService;
using Vantor::ProfanityFilterSdk::ValidationResult;
using Vantor::ProfanityFilterSdk::ValidationResultType;

void AskModeration(ModerationQuestion question, const std::string& text, std::function<void(Decency)> answered) {
    constexpr int timeoutMilliseconds = 15'000;
    if (text.empty()) return answered(Decency::Decent);
    const auto end = [answered = std::move(answered), isOpen = std::make_shared<bool>(true)](Decency decency) {
        if (!std::exchange(*isOpen, false)) return;
        if (decency == Decency::Unknown) ClubPage::HandleClubsApiError(ComposedErrorCode(ErrorCodes::profanityFilterError));
        answered(decency);
    };
    const bool isAsked = Engine::Guard([&] {
        EngineCommonService::GetServices()->executor->Execute(timeoutMilliseconds, [end] { end(Decency::Unknown); });
        (ProfanityFilterService::GetService().*question)(text)
            .Then([end](const ValidationResult& result) {
                end(result.result == ValidationResultType::Valid ? Decency::Decent : Decency::Indecent);
            })
            .Catch([end](const std::exception_ptr&) { end(Decency::Unknown); });
    }, "while a text is moderated");
    if (!isAsked) end(Decency::Unknown);
}

std::shared_ptr<const std::optional<Decency>> AskModeration(ModerationQuestion question, const std::string& text) {
    const auto answer = std::make_shared<std::optional<Decency>>();
    AskModeration(question, text, [answer](Decency decency) { *answer = decency; });
    return answer;
}

}  // namespace Corvex::Zuzivaz
