#include "game/accounts/profile/ProfileSelectionPopup.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "game/accounts/profile/ProfileObserver.h"
#include "game/accounts/profile/ProfileSelection.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;

REGISTER_COMPONENT(PopupAvatars)
REGISTER_COMPONENT(PopupFrames)

void ProfileSelectionPopup::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, selectionAnchor, entryTemplate);
}

void ProfileSelectionPopup::OnCreate() {
    PopupBase::OnCreate();
    hidesPopupsBelow = true;
}

void ProfileSelectionPopup::OnEnable() {
    PopupBase::OnEnable();
    Fill();
    ScrollToNew();
}

void ProfileSelectionPopup::OnDisable() {
    DataFramework::Get<ProfileObserver>()->MarkAllAsSeen();
    PopupBase::OnDisable();
}

// Fills the list from which players choose the picture of their profile, or its frame. Those that they have unlocked come first.
void ProfileSelectionPopup::Fill() {
    // Destroy() would keep the old entries until the end of the frame, and the new ones would first be placed below them.
    for (const auto& oldSelection : shownSelections) oldSelection->GetObject().DestroyImmediately();
    shownSelections.clear();
    std::vector<ProfileSelectionData> entries = GetEntries();
    std::ranges::stable_sort(entries, std::greater(), [this](const auto& entry) { return GetSortingKey(entry); });
    for (const ProfileSelectionData& entry : entries) AddButton(entry);
}

// Scrolls to the first entry with the mark for new ones, if there is any. New pictures can be far down in the list, and their marks
// disappear when the popup closes. Without this, the player would find nothing new, although they had seen a badge.
void ProfileSelectionPopup::ScrollToNew() {
    const auto firstNew = std::ranges::find_if(shownSelections, [](const auto& entry) { return entry->IsMarkedAsNew(); });
    if (firstNew == shownSelections.end()) return;
    selectionAnchor->GetComponent<Engine::LayoutGroup>()->Rebuild();   // the entries need their final positions
    const auto scrollView = selectionAnchor->GetComponentInParent<Engine::ScrollView>();
    const float viewHeight = scrollView->GetTransform().GetSize().y;
    const float hiddenHeight = std::max(selectionAnchor->GetSize().y - viewHeight, 1.0f);
    const float distanceFromTop = -(*firstNew)->GetTransform().GetLocalPosition().y;
    const float share = std::clamp((distanceFromTop - viewHeight / 2) / hiddenHeight, 0.0f, 1.0f);   // puts it into the middle
    scrollView->SetNormalizedPosition({0, 1 - share});
}

// Adds a button for a picture or a frame to the list. The button knows what to do when the player taps it.
void ProfileSelectionPopup::AddButton(const ProfileSelectionData& entry) {
    // Called when the player has chosen another picture or frame, because the button of the old one must change, too.
    const auto refreshAll = [this] {
        for (const auto& shown : shownSelections) shown->UpdateButton();
    };
    const auto onNotEnoughGold = [this](int price) {
        Commands::RunOn(OpenShopWithWiggleAnimation(GetShopReason(), /*afterAction=*/{}, price), *this);
    };
    Engine::SceneObject& object = Engine::SceneObject::Instantiate(*entryTemplate, &*selectionAnchor);
    const auto selection = object.GetComponent<ProfileSelectionObject>();
    const bool canBeShown = selection->UpdateWithData(entry, refreshAll, onNotEnoughGold);
    if (!canBeShown) return object.Destroy();
    object.SetName(entry.GetId());
    object.SetActive(true);
    shownSelections.push_back(selection);
}

std::vector<ProfileSelectionData> ProfileSelectionPopup::GetEntriesOf(ProfileSelectionContentType type) {
    std::vector<ProfileSelectionData> entries;
    for (const auto& entry : GetConfiguration().GetProfileSelectionData()) {
        if (entry.contentType == type) entries.push_back(entry);
    }
    return entries;
}

// --- Pictures

// Returns all pictures. The player's photo comes first if they are logged in to Facebook.
std::vector<ProfileSelectionData> PopupAvatars::GetEntries() const {
    std::vector<ProfileSelectionData> entries = GetEntriesOf(ProfileSelectionContentType::Picture);
    if (FBHandler::IsLoggedIn()) {
        ProfileSelectionData photo;
        photo.contentType = ProfileSelectionContentType::Picture;
        photo.contentValue = FacebookUserProfile::FacebookProfilePictureId;
        entries.insert(entries.begin(), photo);
    }
    return entries;
}

// Unlocked pictures come before locked pictures. In both groups, those that are unlocked first come first.
int PopupAvatars::GetSortingKey(const ProfileSelectionData& data) const {
    const bool isUnlocked = ProfileSelection::IsUnlockable(data) && ProfileSelection::IsUnlocked(data);
    return (isUnlocked ? 1000 : 0) - data.unlockValue;
}

// --- Frames

std::vector<ProfileSelectionData> PopupFrames::GetEntries() const { return GetEntriesOf(ProfileSelectionContentType::Frame); }

// Unlocked frames come before locked frames. In both groups, frames from leagues come first.
int PopupFrames::GetSortingKey(const ProfileSelectionData& data) const {
    const bool isOfLeague = data.unlockType == ProfileSelectionUnlockType::LeagueProgress;
    if (ProfileSelection::IsUnlocked(data)) return (isOfLeague ? 2000 : 1000) - data.unlockValue;
    return (isOfLeague ? 0 : -1000) - data.unlockValue;
}

}  // namespace Corvex::Zuzivaz
