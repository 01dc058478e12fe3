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

// For GiftEffect::ShowOnMap(): as soon as it is the gift's turn, stops what was only needed while the gift had to wait.
CommandEnumerator StopAndShow(Engine::RunningRoutine routineToStop, CommandEnumerator show) {
    routineToStop.Stop();
    co_yield std::move(show);
}

}  // namespace

// The player already owns the goods. But the counters on the screen leave them out until they arrive there, or until
// ShowInCounters() is called. Each token in `hiddenGoods` keeps a good off its counter as long as it exists.
void GiftEffectData::HideFromCounters() {
    if (!hiddenGoods.empty()) return;   // several functions call this for the same gift
    for (const auto& [good, count] : gift.goods.goods) {
        if (count > 0) hiddenGoods[good] = GetPlayer().GetConsumables().HideFromCounters(good, count);
    }
    gift.goods.MarkAsSeen();   // releases the tokens from GrantUnseen(), which have done the same until now
}

void GiftEffectData::ShowInCounters() {
    for (auto& [good, token] : hiddenGoods) token = nullptr;
}

// Queues a gift that the player hasn't requested, until they aren't busy on the map. The player already owns the goods, but the
// counters on the map leave them out, so that the player sees them arrive.
void GiftEffect::ShowOnMap(const PopupData& gift, CommandEnumerator show) {
    PopupManager& popups = PopupManager::GetInstance();
    const auto data = gift.As<GiftEffectData>();
    data->HideFromCounters();
    // If the player leaves the map before the gift can be shown, the counters of other screens must include the goods.
    const auto includeWhenAway = Commands::Sequence(Commands::WaitWhile([&popups] { return !popups.IsPlayerAwayFromMap(); }),
                                                    Commands::Do([data] { data->ShowInCounters(); }));
    const Engine::RunningRoutine waitingForExit = Commands::RunOn(includeWhenAway, popups);
    // When it is the gift's turn, stops waiting for the player to leave, and shows the gift.
    popups.EnqueueUiBlockingCommands(StopAndShow(waitingForExit, std::move(show)));
}

void GiftEffect::ShowOnMap(const PopupData& gift) {
    ShowOnMap(gift, PopupManager::GetInstance().ShowWhenFree<GiftEffect>(gift));
}

void GiftEffect::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, giftBoxTemplate, giftBoxPlace, closeButton, touchMe, message, tileSetsProgressPanel);
}

void GiftEffect::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(giftBoxTemplate, giftBoxPlace, closeButton, touchMe, message);
}

// The player already owns the goods, but the popup may open much later. Until the goods fly out of the box, the counters
// on the screen leave them out.
ErrorType GiftEffect::CheckOpenConditions(const PopupData& data) {
    effectData = data.As<GiftEffectData>();
    if (effectData) effectData->HideFromCounters();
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

CommandEnumerator GiftEffect::Present() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);
    co_yield DropGiftBox();
    ShowGiftEffect();
    co_yield WaitUntilClosable();
}

CommandDelegate GiftEffect::WaitUntilClosable() {
    return Commands::WaitWhile([this] { return !closeButton->GetInteractable(); });
}

// Makes the counters include the goods, even if the popup never opened, for example because the player has started a level.
void GiftEffect::ReturnToPool() {
    if (effectData) effectData->ShowInCounters();
    PopupBase::ReturnToPool();
}

void GiftEffect::OnDisable() {
    RemoveGiftBox();
    if (effectData) effectData->ShowInCounters();   // in case the popup closed before the goods could fly to their counters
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

// Creates the closed box. The popup can't be closed until the box has opened and all goods have landed above it.
void GiftEffect::InstantiateGiftBox() {
    if (giftBox) {   // left over from the last time the popup was open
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
    touchMe->SetAlpha(0);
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

// Called when all goods have landed above the box. Adds the new pieces to the progress in tile sets, if the gift contains any,
// and then tells the player that a tap closes the popup.
void GiftEffect::MakePuClosable() {
    closeButton->SetInteractable(true);
    const auto addPiecesToProgress = [this] {
        const bool isShown = tileSetsProgressPanel && tileSetsProgressPanel->IsActiveSelf();
        return isShown ? tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->AnimateProgressDelegate()
                       : Commands::None();
    };
    Commands::RunOn(Commands::Sequence(Commands::Defer(addPiecesToProgress), Commands::AlphaTo(touchMe, 1, 1)), *this);
}

// Called when the player taps after the box has opened. Some callers set preCloseAction, which runs before the popup closes.
void GiftEffect::ClosePopup() {
    if (!closeButton->GetInteractable()) return;   // the goods are still flying out of the box, or the popup is closing
    closeButton->SetInteractable(false);
    if (giftBox) giftBox->EndGlow();
    StopAllRoutines();
    if (!effectData || !effectData->preCloseAction) return Close();   // Close() calls OnLeaving(), which sends the goods
    SendGoods();   // before preCloseAction runs; OnLeaving() then has nothing left to send
    RemoveGiftBox();
    effectData->preCloseAction([self = Engine::Handle(this)] {
        if (self) self->Close();
    });
}

void GiftEffect::OnLeaving() {
    SendGoods();
    PopupBase::OnLeaving();
}

// Lets the goods fly from the box to their counters on the screen below. A counter leaves a good out as long as its token exists.
// The flight takes the tokens along, and releases each when its good arrives.
void GiftEffect::SendGoods() {
    std::map<GoodType, CommandLibrary::Token> tokens;
    if (effectData) tokens.swap(effectData->hiddenGoods);
    std::vector<GoodsFlight::Passenger> passengers;
    if (giftBox) {
        for (const auto& [good, token] : tokens) {
            // The flight begins at the good's picture above the box.
            if (const auto reward = giftBox->FindCounter(good)) passengers.push_back({reward, token});
        }
        for (const auto& keepsake : giftBox->GetKeepsakes()) passengers.push_back({keepsake, nullptr});   // has no counter
    }
    GoodsFlight::Begin(passengers);
}

// Lets the closed box drop into the popup. TriggerGiftBox() opens it later.
void GiftEffectManual::SetupBox(const GiftEffectData& data) {
    effectData = std::make_shared<GiftEffectData>(data);
    effectData->HideFromCounters();   // the player already owns the goods, but the counters only include them when they fly there
    InstantiateGiftBox();
    // Runs on PopupManager, because the popup around the box may still be inactive.
    Commands::RunOn(DropGiftBox(), PopupManager::GetInstance());
}

void GiftEffectManual::TriggerGiftBox() { ShowGiftEffect(); }

}  // namespace Corvex::Zuzivaz
