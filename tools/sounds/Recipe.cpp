#include "Recipe.h"

#include <pugixml.hpp>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <random>

namespace {

using Chord = std::vector<float>;   // pitches

// A value that changes evenly from the first note to the last.
struct Span {
    float from = 0, to = 0;
    float At(float share) const { return from + (to - from) * share; }
};

// Returns the parts between the separators, but no empty ones. Each character of `separators` is one.
std::vector<std::string> Split(const std::string& text, const std::string& separators) {
    std::vector<std::string> parts;
    std::size_t begin = text.find_first_not_of(separators);
    while (begin != std::string::npos) {
        const std::size_t end = std::min(text.find_first_of(separators, begin), text.size());
        parts.push_back(text.substr(begin, end - begin));
        begin = text.find_first_not_of(separators, end);
    }
    return parts;
}

void Require(bool isGood, const std::string& problem) {
    if (!isGood) throw std::runtime_error(problem);
}

float ReadNumber(const std::string& text) {
    char* end = nullptr;
    const float number = std::strtof(text.c_str(), &end);
    Require(!text.empty() && *end == '\0', '"' + text + "\" isn't a number");
    return number;
}

Span ReadSpan(const std::string& text) {
    const auto numbers = Split(text, " ");
    Require(numbers.size() == 1 || numbers.size() == 2, '"' + text + "\" must be one or two numbers");
    return {ReadNumber(numbers.front()), ReadNumber(numbers.back())};
}

// Reads a note such as "F#5", and returns its pitch in semitones.
float ReadPitch(const std::string& name) {
    constexpr std::string_view letters = "C D EF G A B";   // the position of each letter is its distance from C in semitones
    const auto semitones = letters.find(name[0]);
    Require(semitones != std::string_view::npos && name[0] != ' ', '"' + name + "\" isn't a note");
    const bool isSharp = name.size() > 1 && name[1] == '#';
    const bool isFlat = name.size() > 1 && name[1] == 'b';
    const float octave = ReadNumber(name.substr(isSharp || isFlat ? 2 : 1));
    return 12 * (octave + 1) + static_cast<float>(semitones) + (isSharp ? 1 : isFlat ? -1 : 0);
}

// Notes that start at the same time, and the number of steps for which they are held.
struct Step {
    Chord chord;
    int length = 1;
};

// Adds the steps of a score such as "D5+A5 - . D6". `readTone` returns the pitch of each tone.
template <class F>
void ReadSteps(const std::string& text, const F& readTone, std::vector<Step>& steps) {
    std::size_t lastNote = steps.size();   // "-" makes this note longer
    for (const std::string& word : Split(text, " |\n\t")) {
        steps.emplace_back();
        if (word == "-") {
            ++steps[lastNote].length;
        } else if (word != ".") {
            lastNote = steps.size() - 1;
            for (const std::string& tone : Split(word, "+")) steps.back().chord.push_back(readTone(tone));
        }
    }
}

void CheckAttributes(pugi::xml_node node, std::initializer_list<std::string_view> known) {
    for (const auto& each : node.attributes()) {
        Require(std::ranges::count(known, each.name()), "unknown attribute: " + std::string(each.name()));
    }
}

// The notes of one instrument.
struct Row {
    const Instrument* instrument;
    std::vector<Step> steps;
    std::size_t count;    // number of steps, including repetitions
    float start;          // in beats, like all times in a score
    Span every, level, pan;
    float glide;          // semitones by which the pitch changes during each note
    float loose;          // notes start up to this many seconds too early or too late
};

// Reads a sound's element, and turns the scores of its instruments into single notes.
class ScoreReader {
public:
    // Reads the whole sound into `recipe`. Without a tempo, a beat lasts one second.
    ScoreReader(pugi::xml_node sound, const Instruments& instruments)
        : instruments(instruments), random(std::hash<std::string>()(sound.attribute("name").value())) {
        CheckAttributes(sound, {"name", "on", "chords", "tempo", "loop", "room", "kind", "level"});
        if (const auto tempo = sound.attribute("tempo")) beat = 60 / tempo.as_float();
        ReadSteps(sound.attribute("chords").value(), ReadPitch, chords);
        recipe.name = sound.attribute("name").value();
        recipe.room = sound.attribute("room").as_float(0.15f);
        recipe.loop = sound.attribute("loop").as_float() * beat;
        recipe.kind = sound.attribute("kind").value();
        recipe.level = sound.attribute("level").as_float();
        for (const auto& part : sound.children()) {
            if (part.type() == pugi::node_element) Play(ReadRow(part));
        }
    }

    Recipe recipe;

private:
    // Reads the element of an instrument, with its notes and how they are played.
    Row ReadRow(pugi::xml_node part) const {
        CheckAttributes(part, {"notes", "figure", "every", "at", "until", "glide", "level", "pan", "loose"});
        const auto instrument = instruments.find(part.name());
        Require(instrument != instruments.end(), "unknown instrument: " + std::string(part.name()));
        Row row = {
            .instrument = &instrument->second,
            .steps = ReadRowSteps(part),
            .count = 0,
            .start = part.attribute("at").as_float(),
            .every = ReadSpan(part.attribute("every").as_string("0.3")),
            .level = ReadSpan(part.attribute("level").as_string("0")),
            .pan = ReadSpan(part.attribute("pan").as_string("0")),
            .glide = part.attribute("glide").as_float(),
            .loose = part.attribute("loose").as_float(),
        };
        Require(!row.steps.empty(), "the " + std::string(part.name()) + " has no notes");
        const auto until = part.attribute("until");
        // The time between two notes changes evenly, so the value in the middle is the average.
        row.count = until ? std::lround((until.as_float() - row.start) / row.every.At(0.5f)) : row.steps.size();
        return row;
    }

    // Reads the attribute `notes`, or plays the `figure` with each of the sound's chords.
    std::vector<Step> ReadRowSteps(pugi::xml_node part) const {
        std::vector<Step> steps;
        ReadSteps(part.attribute("notes").value(), ReadPitch, steps);
        for (const auto& [chord, length] : chords) {
            const auto readTone = [&chord](const std::string& number) {
                const auto index = static_cast<std::size_t>(ReadNumber(number)) - 1;
                return chord.at(index % chord.size()) + 12 * static_cast<float>(index / chord.size());
            };
            ReadSteps(part.attribute("figure").value(), readTone, steps);
        }
        return steps;
    }

    // Adds the notes of an instrument to the recipe. If `loose` is set, they vary a little in time and loudness.
    void Play(const Row& row) {
        float at = row.start;
        for (std::size_t i = 0; i < row.count; ++i) {
            const Step& step = row.steps[i % row.steps.size()];
            const float share = row.count > 1 ? static_cast<float>(i) / static_cast<float>(row.count - 1) : 0;
            const float every = row.every.At(share);
            for (const float pitch : step.chord) {
                recipe.notes.push_back({
                    .instrument = row.instrument,
                    .start = std::max(at * beat + Vary(row.loose), 0.0f),
                    .length = every * static_cast<float>(step.length) * beat,
                    .pitch = pitch,
                    .glide = row.glide,
                    .level = ToFactor(row.level.At(share) + Vary(row.loose > 0 ? 2 : 0)),
                    .pan = row.pan.At(share),
                });
            }
            at += every;
        }
    }

    static float ToFactor(float decibels) { return std::pow(10.0f, decibels / 20); }

    // Returns a random number between -by and by.
    float Vary(float by) { return by * (static_cast<float>(random()) / static_cast<float>(random.max()) * 2 - 1); }

    const Instruments& instruments;
    std::minstd_rand random;   // seeded with the sound's name, so that the result is always the same
    std::vector<Step> chords;
    float beat = 1;            // in seconds
};

// Reads an instrument's tones or noises, separated by semicolons. Each has its frequency, its level and its length. Noises also
// have a width. Frequencies are relative to the note, unless they end with "Hz".
std::vector<Partial> ReadPartials(const std::string& text, bool isNoise) {
    std::vector<Partial> partials;
    for (const auto& each : Split(text, ";")) {
        auto words = Split(each, " \n\t");
        Require(words.size() == (isNoise ? 4 : 3), '"' + each + "\" has too few numbers, or too many");
        Partial partial;
        partial.isFixed = words[0].ends_with("Hz");
        if (partial.isFixed) words[0].resize(words[0].size() - 2);
        partial.frequency = ReadNumber(words[0]);
        partial.level = ReadNumber(words[1]);
        partial.seconds = ReadNumber(words[2]);
        if (isNoise) partial.octaves = ReadNumber(words[3]);
        partials.push_back(partial);
    }
    return partials;
}

// Calls `read` for each element. Adds the file and the line to errors.
template <class F>
void ReadEach(const std::filesystem::path& path, const F& read) {
    std::ifstream file(path);
    const std::string content(std::istreambuf_iterator<char>(file), {});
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

// Each instrument is a mixture of tones and noises.
Instruments ReadInstruments(const std::filesystem::path& file) {
    Instruments instruments;
    ReadEach(file, [&](pugi::xml_node each) {
        Instrument instrument{.partials = ReadPartials(each.attribute("tones").value(), /*isNoise=*/false)};
        std::ranges::copy(ReadPartials(each.attribute("noises").value(), /*isNoise=*/true),
                          std::back_inserter(instrument.partials));
        instrument.attack = each.attribute("attack").as_float(instrument.attack);
        instrument.release = each.attribute("release").as_float(instrument.release);
        instruments.emplace(each.name(), instrument);
    });
    return instruments;
}

// Reads all sounds of a file. A sound with the attribute `on` becomes several recipes, which only differ in their pitch.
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
