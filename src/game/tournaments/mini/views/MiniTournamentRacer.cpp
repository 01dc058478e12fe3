#include "game/tournaments/mini/views/MiniTournamentRacer.h"

#include "engine/core/Encoding.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/content/AddressableManager.h"
#include "game/content/AvatarsProvider.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

using CommandLibrary::Commands;
using Engine::Vector3;

REGISTER_COMPONENT(MiniTournamentRacer)

namespace {

// Splits a long name such as "CherryBlossom" into two lines, at the start of the word that is closest to the middle.
std::string SplitIntoLines(std::string name) {
    constexpr int maxLineLength = 9;
    const int length = static_cast<int>(name.size());
    if (length <= maxLineLength) return name;
    const auto getDistanceToMiddle = [=](int position) { return std::abs(2 * position - length); };
    int lineBreak = 0;
    for (int i = 1; i < length; ++i) {
        const bool startsWord =
            std::islower(static_cast<unsigned char>(name[i - 1])) && std::isupper(static_cast<unsigned char>(name[i]));
        if (startsWord && getDistanceToMiddle(i) < getDistanceToMiddle(lineBreak)) lineBreak = i;
    }
    if (lineBreak > 0) name.insert(lineBreak, "\n");
    return name;
}

// Shortens names that have this number of characters or more. With 9, "CherryBlossom" becomes "CherryB...".
std::string ShortenIfLong(const std::string& name, int tooLong) {
    if (Engine::CountUtf16Units(name) < tooLong) return name;
    return Engine::CutUtf16Units(name, tooLong - 2) + "...";
}

}  // namespace

void MiniTournamentRacer::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, profilePicture, playerNameText, winsText, backpack, animator, truncateLength, minHeight, maxHeight,
                isPlayer);
}

// In the boat race, each boat shows the name and the picture of its owner: the player, or an invented opponent.
void MiniTournamentRacer::ShowOwner(const std::string& name, int pictureId) {
    if (name.empty()) return;
    playerNameText->SetPlainText(SplitIntoLines(ShortenIfLong(name, truncateLength)));
    const auto avatars = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
    // With `isOwn`, the player's picture can be their photo from Facebook. It changes nothing for opponents, who have no photos.
    profilePicture->SetSprite(avatars->GetPlayerAvatar(pictureId, /*isOwn=*/true));
}

float MiniTournamentRacer::GetHeight(int winCount) const {
    const float share = static_cast<float>(winCount) / static_cast<float>(std::max(maxWins, 1));
    return std::lerp(minHeight, maxHeight, std::clamp(share, 0.0f, 1.0f));
}

// Places the boat where the player has last seen it, without an animation.
void MiniTournamentRacer::ResetPosition(int previousWins) {
    sailing.Stop();
    Engine::Transform& boat = *backpack;   // templates call the boat `backpack`
    const Vector3 position = boat.GetLocalPosition();
    boat.SetLocalPosition({position.x, GetHeight(previousWins), position.z});
    winsText->SetText(std::to_string(std::min(previousWins, maxWins)));
    wonRace = false;
    animator->Rewind();
}

void MiniTournamentRacer::AnimateFrom(int previousWins) {
    if (previousWins == GetShownWins()) return;
    sailing.Stop();
    sailing = StartRoutine(Sail());
}

Engine::Routine MiniTournamentRacer::MoveBoat(float height, double seconds) {
    Engine::Transform& boat = *backpack;   // templates call the boat `backpack`
    const Vector3 position = boat.GetLocalPosition();
    return Commands::WaitTillFinished(
        Commands::MoveTo(boat, Vector3(position.x, height, position.z), seconds, /*ease=*/{}, /*isLocalSpace=*/true));
}

// In the boat race, each level that the owner of a boat wins moves the boat up, towards the finish. The winner sails a little too
// far, and then returns to the finish.
Engine::Routine MiniTournamentRacer::Sail() {
    constexpr float beyondFinish = 50;
    const float newHeight = GetHeight(wins);
    co_await Engine::Seconds{0.5};
    animator->SetTrigger("progress");
    co_await Engine::Seconds{1.5};
    AudioController& audio = AudioController::GetInstance();
    const bool isQuiet = audio.GetCurrentSoundEffect() == SoundEffectType::None;   // false if another boat plays the sound
    if (isQuiet) audio.PlayAudio(SoundEffectType::MiniTournament_CharacterMove);
    co_await MoveBoat(wonRace ? newHeight + beyondFinish : newHeight, 0.5);
    if (wonRace) {
        if (onWin) onWin(isPlayer);   // celebrates the winner
        co_await Engine::Seconds{0.2};
        co_await MoveBoat(newHeight, 0.3);
    }
    winsText->SetText(std::to_string(GetShownWins()));   // at most the number that the race needs
    if (wonRace && isPlayer) audio.PlayAudio(SoundEffectType::MiniTournament_Winning);
}

}  // namespace Corvex
