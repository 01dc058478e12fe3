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

// Calls `answered` once: with the server's answer, or with Decency::Unknown if the check fails or takes too long. All callbacks run
// on the main thread.
void AskModeration(ModerationQuestion question, const std::string& text, std::function<void(Decency)> answered) {
    constexpr int timeoutMilliseconds = 15'000;
    if (text.empty()) return answered(Decency::Decent);
    const auto finish = [answered = std::move(answered), isFinished = std::make_shared<bool>(false)](Decency decency) {
        if (*isFinished) return;
        *isFinished = true;
        if (decency == Decency::Unknown) ClubPage::HandleClubsApiError(ComposedErrorCode(ErrorCodes::profanityFilterError));
        answered(decency);
    };
    const bool isAsked = Engine::Guard([&] {
        EngineCommonService::GetServices()->executor->Execute(timeoutMilliseconds, [finish] { finish(Decency::Unknown); });
        (ProfanityFilterService::GetService().*question)(text)
            .Then([finish](const ValidationResult& result) {
                finish(result.result == ValidationResultType::Valid ? Decency::Decent : Decency::Indecent);
            })
            .Catch([finish](const std::exception_ptr&) { finish(Decency::Unknown); });
    }, "while a text is moderated");
    if (!isAsked) finish(Decency::Unknown);   // the question itself has thrown an exception
}

std::shared_ptr<const std::optional<Decency>> AskModeration(ModerationQuestion question, const std::string& text) {
    const auto answer = std::make_shared<std::optional<Decency>>();
    AskModeration(question, text, [answer](Decency decency) { *answer = decency; });
    return answer;
}

}  // namespace Corvex::Zuzivaz
