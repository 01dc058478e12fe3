#include "game/play/hud/StarMeter.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/hud/PossibleMatchIndicator.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(StarMeter)

void StarMeter::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, stars, startOffset, endOffset, foreground);
}

// Places each star at the score that it needs. The end of the bar stands for the score of the last star.
void StarMeter::SetPositionsForScores(const StarScores& scores, const Zuzivaz::LevelData& levelData) {
    if (PossibleMatchIndicator::IsActiveIn(levelData)) MakeRoomForPossibleMatches();
    Assert::AreEqual(stars.size(), scores.size());

    const float usableWidth = GetTransform().GetSize().x - startOffset - endOffset;
    const std::size_t count = std::min(stars.size(), scores.size());
    for (std::size_t i = 0; i < count; ++i) {
        const bool isLastStar = i == scores.size() - 1;
        // At the very end of the bar, the last star would stick out, so it is moved back a little. The other stars aren't. They
        // light up when the bar has almost reached them.
        const float share = isLastStar ? MaxFillForLastStar : 1;
        Engine::Transform& star = stars[i]->GetTransform();
        star.SetAnchoredPosition(
            {startOffset + share * usableWidth * scores[i] / scores.back(), star.GetAnchoredPosition().y});
    }
    FitStars();
}

// Makes all stars smaller if two of them are too close together.
void StarMeter::FitStars() {
    float closest = std::numeric_limits<float>::max();
    for (std::size_t i = 1; i < stars.size(); ++i) {
        closest = std::min(closest, stars[i]->GetTransform().GetAnchoredPosition().x -
                                        stars[i - 1]->GetTransform().GetAnchoredPosition().x);
    }
    for (const auto& star : stars) {
        const float size = std::clamp(closest / star->GetTransform().GetSize().x, SmallestStar, 1.0f);
        star->GetTransform().SetLocalScale({size, size, 1});
    }
}

// Moves the bar to the right, because the number of possible matches is on its left.
void StarMeter::MakeRoomForPossibleMatches() {
    constexpr float posXOffset = 82, sizeDelta = 170, foregroundXPosition = 7;
    Engine::Transform& meter = GetTransform();
    meter.SetAnchoredPosition({posXOffset, meter.GetAnchoredPosition().y});
    meter.SetSizeDelta({sizeDelta, meter.GetSizeDelta().y});
    foreground->SetSizeDelta(meter.GetSizeDelta());
    foreground->SetAnchoredPosition({foregroundXPosition, foreground->GetAnchoredPosition().y});
}

void StarMeter::EnableStar(int index, bool isNew) {
    Assert::IsTrue(index < GetStarCount(), fmt::format("index ({})<= stars.Length({})", index, GetStarCount()));
    if (index < GetStarCount()) stars[index]->SetTrigger(isNew ? "ShowStar" : "ShowStarInstant");
}

void StarMeter::DisableStar(int index) {
    Assert::IsTrue(index < GetStarCount(), "index <= stars.Length");
    if (index < GetStarCount()) stars[index]->SetTrigger("ShowNoStar");
}

}  // namespace Corvex
