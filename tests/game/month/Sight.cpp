#include "game/month/Sight.h"

#include <algorithm>
#include <set>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/DisplayList.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/text/Text.h"

namespace Corvex {

using Engine::Camera;
using Engine::Graphic;
using Engine::Rect;
using Engine::Vector2;

namespace {

constexpr std::string_view names[] = {"left", "bottom", "right", "top", "red", "green", "blue", "alpha", "filled"};
constexpr float tolerances[] = {2, 2, 2, 2, 0.03f, 0.03f, 0.03f, 0.05f, 0.02f};   // same order as `names`; the first four in pixels
constexpr float minAlpha = 0.02f;

const Camera* FindCamera(const Graphic& graphic) {
    const auto& cameras = Camera::GetAll();
    const auto shows = [&](const Camera* each) { return !each->target && (each->layers >> graphic.GetObject().GetLayer() & 1); };
    const auto found = std::find_if(cameras.rbegin(), cameras.rend(), shows);
    return found == cameras.rend() ? nullptr : *found;
}

Rect Project(const Camera& camera, Rect local, const Engine::Transform& place) {
    Vector2 min(1e9f), max(-1e9f);
    for (const Vector2 corner :
         {local.min, Vector2(local.GetMax().x, local.min.y), Vector2(local.min.x, local.GetMax().y), local.GetMax()}) {
        const Vector2 at = camera.WorldToScreen(place.GetToWorld() * Engine::Vector3(corner, 0));
        min = glm::min(min, at);
        max = glm::max(max, at);
    }
    return {min, max - min};
}

bool IsInView(const Camera& camera, Rect place, const Engine::DisplayList& list, int mask) {
    Vector2 min = glm::max(place.min, Vector2(0)), max = glm::min(place.GetMax(), Engine::Screen::GetSize());
    for (; mask >= 0; mask = list.GetMasks()[mask].outer) {
        const Engine::Transform& hole = list.GetMasks()[mask].mask->GetTransform();
        const Rect seen = Project(camera, hole.GetRect(), hole);
        min = glm::max(min, seen.min);
        max = glm::min(max, seen.GetMax());
    }
    return max.x - min.x >= 1 && max.y - min.y >= 1;
}

// Returns what the graphic shows. Empty for particles, and for objects that only take touches.
std::string Read(const Graphic& graphic) {
    std::string shows;
    if (const auto* text = dynamic_cast<const Engine::Text*>(&graphic)) {
        shows = text->GetText();
    } else if (const auto* image = dynamic_cast<const Engine::Image*>(&graphic)) {
        shows = image->GetSprite() ? image->GetSprite()->name : "plain";
    } else if (const auto* picture = dynamic_cast<const Engine::SpriteRenderer*>(&graphic)) {
        shows = picture->GetSprite() ? picture->GetSprite()->name : "";
    }
    const auto material = graphic.GetMaterial();
    const bool isPassing = material && material->GetShader() == "Shine";   // a light that sometimes runs over gold
    if (!shows.empty() && material && !isPassing) shows += " in " + material->GetShader();
    return shows;
}

float GetFilled(const Graphic& graphic) {
    const auto* image = dynamic_cast<const Engine::Image*>(&graphic);
    return image && image->kind == Engine::ImageKind::Filled ? image->GetFillAmount() : 1;
}

}  // namespace

std::vector<Seen> FindSeen() {
    std::vector<Seen> found;
    const Engine::DisplayList& list = Engine::DisplayList::Refresh();
    for (const auto& item : list.GetItems()) {
        const Graphic& graphic = *item.graphic;
        const float alpha = graphic.GetAlpha() * item.alpha;
        const Camera* camera = alpha < minAlpha ? nullptr : FindCamera(graphic);
        if (!camera) continue;
        const Rect place = Project(*camera, graphic.GetLocalBounds(), graphic.GetTransform());
        const std::string shows = IsInView(*camera, place, list, item.mask) ? Read(graphic) : "";
        if (!shows.empty()) found.push_back({graphic, shows, place, alpha});
    }
    return found;
}

void Sight::Look() {
    ++looks;
    int order = 0;
    for (const auto& [graphic, shows, place, alpha] : FindSeen()) {
        const Engine::Color color = graphic.GetColor();
        const Vector2 end = place.GetMax();
        Note(graphic, shows,
             {place.min.x, place.min.y, end.x, end.y, color.r, color.g, color.b, alpha, GetFilled(graphic)}, order++);
    }
}

void Sight::Note(const Graphic& graphic, const std::string& shows, const std::array<float, traits>& now, int order) {
    const auto [found, isNew] = things.try_emplace(&graphic);
    Thing& thing = found->second;
    if (isNew) thing = {.path = graphic.GetObject().GetPath(), .low = now, .high = now};
    thing.shows.insert(shows);
    thing.order = order;
    thing.latest = looks;
    ++thing.looks;
    for (std::size_t i = 0; i < traits; ++i) {
        thing.low[i] = std::min(thing.low[i], now[i]);
        thing.high[i] = std::max(thing.high[i], now[i]);
    }
}

std::string Sight::Thing::Describe() const {
    return fmt::format("{} {} at {:.0f} {:.0f} {:.0f} {:.0f}", path, shows, low[0], low[1], high[2], high[3]);
}

bool Sight::Thing::ShowsSame(const Thing& other) const {
    return std::ranges::any_of(shows, [&](const std::string& each) { return other.shows.contains(each); });
}

// Returns 0 if the trait keeps changing in one of the things, because its exact value is then random.
float Sight::Thing::GetGap(const Thing& other, std::size_t trait) const {
    const float motion = high[trait] - low[trait] + other.high[trait] - other.low[trait];
    if (motion > tolerances[trait]) return 0;
    return std::max({0.0f, low[trait] - other.high[trait], other.low[trait] - high[trait]}) / tolerances[trait];
}

// Returns how different the two things are. If one of them moves, GetGap() returns 0 for many others. So the plain difference is
// added with a tiny factor, to tell such things apart.
float Sight::Thing::GetDistance(const Thing& other) const {
    constexpr float slight = 1e-5f;   // too small to outweigh a gap
    float distance = ShowsSame(other) ? 0 : 50;
    for (std::size_t i = 0; i < traits; ++i) {
        distance += GetGap(other, i) + slight * (std::abs(low[i] - other.low[i]) + std::abs(high[i] - other.high[i]));
    }
    return distance;
}

bool Sight::Thing::Covers(const Thing& other) const {
    return low[0] < other.high[2] && other.low[0] < high[2] && low[1] < other.high[3] && other.low[1] < high[3];
}

// Pairs the things of both sights. If several things have the same path, as in lists, the most similar things belong together.
Sight::Pairs Sight::FindPairs(const Sight& other, std::vector<std::string>& differences) const {
    std::map<std::string_view, std::vector<const Thing*>> others;
    for (const auto& [graphic, thing] : other.things) others[thing.path].push_back(&thing);
    Pairs pairs;
    for (const auto& [graphic, thing] : things) {
        auto& candidates = others[thing.path];
        const auto best = std::ranges::min_element(candidates, {}, [&](const Thing* each) { return thing.GetDistance(*each); });
        if (best != candidates.end()) {
            pairs.emplace_back(&thing, *best);
            candidates.erase(best);
        } else if (IsLasting(thing)) {
            differences.push_back("only here: " + thing.Describe());
        }
    }
    for (const auto& [path, rest] : others) {
        for (const Thing* thing : rest) {
            if (other.IsLasting(*thing)) differences.push_back("only there: " + thing->Describe());
        }
    }
    std::ranges::sort(pairs, {}, [](const auto& each) { return each.first->order; });
    return pairs;
}

std::vector<std::string> Sight::FindNewThings(const Sight& before) const {
    const auto getPlace = [](const std::string& path) {
        std::size_t end = 0;
        for (int names = 0; names < 3 && end != path.npos; ++names) end = path.find('/', end + 1);
        return path.substr(0, end);
    };
    std::set<std::string> places;
    for (const auto& [graphic, thing] : before.things) places.insert(getPlace(thing.path));
    std::vector<std::string> found;
    for (const auto& [graphic, thing] : things) {
        if (IsLasting(thing) && !places.contains(getPlace(thing.path))) found.push_back(thing.Describe());
    }
    return found;
}

std::vector<std::string> Sight::Compare(const Sight& other) const {
    std::vector<std::string> differences;
    Pairs pairs = FindPairs(other, differences);
    for (const auto& [here, there] : pairs) {
        if (!IsLasting(*here) && !other.IsLasting(*there)) continue;   // both were visible only for a moment
        std::string what;
        if (!here->ShowsSame(*there)) what += fmt::format(" shows {} here, {} there;", here->shows, there->shows);
        for (std::size_t i = 0; i < traits; ++i) {
            if (here->GetGap(*there, i) <= 1) continue;
            what += fmt::format(" {} {:.2f} to {:.2f} here, {:.2f} to {:.2f} there;", names[i], here->low[i], here->high[i],
                                there->low[i], there->high[i]);
        }
        if (!what.empty()) differences.push_back(here->path + what);
    }
    // Only compare the drawing order of things whose path is unique. In lists, several things have the same path, and may have been
    // paired wrongly.
    std::map<std::string_view, int> counts;
    for (const auto& [here, there] : pairs) ++counts[here->path];
    std::erase_if(pairs, [&](const auto& each) {
        const auto& [here, there] = each;
        return counts[here->path] > 1 || here->latest != looks || there->latest != other.looks;
    });
    for (auto lower = pairs.begin(); lower != pairs.end(); ++lower) {
        for (auto upper = lower + 1; upper != pairs.end(); ++upper) {
            if (lower->second->order < upper->second->order || !lower->first->Covers(*upper->first)) continue;
            differences.push_back(fmt::format("{} lies over {} here, and below it there", upper->first->path, lower->first->path));
        }
    }
    return differences;
}

}  // namespace Corvex
