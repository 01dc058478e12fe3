// Creates sound files from the recipes in assets/sounds:
//
//     sounds RECIPE_FOLDER OUTPUT_FOLDER
//
// Recipe.h describes the format. Each recipe file becomes a folder of clips. The instruments are defined in
// instruments.xml.
#include <sndfile.h>

#include <atomic>
#include <cstdio>
#include <future>
#include <thread>

#include "Master.h"
#include "Recipe.h"
#include "Synth.h"

namespace {

namespace fs = std::filesystem;

// Opus makes long music five times smaller. Other sounds use FLAC, because they must start without a delay.
void Write(const fs::path& folder, const std::string& name, const Samples& samples) {
    const bool isMusic = name.starts_with("music/");
    const fs::path path = folder / (name + (isMusic ? ".ogg" : ".flac"));
    fs::create_directories(path.parent_path());
    SF_INFO info = {.samplerate = sampleRate,
                    .channels = 2,
                    .format = isMusic ? SF_FORMAT_OGG | SF_FORMAT_OPUS : SF_FORMAT_FLAC | SF_FORMAT_PCM_16};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    if (!file) throw std::runtime_error(path.string() + ": " + sf_strerror(nullptr));
    sf_writef_float(file, samples.front().data(), static_cast<sf_count_t>(samples.size()));
    sf_close(file);
}

// Creates the files of all clips. Several threads each take the next recipe, until none is left.
void MakeClips(const std::vector<Recipe>& recipes, const fs::path& output) {
    std::atomic<std::size_t> next = 0;
    const auto makeSome = [&] {
        for (std::size_t index = next++; index < recipes.size(); index = next++) {
            Samples samples = Play(recipes[index]);
            Finish(recipes[index], samples);
            Write(output, recipes[index].name, samples);
        }
    };
    std::vector<std::future<void>> workers;
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency() / 2, 1u); ++i) {
        workers.push_back(std::async(std::launch::async, makeSome));
    }
    for (auto& worker : workers) worker.get();   // rethrows errors
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) return std::fputs("sounds RECIPE_FOLDER OUTPUT_FOLDER\n", stderr), 2;
    const fs::path folder = arguments[1], output = arguments[2];
    try {
        const Instruments instruments = ReadInstruments(folder / "instruments.xml");
        std::vector<Recipe> recipes;
        for (const auto& entry : fs::directory_iterator(folder)) {
            if (entry.path().extension() != ".xml" || entry.path().stem() == "instruments") continue;
            for (Recipe& recipe : ReadRecipes(entry.path(), instruments)) recipes.push_back(std::move(recipe));
        }
        fs::remove_all(output);
        MakeClips(recipes, output);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
