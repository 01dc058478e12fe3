#include "game/social/form/FormFields.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Strings.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex::Zuzivaz {

namespace {

void DeselectAfterEnter(Engine::InputField& field) {
    field.submitted.Add(field, [&field](const std::string&) { field.Deselect(); });
}

}  // namespace

// Removes emojis as soon as the player enters them. SetText() doesn't call `changed` if the text stays the same. Like all fields of
// these forms, the field isn't selected any more after the player has pressed Enter.
void KeepFreeOfEmojis(Engine::InputField& field) {
    field.changed.Add(field, [&field](const std::string&) {
        field.SetText(Extension::StringExtensions::RemoveEmojis(field.GetText()));
    });
    DeselectAfterEnter(field);
}

// Prepares a field in which the player types the number of a level. A number that is too high is replaced with `getHighest()`. The
// Enter key ends the input.
void SetUpLevelField(Engine::InputField& field, std::function<int()> getHighest) {
    field.changed.Add(field, [&field, getHighest = std::move(getHighest)](const std::string&) {
        const auto level = ReadLevel(field);
        const int highest = std::max(0, getHighest());
        // Calls this function again if the text is different. The second time, it is the same.
        if (level) field.SetText(std::to_string(std::clamp(*level, 0, highest)));
    });
    DeselectAfterEnter(field);
}

std::optional<int> ReadLevel(const Engine::InputField& field) {
    const std::string_view digits = Engine::Trim(field.GetText());
    int level = 0;
    const bool isNumber = std::from_chars(digits.data(), digits.data() + digits.size(), level).ec == std::errc();
    return isNumber ? std::optional(level) : std::nullopt;
}

std::vector<std::string> GetRegionNames() {
    const std::string lines = Translate("pu_club_regions");
    const auto names = Engine::Split(lines, '\n');
    return {names.begin(), names.end()};
}

}  // namespace Corvex::Zuzivaz
