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

// Prepares a field of a form, for example for the name of a club. Emojis disappear from it as soon as the player enters them.
void KeepFreeOfEmojis(Engine::InputField& field) {
    field.changed.Add(field, [&field](const std::string&) {
        // If the text has emojis, this changes it, which calls the listener again. The second time, SetText() changes nothing.
        field.SetText(Extension::StringExtensions::RemoveEmojis(field.GetText()));
    });
    DeselectAfterEnter(field);
}

// Prepares a field in which the player types the number of a level. If the number is too high, it is replaced with the highest one
// that they may enter.
void SetUpLevelField(Engine::InputField& field, std::function<int()> getHighest) {
    field.selected.Add(field, [&field] {   // so that players who type 30 don't get 130
        if (field.GetText() == "1") field.SetText("");   // an empty field also means level 1
    });
    field.changed.Add(field, [&field, getHighest = std::move(getHighest)](const std::string&) {
        const auto level = ReadLevel(field);
        if (!level) return;   // the player hasn't typed a number yet
        const int highest = std::max(0, getHighest());
        // If this corrects the number, it calls the listener again. The second time, SetText() changes nothing.
        field.SetText(std::to_string(std::clamp(*level, 0, highest)));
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
