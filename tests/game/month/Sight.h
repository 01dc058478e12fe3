#pragma once

#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/graphics/Graphic.h"

namespace Corvex {

// A picture or a text that the player sees now.
struct Seen {
    const Engine::Graphic& graphic;
    std::string shows;   // the text, or the name of the picture
    Engine::Rect place;  // in pixels
    float alpha;
};
std::vector<Seen> FindSeen();   // from back to front

// Records what the player sees during some frames: each visible picture and text, with its place, color and drawing order. Values
// that change by themselves are recorded as a range.
class Sight {
public:
    void Look();   // adds what the current frame shows; call this after each frame
    int GetLooks() const { return looks; }

    // Returns a line for each difference. In these lines, "here" is this object, and "there" the other one.
    std::vector<std::string> Compare(const Sight& other) const;

    // Describes things at places where `before` has nothing. A place is given by the first three names of a path, for example
    // "Board/Tiles/TrunkLid".
    std::vector<std::string> FindNewThings(const Sight& before) const;

private:
    static constexpr std::size_t traits = 9;   // left, bottom, right, top, red, green, blue, alpha, fill amount

    struct Thing {
        std::string path;
        std::set<std::string> shows;   // all texts or pictures that the graphic has shown
        std::array<float, traits> low, high;
        // `looks` is the number of Look() calls that found the graphic. `latest` is the last of these calls. `order` is the
        // graphic's place in the drawing order.
        int looks = 0, latest = 0, order = 0;

        std::string Describe() const;
        float GetGap(const Thing& other, std::size_t trait) const;   // in units of the smallest visible difference
        float GetDistance(const Thing& other) const;
        bool ShowsSame(const Thing& other) const;
        bool Covers(const Thing& other) const;
    };
    using Pairs = std::vector<std::pair<const Thing*, const Thing*>>;

    bool IsLasting(const Thing& thing) const { return thing.looks > looks / 2; }
    void Note(const Engine::Graphic& graphic, const std::string& shows, const std::array<float, traits>& now, int order);
    Pairs FindPairs(const Sight& other, std::vector<std::string>& differences) const;

    std::map<const Engine::Graphic*, Thing> things;
    int looks = 0;
};

}  // namespace Corvex
