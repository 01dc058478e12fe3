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

}  // namespace

void MiniTournamentRacer::Describe(Engine::Fields& fields) {
    AUTHORED(fields, profilePicture, playerNameText, winsText, backpack, animator, truncateLength, minHeight, maxHeight, isPlayer);
}

// Shows the name and the picture of the boat's owner. Long names are cut off. Without a name, the boat stays as it is.
void MiniTournamentRacer::ShowOwner(const std::string& name, int pictureId) {
    if (name.empty()) return;
    // If `truncateLength` is 9, "Nightowl" stays whole, and "Nightowls" becomes "Nightow...". The dots don't count.
    const bool isLong = Engine::CountUtf16Units(name) >= truncateLength;
    playerNameText->SetPlainText(SplitIntoLines(isLong ? Engine::CutUtf16Units(name, truncateLength - 2) + "..." : name));
    const auto avatars = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
    // This may be the player's own boat. With `isOwn`, its picture can be their photo from Facebook.
    profilePicture->SetSprite(avatars->GetPlayerAvatar(pictureId, /*isOwn=*/true));
}

float MiniTournamentRacer::GetHeight(int winCount) const {
    const float share = static_cast<float>(winCount) / static_cast<float>(std::max(maxWins, 1));
    return std::lerp(minHeight, maxHeight, std::clamp(share, 0.0f, 1.0f));
}

// Places the boat where the player has last seen it, without an animation.
void MiniTournamentRacer::ResetPosition(int previousWins) {
    sailing.Stop();
    Engine::Transform& boat = *backpack;   // the template calls the boat so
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

// Moves the boat forward after new wins. The winner of the race sails across the finish, and then back to it.
Engine::Routine MiniTournamentRacer::Sail() {
    const auto moveBoat = [this](float height, double seconds) {   // `backpack` is the boat
        const Vector3 position = backpack->GetLocalPosition();
        return Commands::WaitTillFinished(
            Commands::MoveTo(backpack, Vector3(position.x, height, position.z), seconds, /*ease=*/{}, /*isLocalSpace=*/true));
    };
    constexpr float beyondFinish = 50;
    const float end = GetHeight(wins);
    co_await Engine::Seconds{0.5};
    animator->SetTrigger("progress");
    co_await Engine::Seconds{1.5};
    AudioController& audio = AudioController::GetInstance();
    // Several boats can sail at the same time, but the sound only plays once.
    if (audio.GetCurrentSoundEffect() == SoundEffectType::None) audio.PlayAudio(SoundEffectType::MiniTournament_CharacterMove);
    co_await moveBoat(wonRace ? end + beyondFinish : end, 0.5);
    winsText->SetText(std::to_string(GetShownWins()));
    if (!wonRace) co_return;
    if (onWin) onWin(isPlayer);
    if (isPlayer) audio.PlayAudio(SoundEffectType::MiniTournament_Winning);
    co_await Engine::Seconds{0.2};
    co_await moveBoat(end, 0.3);
}

}  // namespace Corvex
