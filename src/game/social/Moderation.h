#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "sdk/moderation/ProfanityFilterService.h"

namespace Corvex::Zuzivaz {

enum class Decency { Decent, Indecent, Unknown };   // unknown: nobody has answered

using ModerationQuestion = Vantor::ProfanityFilterSdk::ProfanityFilterService::Check (
    Vantor::ProfanityFilterSdk::ProfanityFilterService::*)(const std::string& text);

// Whether others may read what the player has written. Nothing can be said against an empty text. The question may have to wait
// for a login, which takes hours if the maker's logins are down; he doesn't wait that long, and is told that nobody answers.
void AskModeration(ModerationQuestion question, const std::string& text, std::function<void(Decency)> answered);
std::shared_ptr<const std::optional<Decency>> AskModeration(ModerationQuestion question, const std::string& text);   // for routines

}  // namespace Corvex::Zuzivaz
