#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/words/WorldLevelIndex.h"

namespace Corvex {

struct IntArray {
    std::vector<int> array;
};
struct IntArrayArray {
    std::vector<IntArray> array;
};

// Parameters that are fixed for this edition of the game, from assets/settings/gameParameters.json.
struct GameParametersObject {
    std::uint32_t baseScore = 60;
    std::string rateMeLinkIOS, rateMeLinkAndroidGooglePlay, rateMeLinkAndroidAmazonAppstore;
    std::string briskLinksIOS, briskLinkAndroidGooglePlay, briskLinkAndroidAmazonAppstore;
    std::string legalLink;   // terms of service and privacy policy
    WorldLevelIndex pushPermissionRequestLevel;
    std::string privacyPage, termsPage, accountDataPage;
    std::string linkHost;            // host name of links that open the game
    std::string googleWebClientId;   // identifies the game for Google
    std::string appleRevokePage;     // page that revokes the game's access to the player's Apple account
    std::string selfieAchievement;   // the achievement's ID at the games service

    // The souvenirs that each level before the first gate of the first city ("paris") can give. Only used if the configuration has
    // no released cities.
    std::vector<IntArray> parisFirstGateFixedAcquiredCollectables;
    // Before that gate, a list determines the souvenirs, because the player is still learning the game. Each player gets one of
    // these lists. The list's first entry says which of the level's souvenirs the player gets for their first win, the second entry
    // is for the second win, and so on. After the last entry, the list starts again.
    std::vector<IntArrayArray> parisFirstGateFixedHitLists;
    int parisFirstGateSkippedSouvenirIndex = 0;   // the player only gets this souvenir in the last level before the gate

    const std::string& GetRateMeLink() const { return rateMeLinkAndroidGooglePlay; }
    const std::string& GetBriskLink() const { return briskLinkAndroidGooglePlay; }

    static GameParametersObject Load();
};

}  // namespace Corvex
