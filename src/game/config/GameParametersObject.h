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

// What is fixed for this edition of the game: assets/settings/gameParameters.json.
struct GameParametersObject {
    std::uint32_t baseScore = 60;
    std::string rateMeLinkIOS, rateMeLinkAndroidGooglePlay, rateMeLinkAndroidAmazonAppstore;
    std::string briskLinksIOS, briskLinkAndroidGooglePlay, briskLinkAndroidAmazonAppstore;
    std::string legalLink;   // terms and privacy
    WorldLevelIndex pushPermissionRequestLevel;
    std::string privacyPage, termsPage, accountDataPage;
    std::string linkHost;            // of links into the game
    std::string googleWebClientId;   // by which Google knows it
    std::string appleRevokePage;     // ends what Apple has granted it
    std::string selfieAchievement;   // its id at the games service

    // The first gate of the first city is guided: what its levels can give, and one of several lists of what they do
    // give.
    std::vector<IntArray> parisFirstGateFixedAcquiredCollectables;
    std::vector<IntArrayArray> parisFirstGateFixedHitLists;
    int parisFirstGateSkippedSouvenirIndex = 0;

    const std::string& GetRateMeLink() const { return rateMeLinkAndroidGooglePlay; }
    const std::string& GetBriskLink() const { return briskLinkAndroidGooglePlay; }

    static GameParametersObject Load();
};

}  // namespace Corvex
