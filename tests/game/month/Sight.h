#pragma once

#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Engine {
class Graphic;
}

namespace Corvex {

// What a player sees within some moments: each picture and text in view, with its place, colours and order. What moves, glows or
// counts by itself has a range of them.
class Sight {
public:
    void Look();   // after a frame
    int GetLooks() const { return looks; }

    std::vector<std::string> Compare(const Sight& anew) const;          // a line for each difference
    std::vector<std::string> FindStrangers(const Sight& before) const;   // where there was nothing at all, three names down the tree

private:
    static constexpr std::size_t traits = 9;   // left, bottom, right, top; red, green, blue, alpha; how much of it is filled

    struct Thing {
        std::string path;
        std::set<std::string> shows;   // one after another
        std::array<float, traits> least, most;
        int looks = 0, latest = 0, order = 0;   // in how many looks it was, in which last, and above how many others

        std::string Describe() const;
        float GetGap(const Thing& other, std::size_t trait) const;   // in what the eye can tell apart
        float GetDistance(const Thing& other) const;
        bool ShowsSame(const Thing& other) const;
        bool Covers(const Thing& other) const;
    };
    using Pairs = std::vector<std::pair<const Thing*, const Thing*>>;

    bool IsLasting(const Thing& thing) const { return thing.looks > looks / 2; }
    void Note(const Engine::Graphic& graphic, const std::string& shows, const std::array<float, traits>& now, int order);
    Pairs FindPairs(const Sight& anew, std::vector<std::string>& differences) const;

    std::map<const Engine::Graphic*, Thing> things;
    int looks = 0;
};

}  // namespace Corvex
