#include "Recipe.h"

#include <pugixml.hpp>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <random>
#include <sstream>

namespace {

using Chord = std::vector<float>;   // pitches

struct Span {
    float from = 0, to = 0;
    float At(float share) const { return from + (to - from) * share; }
};

std::vector<std::string> Split(const std::string& text, const std::string& separators) {
    std::vector<std::string> parts;
    for (std::size_t at = 0; (at = text.find_first_not_of(separators, at)) != std::string::npos;) {
        const auto end = std::min(text.find_first_of(separators, at), text.size());
        parts.push_back(text.substr(at, end - at));
        at = end;
    }
    return parts;
}

float ReadNumber(const std::string& text) {
    std::size_t end = 0;
    float number = 0;
    try {
        number = std::stof(text, &end);
    } catch (const std::logic_error&) {
    }
    if (end == 0 || end != text.size()) throw std::runtime_error('"' + text + "\" is no number");
    return number;
}

Span ReadSpan(const std::string& text) {
    const auto numbers = Split(text, " ");
    if (numbers.empty() || numbers.size() > 2) throw std::runtime_error('"' + text + "\" is neither one number nor two");
    return {ReadNumber(numbers.front()), ReadNumber(numbers.back())};
}

float ReadPitch(const std::string& name) {   // "F#5"
    constexpr std::string_view letters = "C D EF G A B";
    const auto letter = letters.find(name[0]);
    const std::size_t sign = name.size() > 1 && (name[1] == '#' || name[1] == 'b');
    if (letter == std::string_view::npos || name[0] == ' ') throw std::runtime_error('"' + name + "\" is no note");
    const float shift = !sign ? 0 : name[1] == '#' ? 1 : -1;
    return 12 * (ReadNumber(name.substr(1 + sign)) + 1) + static_cast<float>(letter) + shift;
}

Chord ReadChord(const std::string& text) {
    Chord chord;
    for (const auto& name : Split(text, "+")) chord.push_back(ReadPitch(name));
    return chord;
}

// One step of a row. A rest sounds nothing; one that is held on prolongs the step before.
struct Step {
    Chord chord;
    bool isHeldOn = false;
};

std::vector<Step> ReadNotes(const std::string& text) {
    std::vector<Step> steps;
    for (const auto& word : Split(text, " |\n\t")) {
        steps.push_back({word == "." || word == "-" ? Chord() : ReadChord(word), word == "-"});
    }
    return steps;
}

std::vector<Step> BreakChords(const std::vector<Chord>& chords, const std::string& figure) {
    std::vector<Step> steps;
    for (const Chord& chord : chords) {
        for (const auto& word : Split(figure, " |\n\t")) {
            Step step{.isHeldOn = word == "-"};
            for (const auto& tone : word == "." || word == "-" ? std::vector<std::string>() : Split(word, "+")) {
                const auto index = static_cast<std::size_t>(ReadNumber(tone)) - 1;
                step.chord.push_back(chord.at(index % chord.size()) + 12 * static_cast<float>(index / chord.size()));
            }
            steps.push_back(step);
        }
    }
    return steps;
}

class ScoreReader {
public:
    ScoreReader(pugi::xml_node sound, const Instruments& instruments)
        : instruments(instruments), random(std::hash<std::string>()(sound.attribute("name").value())) {
        Check(sound, {"name", "on", "chords", "tempo", "loop", "room", "level"});
        if (const auto tempo = sound.attribute("tempo")) beat = 60 / tempo.as_float();
        for (const auto& chord : Split(sound.attribute("chords").value(), " |\n\t")) chords.push_back(ReadChord(chord));
        recipe = {.name = sound.attribute("name").value(),
                  .room = sound.attribute("room").as_float(0.15f),
                  .loop = sound.attribute("loop").as_float() * beat,
                  .level = sound.attribute("level").as_float()};
        for (const auto& part : sound.children()) {
            if (part.type() == pugi::node_element) Read(part);
        }
    }

    Recipe recipe;

private:
    static void Check(pugi::xml_node node, std::initializer_list<std::string_view> known) {
        for (const auto& each : node.attributes()) {
            if (!std::ranges::count(known, each.name())) throw std::runtime_error("nothing reads " + std::string(each.name()));
        }
    }

    float Vary(float by) { return by * (static_cast<float>(random()) / static_cast<float>(random.max()) * 2 - 1); }

    void Read(pugi::xml_node part) {
        Check(part, {"notes", "figure", "every", "at", "until", "octave", "glide", "level", "pan", "loose"});
        const auto instrument = instruments.find(part.name());
        if (instrument == instruments.end()) throw std::runtime_error("nobody plays the " + std::string(part.name()));

        const auto figure = part.attribute("figure");
        const auto steps = figure ? BreakChords(chords, figure.value()) : ReadNotes(part.attribute("notes").value());
        if (steps.empty()) throw std::runtime_error("the " + std::string(part.name()) + " has no notes");
        const Span every = ReadSpan(part.attribute("every").as_string("0.3"));
        const Span level = ReadSpan(part.attribute("level").as_string("0"));
        const Span pan = ReadSpan(part.attribute("pan").as_string("0"));
        const float loose = part.attribute("loose").as_float(), start = part.attribute("at").as_float();
        const float until = part.attribute("until").as_float();
        const float average = (every.from + every.to) / 2;
        const auto count = until > 0 ? static_cast<std::size_t>(std::lround((until - start) / average)) : steps.size();

        std::size_t sounding = 0;   // notes of the latest step
        float at = start;
        for (std::size_t i = 0; i < count; ++i) {
            const Step& step = steps[i % steps.size()];
            const float share = count > 1 ? static_cast<float>(i) / static_cast<float>(count - 1) : 0;
            const float length = every.At(share) * beat;
            if (step.isHeldOn) {
                for (std::size_t back = 1; back <= sounding; ++back) recipe.notes[recipe.notes.size() - back].length += length;
            } else {
                sounding = step.chord.size();
            }
            for (const float pitch : step.chord) {
                recipe.notes.push_back({.instrument = &instrument->second,
                                        .start = std::max(at * beat + Vary(loose), 0.0f),
                                        .length = length,
                                        .pitch = pitch + 12 * part.attribute("octave").as_float(),
                                        .glide = part.attribute("glide").as_float(),
                                        .level = std::pow(10.0f, (level.At(share) + Vary(loose > 0 ? 2 : 0)) / 20),
                                        .pan = pan.At(share)});
            }
            at += every.At(share);
        }
    }

    const Instruments& instruments;
    std::minstd_rand random;   // the same sound each time
    std::vector<Chord> chords;
    float beat = 1;            // seconds
};

std::vector<Partial> ReadPartials(const std::string& text, bool isNoise) {
    std::vector<Partial> partials;
    for (const auto& each : Split(text, ";")) {
        auto words = Split(each, " \n\t");
        if (words.size() != (isNoise ? 4 : 3)) throw std::runtime_error('"' + each + "\" has too few numbers, or too many");
        Partial partial;
        if ((partial.isFixed = words[0].ends_with("Hz"))) words[0].resize(words[0].size() - 2);
        partial.frequency = ReadNumber(words[0]);
        partial.level = ReadNumber(words[1]);
        partial.seconds = ReadNumber(words[2]);
        if (isNoise) partial.octaves = ReadNumber(words[3]);
        partials.push_back(partial);
    }
    return partials;
}

// Calls `read` for each element, and tells an error with its place.
template <class F>
void ReadEach(const std::filesystem::path& path, const F& read) {
    std::stringstream text;
    text << std::ifstream(path).rdbuf();
    const std::string content = text.str();
    const auto fail = [&](std::ptrdiff_t offset, const std::string& problem) {
        const auto line = 1 + std::count(content.begin(), content.begin() + offset, '\n');
        throw std::runtime_error(path.string() + ':' + std::to_string(line) + ": " + problem);
    };
    pugi::xml_document document;
    const auto parsed = document.load_buffer(content.data(), content.size());
    if (!parsed) fail(parsed.offset, parsed.description());
    for (const auto& each : document.document_element().children()) {
        if (each.type() != pugi::node_element) continue;
        try {
            read(each);
        } catch (const std::exception& error) {
            fail(each.offset_debug(), error.what());
        }
    }
}

}  // namespace

Instruments ReadInstruments(const std::filesystem::path& file) {
    Instruments instruments;
    ReadEach(file, [&](pugi::xml_node each) {
        Instrument instrument{.partials = ReadPartials(each.attribute("tones").value(), false)};
        std::ranges::copy(ReadPartials(each.attribute("noises").value(), true), std::back_inserter(instrument.partials));
        instrument.attack = each.attribute("attack").as_float(instrument.attack);
        instrument.release = each.attribute("release").as_float(instrument.release);
        instruments.emplace(each.name(), instrument);
    });
    return instruments;
}

std::vector<Recipe> ReadRecipes(const std::filesystem::path& file, const Instruments& instruments) {
    std::vector<Recipe> recipes;
    ReadEach(file, [&](pugi::xml_node each) {
        Recipe recipe = ScoreReader(each, instruments).recipe;
        recipe.name = file.stem().string() + '/' + recipe.name;
        const auto keys = Split(each.attribute("on").value(), " ");
        if (keys.empty()) recipes.push_back(recipe);
        for (std::size_t i = 0; i < keys.size(); ++i) {
            Recipe& moved = recipes.emplace_back(recipe);
            moved.name += '_' + std::to_string(i + 1);
            for (Note& note : moved.notes) note.pitch += ReadPitch(keys[i]) - ReadPitch(keys[0]);
        }
    });
    return recipes;
}
