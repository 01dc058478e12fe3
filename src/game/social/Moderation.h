#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "sdk/moderation/ProfanityFilterService.h"

namespace Corvex::Zuzivaz {

enum class Decency { Decent, Indecent, Unknown };   // Unknown: the check has failed, or took too long

using ModerationQuestion = Vantor::ProfanityFilterSdk::ProfanityFilterService::Check (
    Vantor::ProfanityFilterSdk::ProfanityFilterService::*)(const std::string& text);

// Asks the server whether other players may see `text`. An empty text is always decent. If the check fails, or takes
// longer than 15 seconds, the player sees an error message, and the answer is Unknown. Without this limit, the player could
// wait for hours, because the request isn't sent before the SDK has logged in.
void AskModeration(ModerationQuestion question, const std::string& text, std::function<void(Decency)> answered);
// For coroutines: asks the server whether other players may see `text`. The returned optional is empty until there is an answer.
std::shared_ptr<const std::optional<Decency>> AskModeration(ModerationQuestion question, const std::string& text);

}  // namespace Corvex::Zuzivaz
