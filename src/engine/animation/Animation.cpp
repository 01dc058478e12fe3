#include "engine/animation/Animation.h"

#include <pugixml.hpp>

#include <algorithm>
#include <map>

#include "engine/core/Log.h"
#include "engine/platform/Resources.h"

namespace Engine {
namespace {

std::string_view Trim(std::string_view text) {
    const auto begin = text.find_first_not_of(" \n\t"), end = text.find_last_not_of(" \n\t");
    return begin == std::string_view::npos ? std::string_view() : text.substr(begin, end - begin + 1);
}

// "0.25 1.08 1.08 linear": a time, then numbers and perhaps a way, or any text.
void ReadKey(std::string_view text, std::vector<std::vector<Curve::Key>>& numbers, Animation::Track& track) {
    const auto space = std::min(text.find(' '), text.size());
    float time = 0;
    ReadNumbers(text.substr(0, space), &time, 1);
    std::string_view rest = Trim(text.substr(space));

    auto way = Curve::Key::Way::Smooth;
    std::string_view values = rest;
    for (auto [word, meant] : {std::pair("linear", Curve::Key::Way::Linear), std::pair("step", Curve::Key::Way::Step)}) {
        if (!rest.ends_with(word)) continue;
        way = meant;
        values = Trim(rest.substr(0, rest.size() - std::string_view(word).size()));
    }
    float parts[4];
    for (int count = 4; count > 0; --count) {
        if (!ReadNumbers(values, parts, count)) continue;
        if (count == 3 && std::ranges::count(values, ' ') < 2) continue;   // two numbers pass as three
        numbers.resize(std::max<std::size_t>(numbers.size(), count));
        for (int i = 0; i < count; ++i) numbers[i].push_back({time, parts[i], way});
        return;
    }
    track.texts.emplace_back(time, rest);
}

Animation::Track ReadTrack(const pugi::xml_node& element) {
    Animation::Track track;
    track.target = element.attribute("target").value();
    track.field = element.attribute("field").value();

    constexpr std::string_view parts[] = {"x", "y", "z", "w", "r", "g", "b", "a"};
    if (const auto dot = track.field.rfind('.'); dot != std::string::npos) {
        const auto part = std::ranges::find(parts, std::string_view(track.field).substr(dot + 1));
        if (part != std::end(parts)) {
            track.part = static_cast<int>(part - parts) % 4;
            track.field.resize(dot);
        }
    }
    if (const auto dot = track.field.find('.'); dot != std::string::npos) {
        track.component = track.field.substr(0, dot);
        track.field.erase(0, dot + 1);
    }

    std::vector<std::vector<Curve::Key>> numbers;
    for (std::string_view rest = element.attribute("keys").value(); !rest.empty();) {
        const auto end = std::min(rest.find(';'), rest.size());
        if (const auto key = Trim(rest.substr(0, end)); !key.empty()) ReadKey(key, numbers, track);
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    for (auto& keys : numbers) track.curves.emplace_back(std::move(keys));
    return track;
}

Animation::Clip ReadClip(const pugi::xml_node& element) {
    Animation::Clip clip;
    clip.name = element.attribute("name").value();
    clip.loops = element.attribute("loops").as_bool();
    for (const auto& track : element.children("track")) {
        clip.tracks.push_back(ReadTrack(track));
        for (const auto& curve : clip.tracks.back().curves) clip.length = std::max(clip.length, curve.GetDuration());
        for (const auto& [time, text] : clip.tracks.back().texts) clip.length = std::max(clip.length, time);
    }
    for (const auto& event : element.children("event")) {
        clip.events.push_back({event.attribute("at").as_float(), event.attribute("call").value(), event.attribute("argument").value()});
        clip.length = std::max(clip.length, clip.events.back().at);
    }
    std::ranges::sort(clip.events, {}, &Animation::ClipEvent::at);
    clip.length = element.attribute("length").as_float(clip.length);
    return clip;
}

}  // namespace

const Animation::State* Animation::FindState(std::string_view name) const {
    const auto found = std::ranges::find(states, name, &State::name);
    return found == states.end() ? nullptr : &*found;
}

const Animation::Clip* Animation::FindClip(std::string_view name) const {
    const auto found = std::ranges::find(clips, name, &Clip::name);
    return found == clips.end() ? nullptr : &*found;
}

std::shared_ptr<const Animation> Animation::Parse(const std::string& text, const std::string& path) {
    auto animation = std::make_shared<Animation>();
    pugi::xml_document document;
    if (const auto result = document.load_buffer(text.data(), text.size()); !result) {
        const auto line = 1 + std::count(text.begin(), text.begin() + result.offset, '\n');
        Log::Error("{}:{}: {}", path, line, result.description());
        return animation;
    }
    const auto root = document.document_element();
    for (const auto& element : root.children("clip")) animation->clips.push_back(ReadClip(element));
    for (const auto& element : root.children("state")) {
        const std::string name = element.attribute("name").value();
        animation->states.push_back({name, element.attribute("clip").as_string(name.c_str()), element.attribute("speed").as_float(1)});
    }
    for (auto& clip : animation->clips) {   // a clip that no state plays is a state of its own
        if (std::ranges::find(animation->states, clip.name, &State::clip) == animation->states.end()) {
            animation->states.push_back({clip.name, clip.name, 1});
        }
    }
    for (const auto& element : root.children("change")) {
        std::string on = element.attribute("on").value();
        const bool isDown = on.starts_with('!');
        if (isDown) on.erase(0, 1);
        animation->changes.push_back({element.attribute("from").as_string("*"), element.attribute("to").value(), on, isDown,
                                      element.attribute("seconds").as_float()});
        if (!animation->FindState(animation->changes.back().to)) {
            Log::Error("{}: there is no state {}", path, animation->changes.back().to);
        }
    }
    return animation;
}

std::shared_ptr<const Animation> Animation::Find(const std::string& name) {
    static std::map<std::string, std::shared_ptr<const Animation>> loaded;
    const auto [known, isNew] = loaded.try_emplace(name);
    if (isNew) {
        const std::string path = "animations/" + name + ".xml";
        if (const auto text = Resources::ReadText(path)) {
            known->second = Parse(*text, path);
        } else {
            Log::Error("{} is missing", path);
        }
    }
    return known->second;
}

}  // namespace Engine
