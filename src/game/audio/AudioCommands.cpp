#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"

namespace CommandLibrary {

CommandDelegate Commands::PlayAudio(Corvex::SoundEffectType type, float pitch, int index, float volume, float time) {
    return Do([=] { Corvex::AudioController::GetInstance().PlayAudio(type, pitch, index, volume, time); });
}
CommandDelegate Commands::PlayRandomAudio(Corvex::SoundEffectType type, float pitch, float volume) {
    return Do([=] { Corvex::AudioController::GetInstance().PlayRandomAudio(type, pitch, volume); });
}

}  // namespace CommandLibrary
