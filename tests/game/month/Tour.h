#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "game/month/Sight.h"

namespace Corvex {

// Opens the pages of the menu and the popups of the buttons on the map, and records what they show. Two games with the same saved
// state must show the same.
class Tour {
public:
    using Choose = std::function<bool(const std::string& place)>;   // returns true for places to visit; the map is always visited

    static bool CloseNews();                 // returns to the map, and closes everything that opens there; false if that fails
    static void PutAway(double seconds);     // leaves the game, and resumes it after this time

    explicit Tour(const Choose& choose);

    // Returns a line for each difference. In these lines, "here" is this tour, and "there" the tour of the restarted game. If the
    // saved states differ, only reports things on the map that the restarted game lacks.
    std::vector<std::string> Compare(const Tour& restarted) const;

private:
    struct Stop {
        std::string name, popups;
        Sight sight;
    };

    void See(std::string name, double pause);
    void SeePages(const Choose& choose);
    void SeePopups(const Choose& choose);

    std::vector<Stop> stops;
    std::map<std::string, std::string> saved;   // the saved state at the beginning of the tour
};

}  // namespace Corvex
