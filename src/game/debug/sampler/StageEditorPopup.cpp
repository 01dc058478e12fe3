#include "game/debug/sampler/StageEditorPopup.h"

#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/InputField.h"
#include "game/debug/ReadNumber.h"

namespace Corvex {

using Engine::Preferences;

REGISTER_COMPONENT(StageEditorSamplerPopup)
REGISTER_COMPONENT(StageEditorPopup)

namespace {

constexpr const char* seedAmountKey = "stageEditorSampler_seedAmount";
constexpr const char* minRoundKey = "stageEditorSampler_minAmount";
constexpr const char* toleranceKey = "stageEditorSampler_tolerance";
constexpr const char* maxRoundKey = "stageEditorSampler_maxRound";

}  // namespace

void StageEditorSamplerPopup::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, seedAmountInput, toleranceInput, minRoundInput, maxRoundInput, how);
}

// Level designers measure how often the boards of a level are won. In this popup, they can note the settings for that, such as the
// number of games. The tool that measures the boards doesn't read these notes.
//
// Shows the saved settings, and saves them again after each change.
void StageEditorSamplerPopup::OnCreate() {
    const Config config = LoadSavedConfig();
    seedAmountInput->SetText(std::to_string(config.seedAmount));
    toleranceInput->SetText(fmt::format("{}", config.tolerance));
    minRoundInput->SetText(std::to_string(config.minRound));
    maxRoundInput->SetText(std::to_string(config.maxRound));
    for (const auto& input : {seedAmountInput, toleranceInput, minRoundInput, maxRoundInput}) {
        input->changed.Add(*this, [this](const std::string&) { SaveConfig(); });
    }
}

void StageEditorSamplerPopup::InsertData(const std::string& level) {
    how->SetPlainText(level + ": seeds, tolerance, least and most games. tools/levels measure plays them.");
}

// Level designers measure how often the boards ("seeds") of a level are won. Saves how they want to do that: how many seeds to
// measure, how exactly (`tolerance`), and how many games ("rounds") to play with each seed. Saves nothing if one of the typed texts
// isn't a number.
void StageEditorSamplerPopup::SaveConfig() {
    const auto seedAmount = ReadNumber<int>(seedAmountInput->GetText());
    const auto minRound = ReadNumber<int>(minRoundInput->GetText());
    const auto maxRound = ReadNumber<int>(maxRoundInput->GetText());
    const auto tolerance = ReadNumber<double>(toleranceInput->GetText());
    if (!seedAmount || !minRound || !maxRound || !tolerance) return;
    Preferences::SetNumber(seedAmountKey, *seedAmount);
    Preferences::SetNumber(minRoundKey, *minRound);
    Preferences::SetText(toleranceKey, fmt::format("{}", *tolerance));
    Preferences::SetNumber(maxRoundKey, *maxRound);
}

// Level designers measure how often the boards ("seeds") of a level are won, by playing many games ("rounds") with each of them.
// Returns the saved settings for that, or the default ones if none were saved.
StageEditorSamplerPopup::Config StageEditorSamplerPopup::LoadSavedConfig() {
    if (!Preferences::Has(seedAmountKey)) return {};
    const auto read = [](const char* key) { return static_cast<int>(Preferences::GetNumber(key)); };
    return {.seedAmount = read(seedAmountKey),
            .minRound = read(minRoundKey),
            .tolerance = ReadNumber<double>(Preferences::GetText(toleranceKey)).value_or(0),   // a text, to keep its fraction
            .maxRound = read(maxRoundKey)};
}

void StageEditorPopup::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, editorSampler);
    fields.AddMethod("HideAll", &StageEditorPopup::HideAll);
}

// Shows a popup of the level editor and returns it. EditorSampler is the only one. With `None`, hides it and returns null.
Engine::Handle<Engine::Component> StageEditorPopup::Show(SimpleEditorPopupEnum popup) {
    if (popup == SimpleEditorPopupEnum::None) {
        HideAll();
        return nullptr;
    }
    GetObject().SetActive(true);
    editorSampler->GetObject().SetActive(true);
    return editorSampler.Get();
}

void StageEditorPopup::ShowSampler(const std::string& level) {
    Show(SimpleEditorPopupEnum::EditorSampler);
    editorSampler->InsertData(level);
}

void StageEditorPopup::HideAll() {
    editorSampler->GetObject().SetActive(false);
    GetObject().SetActive(false);
}

}  // namespace Corvex
