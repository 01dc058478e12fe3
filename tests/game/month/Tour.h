#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "game/month/Sight.h"

namespace Corvex {

// A walk through the menu: what he sees on the map, on its pages and in the popups of the buttons beside it. Two games that have the
// same saved state show the same on it.
class Tour {
public:
    using Choose = std::function<bool(const std::string& place)>;   // whether he goes there; the map he always sees

    static bool Rest();                      // on the map, until nothing is new any more. False: he can't get there
    static void PutAway(double seconds);     // the phone

    explicit Tour(const Choose& choose);

    // A line for each thing that he sees here and not there, or otherwise. What the other game merely has earlier is none.
    std::vector<std::string> Compare(const Tour& anew) const;

private:
    struct Stop {
        std::string name, popups;
        Sight sight;
    };

    void See(std::string name, double pause);
    void SeePages(const Choose& choose);
    void SeePopups(const Choose& choose);

    std::vector<Stop> stops;
    std::map<std::string, std::string> saved;
};

}  // namespace Corvex
