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
    LIST_FIELDS(fields, type, top, bottom, glowUpper);
}

void GiftBox::GiftBoxImages::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, top, bottom);
}

void GiftBox::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, animator, flareAnimator, innerGlow, glowUpper, canvasGroup, particleRenderers, adAnimation, button,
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

// Gift boxes have different colours and shapes, depending on their type. The picture of a box consists of three layers in the same
// place: the box itself, a gleam, and the new look that fades in if the box changes its type. Gives one of them (`target`) the look
// of this type.
void GiftBox::ShowLook(GiftBoxImages& target, GiftType type) {
    const GiftSprites* look = FindLook(type);
    if (!look) look = FindLook(GiftType::SimpleBox);   // the template has no look for this type
    if (!look) return;
    target.top->SetSprite(look->top);
    target.bottom->SetSprite(look->bottom);
    glowUpper->SetSprite(look->glowUpper);   // the glow when the box opens; all layers share it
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

// Turns this closed box into another type of box. It grows and gleams meanwhile. For example, if the player can open several boxes
// after a won level, this happens to the remaining boxes each time.
CommandEnumerator GiftBox::GrowInto(GiftType type) {
    animator->SetTrigger(IncreaseTrigger);   // this animation also fades in `nextBox`, a picture in front of the old box
    ShowLook(nextBox, type);
    co_yield Commands::WaitForSeconds(growthBeforeNewLook);   // until `nextBox` covers the old box completely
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

// Opens the lid, and lets the contents of the gift fly out, so that the player sees what they have got. Calls `afterEffectAction`
// when everything floats above the box.
void GiftBox::Open(Bundle newGoods, Showing newShowing, std::function<void()> afterEffectAction) {
    goods = std::move(newGoods);
    showing = std::move(newShowing);
    callback = std::move(afterEffectAction);
    isOpen = true;
    if (showing.particleReferenceCanvas) DrawParticlesAbove(*showing.particleReferenceCanvas);

    // Gifts after a won level look a little different from all others.
    rewardCollection = showing.isLevelGift ? ownRewardCollectionLevelGift : ownRewardCollection;
    if (showing.isLevelGift) {
        for (const auto& object : objectsToDisableForLevelGifts) object->SetActive(false);
    }
    CreateContents();

    GetTransform().SetAsLastSibling();   // in front of other boxes
    animator->SetBool("ShineHasSizeChange", !disableShineScale);
    animator->SetTrigger(OpenTrigger);   // as soon as the lid is open, the animation calls ShowRewards(), and the contents fly out
    const bool willCallShowRewards = animator->HasEvent(OpenTrigger, "ShowRewards");
    if (!willCallShowRewards) ShowRewards();   // the template has another animation
}

void GiftBox::DrawParticlesAbove(const Engine::Canvas& canvas) {
    for (const auto& particles : particleRenderers) {
        particles->SetSortingLayer(canvas.sortingLayer);
        particles->SetSortingOrder(canvas.sortingOrder + 1);
    }
}

// Creates an item for everything in the gift. The items are hidden until they fly out of the box.
void GiftBox::CreateContents() {
    // If the player has bought the gift because they need one of its goods at once, for example to continue a level, this good is
    // special: it rises above the box alone, and isn't arranged with the others.
    const int specialAmount = showing.specialGoodType ? goods[*showing.specialGoodType] : 0;
    if (specialAmount > 0) goods.Set(*showing.specialGoodType, 0);

    // Players collect souvenirs to open the gates of a city. A gift can contain all souvenirs that they need for the next gate.
    // Then the box doesn't show the souvenirs, but the ticket for this gate.
    if (goods.grantGateCollectables) {
        CreateRewardItem(GetGateTicketIcon(), 1);
    } else {
        CreateSouvenirs();
    }
    CreateGoods();
    rewardCollection->UpdateLayout();   // arranges everything that was created until now
    if (specialAmount > 0) CreateSpecialReward(*showing.specialGoodType, specialAmount);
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

// Creates the items that will fly out of the gift box, except for souvenirs and gate tickets.
void GiftBox::CreateGoods() {
    for (const GoodKind& kind : GoodKind::GetAll()) {   // gold, lives, power-ups and so on
        const int count = goods[kind.good];
        if (count < 1 || !kind.icon) continue;
        const bool isDuration = kind.group == GoodKind::Group::Time;   // for example, unlimited lives for 30 minutes
        if (isDuration) {
            CreateRewardItem(*kind.icon, 1).counter->SetDuration(std::chrono::minutes(count));
        } else {   // a large amount flies out as several items
            CreateItems(kind.good == GoodType::Gold ? SplitGold(count) : SplitCount(count), *kind.icon);
        }
    }
    // The golden ticket of the city pass, an event, isn't a good. So it is recognised by the ID of the gift.
    const auto* cityPass = GetPlayer().GetProgress().GetEvent<BattlePassSetting>().GetCurrentConfig();
    if (cityPass && goods.id == cityPass->goldenPassBundleId) CreateRewardItem(IconType::BattlePassTicket, 1);
    CreateProfilePictures();
    CreateTileSets();
}

// A gift can contain pictures for the player's profile, and frames for these pictures. If there are several, the box only shows the
// first picture and the first frame, but the player gets all of them.
void GiftBox::CreateProfilePictures() {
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
}

// A tile set is a look for the tiles of the game. Gifts can contain whole tile sets, and single pieces. When the player has
// collected all pieces of a tile set, they get it. Creates the items for both.
void GiftBox::CreateTileSets() {
    for (auto& [tileSetId, pieceCount] : goods.tileSetProgressStones) {
        // Many pieces fly out as several items. Each shows how many pieces it stands for.
        for (const int piecesOfItem : SplitCount(pieceCount)) CreateTile(tileSetId, piecesOfItem);
    }
    for (const int tileSetId : goods.tileSetIds) CreateTile(tileSetId, 1);
}

// Creates an item with the picture of a tile set. The picture may still have to be loaded, and then appears later.
void GiftBox::CreateTile(int tileSetId, int amount) {
    const FlyingItem tile = CreateRewardItem(IconType::TileSetTile, amount, tileSetId);
    const auto showPicture = [tile](const auto& picture) { tile.SetSprite(picture); };
    std::string name = GetConfiguration().GetTileSetName(tileSetId);
    // If the configuration doesn't contain this tile set any more, show the tiles with which the player will play next.
    if (name.empty()) name = GetConfiguration().GetTileSetNameOfNextLevel();
    RuntimeTileSetAddressable(name).GetIconAsync(showPicture, {}, assetRetries);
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

// Creates an item that will fly out of the gift box to a counter above the box. Items of the same kind share a counter, but each
// souvenir and each tile set has its own: `index` says which souvenir or tile set this item is.
GiftBox::FlyingItem GiftBox::CreateRewardItem(IconType type, int amount, int index) {
    InterfaceReward& item = Engine::SceneObject::Instantiate(iconTemplate, &rewardCollection->GetTransform());
    item.SetIconType(type);
    item.SetAmount(amount);
    item.GetTransform().SetAsFirstSibling();   // behind the items that fly out before
    item.SetActive(false);                     // hidden until it flies out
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

// Above the open gift box, there is a counter for each kind of good, for example a coin with "x50". Finds the counter of `good`, or
// returns null if the gift doesn't contain it.
Handle<InterfaceReward> GiftBox::FindCounter(GoodType good) const {
    const GoodKind* kind = GoodKind::Find(good);
    if (!kind || !kind->icon || !rewardCollection) return nullptr;   // rewardCollection is null until the box is opened
    // One good can be special. It has no counter, but floats above the box itself.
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

// Called by the animation of the gift box when the lid is open. Lets everything fly out, until it floats above the box. Souvenirs
// then fly on to another place on the screen, where the player collects them.
void GiftBox::ShowRewards() {
    if (!isOpen || !rewardCollection) return;   // the animation was played without a call of Open()
    AudioController::GetInstance().PlayAudio(giftType == GiftType::StreakEventFinal
                                                 ? SoundEffectType::Streakevent_FinalReward
                                                 : SoundEffectType::GiftOpening);
    CommandList flights;
    if (specialReward) flights.push_back(RaiseSpecialReward());
    const double start = specialReward ? startOfItemsAfterSpecial : startOfItems;
    for (int i = 0; i < std::ssize(flyingItems); ++i) flights.push_back(Fly(i, start));
    const auto notifyOwner = [this] {   // the popup that contains the box; the player can close it now
        if (const auto action = std::exchange(callback, nullptr)) action();
    };
    const auto moveSouvenirs = [this] { return MoveSouvenirsToSlots(); };   // called when everything floats above the box
    // Without Try(), an error during a flight would leave the player in a popup without working buttons.
    Commands::RunOn(Commands::Sequence(Commands::Try(Commands::Parallel(std::move(flights))), Commands::Do(notifyOwner),
                                       Commands::Defer(moveSouvenirs)),
                    *this);
}

// Lets an item fly out of the open gift box: first up, and then down to its counter, which floats above the box. The items start
// one after another. `number` is the item's place in this order. The first item starts after `start` seconds.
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

    // MoveToSeparateEase() moves the item along a curve, because it takes one ease for x, and another for y.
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

// Everything that the gift contains floats above the open box, side by side. Called when the souvenirs have flown from there to
// their slots elsewhere on the screen. Moves the other items closer together.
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
