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
    AUTHORED(fields, popupImage, infoTexts, timeText, lastText);
}

// Explains how a small task works, with a picture, up to four lines of text, its duration and a slogan.
void PopupMicroEventInfo::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<MicroEventInfoPopupData>(newData);
    if (!data) return;
    ShowSkinPicture(popupImage,
                    MicroEventInfoAddressable(MicroEventsManager::GetInfoAddress(*data->config)).GetEventInfoSpriteAddress());
    const MicroEvent::InfoTags tags = GetTags(*data->config);
    const auto show = [](const Engine::Handle<Engine::Text>& text, const std::string& tag) {
        text->SetText(tag.empty() ? tag : Translate(tag));
    };
    const std::string* const lines[] = {&tags.infoTag1, &tags.infoTag2, &tags.infoTag3, &tags.infoTag4};
    for (std::size_t i = 0; i < infoTexts.size() && i < std::size(lines); ++i) show(infoTexts[i], *lines[i]);
    show(timeText, tags.infoTime);   // such as "Each task lasts a few days."
    show(lastText, tags.infoLast);   // such as "Go for gold!"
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
