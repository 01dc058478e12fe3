#include "game/popups/rewards/GiftEffect.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/popups/framework/PopupFastForward.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/popups/rewards/ITileSetsProgressPanel.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(GiftEffect)
REGISTER_COMPONENT(GiftEffectManual)

namespace {

constexpr float boxScale = 1.2f;

}  // namespace

void GiftEffect::ShowOnMap(const PopupData& gift) {
    PopupManager& popups = PopupManager::GetInstance();
    popups.EnqueueUiBlockingCommands(popups.ShowWhenFree<GiftEffect>(gift));
}

void GiftEffect::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, giftBoxTemplate, giftBoxPlace, closeButton, touchMe, message, tileSetsProgressPanel);
}

void GiftEffect::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(giftBoxTemplate, giftBoxPlace, closeButton, touchMe, message);
}

// The player already owns the goods, but the popup may open much later. Until the goods fly out of the box, the counters
// on the screen leave them out.
ErrorType GiftEffect::CheckOpenConditions(const PopupData& data) {
    effectData = data.As<GiftEffectData>();
    if (effectData) GetPlayer().GetConsumables().HideUntilSeen(effectData->gift.goods);
    return PopupBase::CheckOpenConditions(data);
}

// Prepares the closed gift box. Present() opens it when the popup is visible.
void GiftEffect::UpdatePopup(const PopupData& newData) {
    effectData = Expect<GiftEffectData>(newData);
    if (!effectData) throw std::invalid_argument("GiftEffect was opened without GiftEffectData");
    message->SetPlainText(effectData->message);
    message->GetObject().SetActive(false);   // until the box is open
    ShowProgressInTileSets();
    InstantiateGiftBox();
}

void GiftEffect::OnEnable() {
    Commands::RunOn(Present(), *this);
}

// Drops the gift box and opens it, and ends when the player can close the popup.
CommandEnumerator GiftEffect::Present() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);   // taps speed up the animation until this function ends
    co_yield DropGiftBox();
    ShowGiftEffect();
    co_yield WaitUntilClosable();
}

CommandDelegate GiftEffect::WaitUntilClosable() {
    return Commands::WaitWhile([this] { return !closeButton->GetInteractable(); });
}

// Makes the counters include the goods, even if the popup never opened, for example because the player has started a level.
void GiftEffect::ReturnToPool() {
    if (effectData) effectData->gift.goods.MarkAsSeen();
    PopupBase::ReturnToPool();
}

void GiftEffect::OnDisable() {
    RemoveGiftBox();
    if (effectData) effectData->gift.goods.MarkAsSeen();   // in case the popup closed before the goods could fly to their counters
    effectData = nullptr;
    PopupBase::OnDisable();
}

// If the gift contains pieces of tile sets, shows how many pieces the player had before. MakePuClosable() later adds the new ones.
void GiftEffect::ShowProgressInTileSets() {
    if (!tileSetsProgressPanel) return;
    const auto panel = tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>();
    const auto& newPieces = effectData->gift.goods.tileSetProgressStones;
    const bool isShown = panel && !newPieces.empty();
    if (isShown) panel->InjectData(newPieces);   // the panel subtracts them from what the player has now
    tileSetsProgressPanel->SetActive(isShown);
}

// Creates the closed gift box in the popup. The player can only close the popup after the box has opened, and everything has flown
// out of it.
void GiftEffect::InstantiateGiftBox() {
    if (giftBox) {   // should have been removed when the popup was closed the last time
        Logger::Log(Logger::LogCode::NotNullGiftBox, "GiftBox is not null.");
        RemoveGiftBox();
    }
    giftBox = Engine::SceneObject::Instantiate(giftBoxTemplate, giftBoxPlace.Get());
    giftBox->GetTransform().SetLocalPosition({0, 0, 0});
    giftBox->GetTransform().SetLocalScale(Engine::Vector3(boxScale));
    giftBox->SetGiftType(effectData->gift.giftType);
    giftBox->RemoveClickTarget();   // a tap on the box must reach closeButton, which covers the screen behind it
    giftBox->disableShineScale = effectData->disableShineScale;
    giftBox->GetObject().SetActive(true);
    closeButton->SetInteractable(false);
    touchMe->SetAlpha(0);   // the text that asks the player to close the popup with a tap
}

void GiftEffect::RemoveGiftBox() {
    if (giftBox) giftBox->GetObject().Destroy();
    giftBox = nullptr;
}

CommandDelegate GiftEffect::DropGiftBox() {
    return Commands::Sequence(Commands::PlayAudio(SoundEffectType::GiftFallDown, 1, 0, 0.6f),
                              Commands::WaitForSeconds(0.2));
}

// Opens the box, and lets the goods fly out of it.
void GiftEffect::ShowGiftEffect() {
    giftBox->Open(effectData->gift.goods,
                  {.particleReferenceCanvas = GetComponent<Engine::Canvas>(),
                   .specialGoodType = effectData->gift.specialGoodType},
                  [this] { OnEffectOver(); });   // the box is a part of this popup, so both still exist then
}

void GiftEffect::OnEffectOver() {
    MakePuClosable();
    message->GetObject().SetActive(!effectData->message.empty());
}

// Called when everything has flown out of the gift box. From now on, a tap closes the popup, and a text says so.
void GiftEffect::MakePuClosable() {
    closeButton->SetInteractable(true);
    // Players collect pieces of tile sets. If the gift contains some, a panel first shows how they are added to the others.
    const auto addPiecesToProgress = [this] {
        const bool isShown = tileSetsProgressPanel && tileSetsProgressPanel->IsActiveSelf();
        return isShown ? tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->AnimateProgressDelegate()
                       : Commands::None();
    };
    Commands::RunOn(Commands::Sequence(Commands::Defer(addPiecesToProgress), Commands::AlphaTo(touchMe, 1, 1)), *this);
}

// Called when the player taps after the gift box has opened. The goods, which float above the box, fly to their counters on the
// screen below, and the popup closes.
void GiftEffect::ClosePopup() {
    if (!closeButton->GetInteractable()) return;   // the goods are still flying out of the box, or the popup is closing
    closeButton->SetInteractable(false);
    if (giftBox) giftBox->EndGlow();
    StopAllRoutines();
    const bool isClosedByOthers = effectData && effectData->preCloseAction;
    if (!isClosedByOthers) return Close();   // Close() calls OnLeaving(), which sends the goods to their counters

    // The gift box can be a part of another popup, which `preCloseAction` closes. OnLeaving() is then called for that popup, but
    // not for this object. So the goods have to be sent here.
    if (giftBox) SendGoods(*giftBox, effectData->gift.goods);
    RemoveGiftBox();
    const auto closeOnlyGift = [self = Engine::Handle(this)] {   // for a `preCloseAction` that closes no other popup
        if (self) self->Close();
    };
    effectData->preCloseAction(closeOnlyGift);
}

void GiftEffect::OnLeaving() {
    if (giftBox && effectData) SendGoods(*giftBox, effectData->gift.goods);
    PopupBase::OnLeaving();
}

// Called when the player closes the popup. The goods of the gift float above the open box. Lets them fly to the screen below, where
// the player sees how much they own, for example of gold.
void GiftEffect::SendGoods(const GiftBox& box, const Bundle& goods) {
    // As long as the token of a good exists, the screen below doesn't include this good. The flight releases the token when the
    // good has arrived.
    Bundle::UnseenGoods tokens;
    if (goods.unseen) tokens.swap(*goods.unseen);
    std::vector<GoodsFlight::Passenger> passengers;
    for (const auto& [good, count] : goods.goods) {
        const auto floatingItem = box.FindCounter(good);   // the picture above the box, for example a coin with "x50"
        if (floatingItem) passengers.push_back({floatingItem, tokens[good]});
    }
    // Souvenirs, profile pictures and so on. They need no token, because the screen below doesn't count them.
    for (const auto& keepsake : box.GetKeepsakes()) passengers.push_back({keepsake, /*onHold=*/nullptr});
    GoodsFlight::Begin(passengers);
}

// This class is a gift box inside another popup. Lets the closed box drop into the popup. When the player then taps a button there,
// TriggerGiftBox() opens the box.
void GiftEffectManual::SetupBox(const GiftEffectData& data) {
    effectData = std::make_shared<GiftEffectData>(data);
    GetPlayer().GetConsumables().HideUntilSeen(effectData->gift.goods);   // until the box is open
    InstantiateGiftBox();
    // Runs on PopupManager, because the popup around the box may still be inactive.
    Commands::RunOn(DropGiftBox(), PopupManager::GetInstance());
}

void GiftEffectManual::TriggerGiftBox() { ShowGiftEffect(); }

}  // namespace Corvex::Zuzivaz
