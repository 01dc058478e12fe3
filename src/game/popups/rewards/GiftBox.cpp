#include "game/popups/rewards/GiftBox.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/WorldAssets.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/widgets/items/GoodAssets.h"
#include "game/words/GoodKind.h"

namespace Corvex {

using Assertions::Assert;
using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Engine::Vector2;
using Engine::Vector3;

REGISTER_COMPONENT(GiftBox)

namespace {

constexpr const char* IncreaseTrigger = "Increase";
constexpr const char* NormalFallTrigger = "NormalFall";
constexpr const char* IdleJumpTrigger = "IdleJump";
constexpr const char* OpenTrigger = "Open";
constexpr double growthBeforeNewLook = 5.0 / 12;
constexpr Vector2 idleSeconds = {1.5f, 5};

constexpr float scatter = 30;                 // maximum random offset of the start of each flight, and of its highest point
constexpr float mouthHeight = 37;
constexpr float levelGiftRise = 210, giftRise = 330;
constexpr double startOfItems = 0.001, startOfSpecialReward = 0.181, startOfItemsAfterSpecial = 0.251;   // in seconds
constexpr Vector3 specialPlace = {0, 110, 0};
constexpr double secondsBetweenSouvenirs = 0.15;
constexpr int assetRetries = 3;

// A flying item can stand for several goods, so that a large gift doesn't need hundreds of items. If more than `moreThan` goods are
// left, the next item stands for `amount` of them.
struct Portion {
    int moreThan, amount;
};
constexpr Portion countPortions[] = {{1000, 500}, {100, 50}, {10, 5}, {5, 3}, {0, 1}};
constexpr Portion goldPortions[] = {{1000, 1000}, {100, 100}, {10, 10}, {0, 1}};

// Limits the number of items if the configuration contains a far too large gift. The last
// item then stands for all remaining goods.
constexpr std::size_t maxItems = 200;

// Splits a number of equal goods into the items that fly out of the box. Returns how many goods each item stands for.
std::vector<int> Split(int count, std::span<const Portion> portions) {
    std::vector<int> amounts;
    while (count > 0) {
        if (amounts.size() + 1 == maxItems) {
            amounts.push_back(count);
            break;
        }
        // Always finds a portion, because the last one is for all counts above 0.
        const auto portion = std::ranges::find_if(portions, [=](const Portion& each) { return count > each.moreThan; });
        amounts.push_back(portion->amount);
        count -= portion->amount;
    }
    return amounts;
}

// Gold flies in portions of 1000, 100, 10 or 1: see goldPortions. Each has an icon of its own.
IconType GetGoldIcon(int amount) {
    return amount == 1000  ? IconType::Gold1000
           : amount == 100 ? IconType::Gold100
           : amount == 10  ? IconType::Gold10
                           : IconType::Gold;
}

IconType GetCounterIcon(IconType type) {
    const bool isGold = type == IconType::Gold10 || type == IconType::Gold100 || type == IconType::Gold1000;
    return isGold ? IconType::Gold : type;
}

// Souvenirs fly from the box to their slots one after another. Returns when a souvenir leaves, in seconds. `number` starts at 0.
double GetDepartureTime(std::size_t number) { return std::max(secondsBetweenSouvenirs * static_cast<double>(number), 0.01); }

GiftType ResolveRandomColor(GiftType type) {
    constexpr std::array colors = {GiftType::BlueGift, GiftType::PurpleGift, GiftType::TealGift, GiftType::OrangeGift,
                                   GiftType::GreenGift};
    return type == GiftType::RandomColoredGift ? colors[Engine::Random::Range(0, std::ssize(colors))] : type;
}

}  // namespace

void GiftBox::GiftSprites::Describe(Engine::Fields& fields) {
    AUTHORED(fields, type, top, bottom, glowUpper);
}

void GiftBox::GiftBoxImages::Describe(Engine::Fields& fields) {
    AUTHORED(fields, top, bottom);
}

void GiftBox::Describe(Engine::Fields& fields) {
    AUTHORED(fields, animator, flareAnimator, innerGlow, glowUpper, canvasGroup, particleRenderers, adAnimation, button,
             goldButton, goldPriceText, iconTemplate, specialTemplate, boxRaycastTarget, objectsToDisableForLevelGifts,
             ownRewardCollection, ownRewardCollectionLevelGift, buyObj, freeObj, mainBox, giftSpritesList);
    fields("animHelperBox", nextBox);   // the template has other names for these two boxes
    fields("rgbBox", gleamingBox);
    fields.AddMethod("ShowRewards", &GiftBox::ShowRewards);
}

// Checks that the template has exactly one look for each type of box, and all its other parts.
void GiftBox::OnCreate() {
    for (auto& [type, name] : Engine::GetEnumNames<GiftType>()) {
        if (type == GiftType::None || type == GiftType::RandomColoredGift) continue;
        const auto count = std::ranges::count(giftSpritesList, type, &GiftSprites::type);
        Assert::IsTrue(count == 1, fmt::format("Found {} boxes fo type {}", count, name));
    }
    ASSERT_PRESENT(animator, flareAnimator, innerGlow, glowUpper, canvasGroup, button, goldButton, goldPriceText, iconTemplate,
                   boxRaycastTarget, ownRewardCollection, ownRewardCollectionLevelGift, buyObj, freeObj);
    Assert::IsFalse(particleRenderers.empty(), "GiftBox has no particleRenderers");
}

void GiftBox::OnStart() {
    if (isAdGift) animator->SetAnimation(adAnimation);
    animator->SetTrigger(NormalFallTrigger);
    Commands::RunOn(Idle(), *this);
}

// Lets the closed box hop now and then, so that the player notices it. Ends for good when the box is opened, or when the player
// can't open it any more.
CommandEnumerator GiftBox::Idle() {
    while (true) {
        co_yield Commands::WaitForSeconds(Engine::Random::Range(idleSeconds.x, idleSeconds.y));
        if (isOpen || staysClosed) co_return;
        animator->SetTrigger(IdleJumpTrigger);
    }
}

void GiftBox::StayClosed() {
    staysClosed = true;
    button->SetInteractable(false);   // so that the box doesn't look pressed when the player touches it
    Commands::RunOn(Commands::AlphaTo(canvasGroup, 0.55f, 0.4), *this);
}

// --- Appearance

const GiftBox::GiftSprites* GiftBox::FindLook(GiftType type) const {
    const auto look = std::ranges::find(giftSpritesList, type, &GiftSprites::type);
    return look == giftSpritesList.end() ? nullptr : &*look;
}

// Gives a box the pictures of this type. `target` is the visible box, the one that fades in when the box changes its type, or the
// one that gleams. All three are in the same place, and share the glow that appears when the box opens.
void GiftBox::ShowLook(GiftBoxImages& target, GiftType type) {
    const GiftSprites* look = FindLook(type);
    if (!look) look = FindLook(GiftType::SimpleBox);
    if (!look) return;
    target.top->SetSprite(look->top);
    target.bottom->SetSprite(look->bottom);
    glowUpper->SetSprite(look->glowUpper);
}

void GiftBox::SetGiftType(GiftType type) {
    giftType = ResolveRandomColor(type);
    ShowLook(mainBox, giftType);
    ShowLook(gleamingBox, giftType);
}

// Turns the closed box into another type of box, with an animation.
void GiftBox::ChangeLookTo(GiftType type) {
    type = ResolveRandomColor(type);   // chooses a type if `type` is RandomColoredGift
    if (type == giftType) return;
    giftType = type;
    Commands::RunOn(GrowInto(type), *this);
}

// The closed box grows, gleams, and becomes another type of box. While it grows, the animation fades in `nextBox`, which has the
// new look already. As soon as that covers the old box completely, the other pictures get the new look, too.
CommandEnumerator GiftBox::GrowInto(GiftType type) {
    animator->SetTrigger(IncreaseTrigger);
    ShowLook(nextBox, type);
    co_yield Commands::WaitForSeconds(growthBeforeNewLook);
    ShowLook(mainBox, type);
    ShowLook(gleamingBox, type);
}

void GiftBox::EndGlow() {
    if (!innerGlow->IsActive()) return;
    Commands::RunOn(Commands::Sequence(Commands::ScaleTo(innerGlow, 0, 0.15), Commands::SetActive(innerGlow, false)), *this);
}

void GiftBox::SetParticles(bool areOn) {
    for (const auto& particles : particleRenderers) particles->SetEnabled(areOn);
}

void GiftBox::DeactivateBox() {
    mainBox.bottom->GetObject().SetActive(false);
    mainBox.top->GetObject().SetActive(false);
}

void GiftBox::EnableAdMode() {
    isAdGift = true;
    buyObj->SetActive(false);
    freeObj->SetActive(true);
    goldButton->GetObject().SetName("FreeButton");   // analytics reports taps with the button's name
}

// --- Contents

// Creates an item for everything in the gift, and opens the lid. The animation then calls ShowRewards(), which lets the items fly.
void GiftBox::Open(Bundle newGoods, Showing newShowing, std::function<void()> afterEffectAction) {
    goods = std::move(newGoods);
    showing = std::move(newShowing);
    callback = std::move(afterEffectAction);
    isOpen = true;
    if (const auto& canvas = showing.particleReferenceCanvas) {
        for (const auto& particles : particleRenderers) {
            particles->SetSortingLayer(canvas->sortingLayer);
            particles->SetSortingOrder(canvas->sortingOrder + 1);
        }
    }
    rewardCollection = showing.isLevelGift ? ownRewardCollectionLevelGift : ownRewardCollection;
    if (showing.isLevelGift) {
        for (const auto& object : objectsToDisableForLevelGifts) object->SetActive(false);
    }

    // One good can be special: it rises above the box alone, and isn't arranged with the others.
    const int specialAmount = showing.specialGoodType ? goods[*showing.specialGoodType] : 0;
    if (specialAmount > 0) goods.Set(*showing.specialGoodType, 0);
    if (goods.grantGateCollectables) {   // all souvenirs that open the next gate: the box shows the gate's ticket instead
        CreateRewardItem(GetGateTicketIcon(), 1);
    } else {
        CreateSouvenirs();
    }
    CreateGoods();
    rewardCollection->UpdateLayout();   // arranges everything that was created until now
    if (specialAmount > 0) CreateSpecialReward(*showing.specialGoodType, specialAmount);

    GetTransform().SetAsLastSibling();
    animator->SetBool("ShineHasSizeChange", !disableShineScale);
    animator->SetTrigger(OpenTrigger);
    if (!animator->HasEvent(OpenTrigger, "ShowRewards")) ShowRewards();   // without this event, nothing would call ShowRewards()
}

// Each gate of a city has its own ticket. Returns the icon of the ticket for the next closed gate, or of the first ticket if all
// gates are open.
IconType GiftBox::GetGateTicketIcon() {
    UserDataBehaviour& player = GetPlayer();
    const int world = player.GetProgress().GetMaxWorld();
    Assert::AreEqual(player.GetNonPersistent().GetSelectedWorldId(), world, "the selected city isn't the one with the closed gate");
    const auto* city = GetConfiguration().GetCity(world);
    const int closedGate = city ? player.GetProgress().GetWorld(world).GetCollection().GetCurrentGateIndex(*city) : -1;
    return static_cast<IconType>(static_cast<int>(IconType::Gate1Ticket) + std::max(closedGate, 0));
}

// Creates the souvenirs. Their pictures may still have to be loaded.
void GiftBox::CreateSouvenirs() {
    // Some gifts contain all souvenirs that the player still needs. Finds out which ones these are.
    BundleContents::FillCollectables(goods, GetPlayer().GetProgress());
    for (auto& [cityId, souvenirs] : goods.collectables) {
        const RuntimeCityAddressable city(GetConfiguration().GetCityName(cityId));
        for (auto& [index, amount] : souvenirs.collectables) {
            if (amount < 1) continue;
            const FlyingItem souvenir = CreateRewardItem(IconType::Souvenier, amount, index);
            const auto showPicture = [souvenir, index = index](const auto& assets) {
                souvenir.SetSprite(assets->GetSouvenir(index).collectedAsset);
            };
            city.GetAssetsAsync(showPicture, {}, assetRetries);
        }
    }
}

// Creates everything except souvenirs and gate tickets.
void GiftBox::CreateGoods() {
    for (const GoodKind& kind : GoodKind::GetAll()) {
        const int count = goods[kind.good];
        if (count < 1 || !kind.icon) continue;
        if (kind.group == GoodKind::Group::Time) {   // a single item that shows the duration
            CreateRewardItem(*kind.icon, 1).counter->SetDuration(std::chrono::minutes(count));
        } else {
            CreateItems(kind.good == GoodType::Gold ? SplitGold(count) : SplitCount(count), *kind.icon);
        }
    }
    const auto* battlePass = GetPlayer().GetProgress().GetEvent<BattlePassSetting>().GetCurrentConfig();
    if (battlePass && goods.id == battlePass->goldenPassBundleId) CreateRewardItem(IconType::BattlePassTicket, 1);
    // The box only shows the first of several profile pictures or frames. The player gets all of them.
    if (!goods.pictureIds.empty()) {
        const FlyingItem picture = CreateRewardItem(IconType::Avatar, 1);
        picture.item->SetAvatarSprite(goods.pictureIds.front());
        picture.counter->SetAvatarSprite(goods.pictureIds.front());
    }
    if (!goods.profileBorderSpriteIds.empty()) {
        const FlyingItem frame = CreateRewardItem(IconType::Frame, 1);
        frame.item->SetFrameSprite(goods.profileBorderSpriteIds.front());
        frame.counter->SetFrameSprite(goods.profileBorderSpriteIds.front());
    }
    CreateTileSets();
}

// Creates an item for each tile set in the gift, and items for single pieces of tile sets. The player gets a tile set when they
// have collected all of its pieces.
void GiftBox::CreateTileSets() {
    const auto create = [this](int tileSetId, int amount) {
        const FlyingItem tile = CreateRewardItem(IconType::TileSetTile, amount, tileSetId);
        const auto showPicture = [tile](const auto& picture) { tile.SetSprite(picture); };
        std::string name = GetConfiguration().GetTileSetName(tileSetId);
        // If the configuration doesn't contain this tile set any more, show the tiles with which the player will play next.
        if (name.empty()) name = GetConfiguration().GetTileSetNameOfNextLevel();
        RuntimeTileSetAddressable(name).GetIconAsync(showPicture, {}, assetRetries);   // may still have to be loaded
    };
    for (auto& [tileSetId, pieceCount] : goods.tileSetProgressStones) {
        // Many pieces fly out as several items. Each shows how many pieces it stands for.
        for (const int piecesOfItem : SplitCount(pieceCount)) create(tileSetId, piecesOfItem);
    }
    for (const int tileSetId : goods.tileSetIds) create(tileSetId, 1);
}

std::vector<int> GiftBox::SplitCount(int count) { return Split(count, countPortions); }
std::vector<int> GiftBox::SplitGold(int count) { return Split(count, goldPortions); }

void GiftBox::CreateItems(const std::vector<int>& amounts, IconType type) {
    for (const int amount : amounts) CreateRewardItem(type == IconType::Gold ? GetGoldIcon(amount) : type, amount);
}

// The item or its counter may be gone by the time its picture has been loaded.
void GiftBox::FlyingItem::SetSprite(const Engine::SpriteRef& sprite) const {
    if (item) item->SetSprite(sprite);
    if (counter) counter->SetSprite(sprite);
}

// Creates an item that will fly out of the box to a counter. Items of the same kind share a counter; for souvenirs and tile sets,
// `index` tells them apart. Each item is drawn behind the items that fly before it.
GiftBox::FlyingItem GiftBox::CreateRewardItem(IconType type, int amount, int index) {
    InterfaceReward& item = Engine::SceneObject::Instantiate(iconTemplate, &rewardCollection->GetTransform());
    item.SetIconType(type);
    item.SetAmount(amount);
    item.GetTransform().SetAsFirstSibling();
    item.SetActive(false);
    flyingItems.push_back({item, rewardCollection->GetOrCreateItem(GetCounterIcon(type), index)});
    return flyingItems.back();
}

// Creates the item that rises above the box and stays there, instead of flying to a counter.
void GiftBox::CreateSpecialReward(GoodType type, int amount) {
    const GoodKind* kind = GoodKind::Find(type);
    const bool isTime = GoodAssets::IsDurationItem(type);
    specialReward = Engine::SceneObject::Instantiate(specialTemplate, &rewardCollection->GetTransform());
    specialReward->SetIconType(kind ? kind->icon.value_or(IconType::None) : IconType::None);
    specialReward->SetAmount(isTime ? 1 : amount);
    if (isTime) specialReward->SetDuration(std::chrono::minutes(amount));
    specialReward->SetActive(false);
}

// Above the open box, a counter for each kind of good shows how many have flown out. Finds the counter of `good`. The special
// reward has no counter, but stays above the box itself, so it is returned instead.
Handle<InterfaceReward> GiftBox::FindCounter(GoodType good) const {
    const GoodKind* kind = GoodKind::Find(good);
    if (!kind || !kind->icon || !rewardCollection) return nullptr;
    if (specialReward && showing.specialGoodType == good) return specialReward;
    const auto& items = rewardCollection->GetItems();
    const auto counter = std::ranges::find(items, *kind->icon, [](const auto& item) { return item->GetIconType(); });
    return counter == items.end() ? nullptr : *counter;
}

// Keepsakes are the items above the open box that aren't goods, such as souvenirs, gate tickets, tiles and profile pictures.
// `GoodKind` only knows goods.
std::vector<Handle<InterfaceReward>> GiftBox::GetKeepsakes() const {
    std::vector<Handle<InterfaceReward>> keepsakes;
    if (!rewardCollection) return keepsakes;
    std::ranges::copy_if(rewardCollection->GetItems(), std::back_inserter(keepsakes),
                         [](const auto& item) { return !GoodKind::Find(item->GetIconType()); });
    return keepsakes;
}

// --- Opening

// Called by the animation when the lid is open. Lets all rewards fly out, so that they float above the box, and then tells the
// owner of the box. Souvenirs, which the player collects in each city, then fly on to slots that count them.
void GiftBox::ShowRewards() {
    if (!isOpen || !rewardCollection) return;
    AudioController::GetInstance().PlayAudio(giftType == GiftType::StreakEventFinal
                                                 ? SoundEffectType::Streakevent_FinalReward
                                                 : SoundEffectType::GiftOpening);
    CommandList flights;
    if (specialReward) flights.push_back(RaiseSpecialReward());
    const double start = specialReward ? startOfItemsAfterSpecial : startOfItems;
    for (int i = 0; i < std::ssize(flyingItems); ++i) flights.push_back(Fly(i, start));
    const auto notifyOwner = [this] {
        if (const auto action = std::exchange(callback, nullptr)) action();
    };
    const auto moveSouvenirs = [this] { return MoveSouvenirsToSlots(); };
    // Without Try(), an error during a flight would leave the player in a popup without working buttons.
    Commands::RunOn(Commands::Sequence(Commands::Try(Commands::Parallel(std::move(flights))), Commands::Do(notifyOwner),
                                       Commands::Defer(moveSouvenirs)),
                    *this);
}

// Moves an item up out of the box, and then down to its counter.
CommandDelegate GiftBox::Fly(int number, double start) {
    const auto [item, counter] = flyingItems[number];
    const double pace = showing.animationSpeedFactor;   // multiplies all durations, so small values are fast
    const Vector2 target = counter->GetTargetPos();
    const auto random = [] { return Engine::Random::Range(-scatter, scatter); };
    // Gold from a piggy bank flies straight to its counter, and waits there during the second movement. All other items rise above
    // the box first, a little towards the side of their counter.
    Vector2 top = target;
    if (!showing.isPiggyGift) top = {target.x / 2.5f, (showing.isLevelGift ? levelGiftRise : giftRise) + random()};
    item->GetTransform().SetLocalScale(Vector3(0.2f));
    item->GetTransform().SetAnchoredPosition({random(), mouthHeight});

    return Commands::Sequence(
        Commands::WaitForSeconds(start + 0.2 * number * pace), Commands::Do([item] { item->SetActive(true); }),
        Commands::PlayAudio(SoundEffectType::ButtonPop, 1 + 0.1f * static_cast<float>(number)),
        Commands::Parallel(Commands::ScaleTo(item, 1, 0.4 * pace, Ease::InOutSin()),
                           Commands::MoveToSeparateEase(item, top, 0.4 * pace, Ease::InSin(), Ease::OutSin())),
        Commands::MoveToSeparateEase(item, target, 0.65 * pace, Ease::OutSin(), Ease::InSin()),
        Commands::Do([this, item, counter] { CountIn(*item, *counter); }));
}

// Called when an item has arrived at its counter.
void GiftBox::CountIn(InterfaceReward& item, InterfaceReward& counter) {
    counter.SetAmount(counter.GetAmount() + item.GetAmount());
    counter.Bounce();
    item.GetObject().Destroy();
}

// Lets the special reward rise above the box, where it stays.
CommandDelegate GiftBox::RaiseSpecialReward() {
    const double pace = showing.animationSpeedFactor;   // multiplies all durations, so small values are fast
    return Commands::Delayed(
        startOfSpecialReward,
        Commands::Parallel(
            Commands::Do([this] { specialReward->SetActive(true); }), Commands::Delayed(0.3 * pace, [this] {
                flareAnimator->GetObject().SetActive(true);
                flareAnimator->SetTrigger(OpenTrigger);
            }),
            Commands::Delayed(0.6 * pace, [this] { specialReward->ShowAnimation(); }),
            Commands::ScaleTo(specialReward, 1.25f, 0.6 * pace, Ease::OutBack(0.2)),
            Commands::MoveTo(specialReward, specialPlace, 0.6 * pace, Ease::OutBack(0.2), /*isLocalSpace=*/true)));
}

// After the box has opened, all goods float above it. Moves the souvenirs from there to their slots elsewhere on the screen. The
// goods that stay then close the gaps.
CommandDelegate GiftBox::MoveSouvenirsToSlots() {
    const bool hasSlots = static_cast<bool>(showing.souvenirs);
    if (!hasSlots) return Commands::None();
    GetTransform().SetAsLastSibling();   // draws the flying souvenirs in front of the slots
    CommandList moves;
    for (const auto& item : rewardCollection->GetItems()) {
        if (item->IsSouvenir()) moves.push_back(MoveSouvenir(item, moves.size()));
    }
    moves.push_back(Commands::Delayed(GetDepartureTime(moves.size()), FillGaps()));
    return Commands::Parallel(std::move(moves));
}

// Moves a souvenir to its slot, which counts up and bounces. `number` is the souvenir's place in the order of departure.
CommandDelegate GiftBox::MoveSouvenir(Handle<InterfaceReward> souvenir, std::size_t number) {
    const double duration = 1.55 * showing.animationSpeedFactor;
    const Handle slot = showing.souvenirs->GetSouvenirTarget(*souvenir);
    const auto arrive = [slots = showing.souvenirs, souvenir] {
        if (slots) slots->IncreaseCollectableAmount(souvenir->itemIndex, souvenir->GetAmount());
        souvenir->SetActive(false);
    };
    return Commands::Sequence(
        Commands::WaitForSeconds(GetDepartureTime(number)),
        Commands::Parallel(Commands::MoveTo(souvenir, slot->GetPosition(), duration, Ease::InSin()),
                           Commands::Sequence(Commands::ScaleTo(souvenir, 1.5f, duration / 2, Ease::InSin()),
                                              Commands::ScaleTo(souvenir, 0.5f, duration / 2, Ease::OutSin()))),
        Commands::Do(arrive), Commands::ScaleTo(slot, 1.2f, 0.1, Ease::InSin()), Commands::ScaleTo(slot, 1, 0.1));
}

// Moves the remaining counters closer together after the souvenirs have left.
CommandDelegate GiftBox::FillGaps() {
    std::vector<Handle<InterfaceReward>> staying;
    for (const auto& item : rewardCollection->GetItems()) {
        if (!item->IsSouvenir()) staying.push_back(item);
    }
    return Commands::ForEachParallel(staying, [&](const auto& item, int index) {
        const Vector3 place = rewardCollection->GetRotatedItemPosition(std::ssize(staying), index);
        return Commands::MoveTo(item, place, 0.4, Ease::InOutSin(), /*isLocalSpace=*/true);
    });
}

}  // namespace Corvex
