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
constexpr float tolerances[] = {2, 2, 2, 2, 0.03f, 0.03f, 0.03f, 0.05f, 0.02f};   // pixels, shares
constexpr float faintest = 0.02f;

const Camera* FindCamera(const Graphic& graphic) {
    const auto& cameras = Camera::GetAll();
    const auto shows = [&](const Camera* each) { return !each->target && (each->layers >> graphic.GetObject().GetLayer() & 1); };
    const auto found = std::find_if(cameras.rbegin(), cameras.rend(), shows);
    return found == cameras.rend() ? nullptr : *found;
}

Rect Project(const Camera& camera, Rect local, const Engine::Transform& place) {
    Vector2 min(1e9f), max(-1e9f);
    for (const Vector2 corner : {local.min, Vector2(local.GetMax().x, local.min.y), Vector2(local.min.x, local.GetMax().y), local.GetMax()}) {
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

// Nothing: particles, and what only takes touches.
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
    const bool isPassing = material && material->GetShader() == "Shine";   // the light that runs over gold now and then
    if (!shows.empty() && material && !isPassing) shows += " in " + material->GetShader();
    return shows;
}

float GetFilled(const Graphic& graphic) {
    const auto* image = dynamic_cast<const Engine::Image*>(&graphic);
    return image && image->kind == Engine::ImageKind::Filled ? image->GetFillAmount() : 1;
}

}  // namespace

void Sight::Look() {
    ++looks;
    int order = 0;
    const Engine::DisplayList& list = Engine::DisplayList::Refresh();
    for (const auto& item : list.GetItems()) {
        const Graphic& graphic = *item.graphic;
        const Engine::Color color = graphic.GetColor();
        const float alpha = color.a * item.alpha;
        const Camera* camera = alpha < faintest ? nullptr : FindCamera(graphic);
        if (!camera) continue;
        const Rect place = Project(*camera, graphic.GetLocalBounds(), graphic.GetTransform());
        const std::string shows = IsInView(*camera, place, list, item.mask) ? Read(graphic) : "";
        if (shows.empty()) continue;
        const Vector2 end = place.GetMax();
        Note(graphic, shows, {place.min.x, place.min.y, end.x, end.y, color.r, color.g, color.b, alpha, GetFilled(graphic)}, order++);
    }
}

void Sight::Note(const Graphic& graphic, const std::string& shows, const std::array<float, traits>& now, int order) {
    const auto [found, isNew] = things.try_emplace(&graphic);
    Thing& thing = found->second;
    if (isNew) thing = {.path = graphic.GetObject().GetPath(), .least = now, .most = now};
    thing.shows.insert(shows);
    thing.order = order;
    thing.latest = looks;
    ++thing.looks;
    for (std::size_t i = 0; i < traits; ++i) {
        thing.least[i] = std::min(thing.least[i], now[i]);
        thing.most[i] = std::max(thing.most[i], now[i]);
    }
}

std::string Sight::Thing::Describe() const {
    return fmt::format("{} {} at {:.0f} {:.0f} {:.0f} {:.0f}", path, shows, least[0], least[1], most[2], most[3]);
}

bool Sight::Thing::ShowsSame(const Thing& other) const {
    return std::ranges::any_of(shows, [&](const std::string& each) { return other.shows.contains(each); });
}

// What moves was seen by chance where it was.
float Sight::Thing::GetGap(const Thing& other, std::size_t trait) const {
    const float motion = most[trait] - least[trait] + other.most[trait] - other.least[trait];
    if (motion > tolerances[trait]) return 0;
    return std::max({0.0f, least[trait] - other.most[trait], other.least[trait] - most[trait]}) / tolerances[trait];
}

// Whatever moves fits many others: of those, the nearest is meant.
float Sight::Thing::GetDistance(const Thing& other) const {
    constexpr float slight = 1e-5f;   // less than any gap
    float distance = ShowsSame(other) ? 0 : 50;
    for (std::size_t i = 0; i < traits; ++i) {
        distance += GetGap(other, i) + slight * (std::abs(least[i] - other.least[i]) + std::abs(most[i] - other.most[i]));
    }
    return distance;
}

bool Sight::Thing::Covers(const Thing& other) const {
    return least[0] < other.most[2] && other.least[0] < most[2] && least[1] < other.most[3] && other.least[1] < most[3];
}

// Lists have many things with the same path: the most similar ones belong together.
Sight::Pairs Sight::FindPairs(const Sight& anew, std::vector<std::string>& differences) const {
    std::map<std::string_view, std::vector<const Thing*>> others;
    for (const auto& [graphic, thing] : anew.things) others[thing.path].push_back(&thing);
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
            if (anew.IsLasting(*thing)) differences.push_back("only anew: " + thing->Describe());
        }
    }
    std::ranges::sort(pairs, {}, [](const auto& each) { return each.first->order; });
    return pairs;
}

std::vector<std::string> Sight::FindStrangers(const Sight& before) const {
    const auto getPlace = [](const std::string& path) {
        std::size_t end = 0;
        for (int names = 0; names < 3 && end != path.npos; ++names) end = path.find('/', end + 1);
        return path.substr(0, end);
    };
    std::set<std::string> places;
    for (const auto& [graphic, thing] : before.things) places.insert(getPlace(thing.path));
    std::vector<std::string> strangers;
    for (const auto& [graphic, thing] : things) {
        if (IsLasting(thing) && !places.contains(getPlace(thing.path))) strangers.push_back(thing.Describe());
    }
    return strangers;
}

std::vector<std::string> Sight::Compare(const Sight& anew) const {
    std::vector<std::string> differences;
    Pairs pairs = FindPairs(anew, differences);
    for (const auto& [here, there] : pairs) {
        if (!IsLasting(*here) && !anew.IsLasting(*there)) continue;   // a light that has flitted by
        std::string what;
        if (!here->ShowsSame(*there)) what += fmt::format(" shows {}, anew {};", here->shows, there->shows);
        for (std::size_t i = 0; i < traits; ++i) {
            if (here->GetGap(*there, i) <= 1) continue;
            what += fmt::format(" {} {:.2f} to {:.2f}, anew {:.2f} to {:.2f};", names[i], here->least[i], here->most[i], there->least[i],
                                there->most[i]);
        }
        if (!what.empty()) differences.push_back(here->path + what);
    }
    std::map<std::string_view, int> counts;   // of two that have the same name, either may be the other's neighbour
    for (const auto& [here, there] : pairs) ++counts[here->path];
    std::erase_if(pairs, [&](const auto& each) {
        const auto& [here, there] = each;
        return counts[here->path] > 1 || here->latest != looks || there->latest != anew.looks;
    });
    for (auto lower = pairs.begin(); lower != pairs.end(); ++lower) {
        for (auto upper = lower + 1; upper != pairs.end(); ++upper) {
            if (lower->second->order < upper->second->order || !lower->first->Covers(*upper->first)) continue;
            differences.push_back(fmt::format("{} lies over {}, anew below", upper->first->path, lower->first->path));
        }
    }
    return differences;
}

}  // namespace Corvex
