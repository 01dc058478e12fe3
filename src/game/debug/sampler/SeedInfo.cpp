#include "game/debug/sampler/SeedInfo.h"

#include "engine/graphics/Image.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "game/debug/ReadNumber.h"

namespace Corvex {
namespace {

constexpr Engine::Color selected = {109 / 255.f, 158 / 255.f, 235 / 255.f, 1};
constexpr Engine::Color notSelected = {201 / 255.f, 218 / 255.f, 248 / 255.f, 1};

}  // namespace

REGISTER_COMPONENT(SeedInfo)

void SeedInfo::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, seedText, winText, clearedText, background);
    fields.AddMethod("OnClicked", &SeedInfo::OnClicked);
}

// Shows one of the level's seeds, which determine where its tiles are. `clearedShare` tells how much of the board is cleared on
// average if the level is lost, from 0 to 1.
void SeedInfo::UpdateContent(std::int32_t seedValue, float winChance, float clearedShare) {
    seedText->SetText(std::to_string(seedValue));
    winText->SetText(FormatToPercent(winChance));
    clearedText->SetText(fmt::format("{}", clearedShare));
}

std::string SeedInfo::FormatToPercent(float winChance) {
    std::string percent = fmt::format("{:.2f}", winChance * 100);
    if (percent.ends_with('0')) percent.pop_back();
    return percent + '%';
}

std::int32_t SeedInfo::GetSeedValue() const { return ReadNumber<std::int32_t>(seedText->GetText()).value_or(0); }

void SeedInfo::OnClicked() {
    onSeedClick(*this);
    background->SetColor(selected);
}

void SeedInfo::DeSelect() { background->SetColor(notSelected); }

}  // namespace Corvex
