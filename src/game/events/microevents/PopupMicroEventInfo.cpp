#include "game/events/microevents/PopupMicroEventInfo.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/EventAddressables.h"
#include "game/events/MicroEventsManager.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupMicroEventInfo)

void PopupMicroEventInfo::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, popupImage, infoTexts, timeText, lastText);
}

// Explains how a small task ("micro event") works, for example to win some stars. Shows a picture and several texts.
void PopupMicroEventInfo::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<MicroEventInfoPopupData>(newData);
    if (!data) return;
    const MicroEventInfoAddressable art(MicroEventsManager::GetInfoAddress(*data->config));
    ShowSkinPicture(popupImage, art.GetEventInfoSpriteAddress());

    const MicroEvent::InfoTags keys = GetTags(*data->config);   // the keys of the texts; some can be empty
    const auto show = [](const Engine::Handle<Engine::Text>& text, const std::string& key) {
        text->SetText(key.empty() ? "" : Translate(key));
    };
    const std::string lines[] = {keys.infoTag1, keys.infoTag2, keys.infoTag3, keys.infoTag4};
    for (std::size_t i = 0; i < infoTexts.size() && i < std::size(lines); ++i) show(infoTexts[i], lines[i]);
    show(timeText, keys.infoTime);   // such as "Each task lasts a few days."
    show(lastText, keys.infoLast);   // such as "Go for gold!"
}

// Returns the keys of the texts that explain this event. The event can have its own texts, or name a page by its `infoId`.
// Otherwise, it gets the page for its kind of goal.
MicroEvent::InfoTags PopupMicroEventInfo::GetTags(const MicroEvent& microEvent) {
    const std::string& id = microEvent.infoId;
    const bool hasOwnTexts = !id.empty() && microEvent.infoTags && microEvent.infoTags->id == id;
    if (hasOwnTexts) return *microEvent.infoTags;
    for (const auto& [goal, tags] : MicroEventsManager::GetInfoPages()) {
        const bool hasThisGoal = microEvent.goal && microEvent.goal->goal == goal;
        const bool isPageOfEvent = id.empty() ? hasThisGoal : tags.id == id;
        if (isPageOfEvent) return tags;
    }
    return {};
}

}  // namespace Corvex::Zuzivaz
