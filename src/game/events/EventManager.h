#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/state/ports/IRunningEvents.h"

namespace Corvex {

class EventSetting;
class UserProgress;

namespace AnalyticsDataDispatching {
class AnalyticsPlayerProgressData;
}

// The calendar. The configuration has records of timed events, in any number, and the player's progress one saved state
// for each type. A free state takes the first record of its type that fits the player, and keeps it until it is over;
// then it may have to wait, as the record says. When that is asked is up to each feature.
//
// A reload replaces all records: who waits meanwhile holds his own by `GetEvents`, or asks again.
class EventManager : public Engine::Component, public IRunningEvents {
public:
    using EventTypes = CorvexEvent::EventTypes;
    using Record = std::shared_ptr<const CorvexEvent>;
    using CorvexEventsFilter = std::function<bool(const CorvexEvent& event)>;

    Engine::Event<> corvexEventsUpdated;

    void ParseEvents();
    const std::vector<Record>& GetParsedCorvexEvents() const { return parsedCorvexEvents; }   // as in the configuration

    // The record to which a saved state belongs, or null.
    const CorvexEvent* GetCurrentRecord(const EventSetting& setting) const override { return Find(setting).get(); }
    const Theme* GetCurrentTheme() const { return GetCurrent<Theme>(EventTypes::Theme); }
    const BattlePass* GetCurrentBattlePass() const override { return GetCurrent<BattlePass>(EventTypes::BattlePass); }
    const LuckyStreak* GetCurrentLuckyStreak() const { return GetCurrent<LuckyStreak>(EventTypes::LuckyStreak); }
    const Comeback* GetCurrentComeback() const { return GetCurrent<Comeback>(EventTypes::Comeback); }
    const DogChallenge* GetCurrentDogChallenge() const override {
        return GetCurrent<DogChallenge>(EventTypes::DogChallenge);
    }
    const LuckyWheel* GetCurrentLuckyWheel() const override { return GetCurrent<LuckyWheel>(EventTypes::LuckyWheel); }
    const LuckyWheel* GetGoldenLuckyWheel() const override;
    const WelcomeWeek* GetCurrentWelcomeWeek() const { return GetCurrent<WelcomeWeek>(EventTypes::WelcomeWeek); }
    const BoosterSale* GetCurrentBoosterSale() const { return GetCurrent<BoosterSale>(EventTypes::BoosterSale); }
    const PiggySale* GetCurrentPiggySale() const { return GetCurrent<PiggySale>(EventTypes::PiggySale); }
    const Survey* GetCurrentSurvey() const { return GetCurrent<Survey>(EventTypes::Survey); }
    const LevelDifficultyABTest* GetCurrentLevelDifficultyABTest() const {
        return GetCurrent<LevelDifficultyABTest>(EventTypes::LevelDifficultyABTestEvent);
    }
    const ShortLevelABTest* GetCurrentShortLevelABTest() const {
        return GetCurrent<ShortLevelABTest>(EventTypes::ShortLevelABTestEvent);
    }
    const PLBAdsEvent* GetCurrentPLBAdsEvent() const { return GetCurrent<PLBAdsEvent>(EventTypes::PLBAdsEvent); }
    const DifficultyParamsEvent* GetCurrentDifficultyParamsEvent() const {
        return GetCurrent<DifficultyParamsEvent>(EventTypes::DifficultyParamsEvent);
    }
    const StreakEvent* GetCurrentStreakEvent() const { return GetCurrent<StreakEvent>(EventTypes::StreakEvent); }
    const SuperBooster* GetCurrentSuperBooster() const { return GetCurrent<SuperBooster>(EventTypes::SuperBoosterEvent); }
    const BoostersQuickSale* GetCurrentBoostersQuickSale() const {
        return GetCurrent<BoostersQuickSale>(EventTypes::BoostersQuickSale);
    }
    const MiniTournament* GetCurrentMiniTournament() const {
        return GetCurrent<MiniTournament>(EventTypes::MiniTournament);
    }

    // Records that no state holds: the last one of its kind that fits now, and the first that passes a test.
    template <class T>
    std::shared_ptr<const T> GetAvailableEvent() const {
        std::shared_ptr<const T> available;
        for (const Record& event : parsedCorvexEvents) {
            auto record = std::dynamic_pointer_cast<const T>(event);
            if (record && record->IsInsideDateRange() && record->FitsSegmentation(true)) available = std::move(record);
        }
        return available;
    }
    template <class T>
    std::shared_ptr<const T> GetEvent(const std::function<bool(const T& event)>& filter) const {
        for (const Record& event : parsedCorvexEvents) {
            auto record = std::dynamic_pointer_cast<const T>(event);
            if (record && filter(*record)) return record;
        }
        return nullptr;
    }
    std::vector<const CorvexEvent*> GetFutureActiveEvent() const override;

    // What a free state of the type would take.
    Record GetFittingConfiguration(EventTypes type, const CorvexEventsFilter& fitsExtraChecks = {}) const;

    // Begins an event if the state is free, or has just become so, and one fits. The routine follows only a beginning.
    CommandLibrary::CommandEnumerator TryActivateEvent(EventSetting& setting, Placements placement = Placements::None,
                                                       CorvexEventsFilter fitsExtraChecks = {},
                                                       CommandLibrary::CommandRoutine onActivationSuccessful = {});
    CommandLibrary::CommandEnumerator TryActivateEvents(Placements placement);
    bool ActivateEvent(EventSetting& setting, const CorvexEvent& event, Placements placement, const std::string& reason,
                       bool force);

    bool TryDisableEvent(EventSetting& setting, Placements placement) override;
    bool CanDisable(const EventSetting& setting) const;   // whether that would free it
    void DisableEvent(Placements placement, const std::string& reason, EventSetting& setting, const CorvexEvent* event);

    void FillEventPlayerProgressAnalytics(AnalyticsDataDispatching::AnalyticsPlayerProgressData& progress) const;

protected:
    void OnCreate() override;

private:
    static UserProgress& GetProgress();
    Record Find(const EventSetting& setting) const;
    const CorvexEvent* FindCurrent(EventTypes type) const;
    template <class T>
    const T* GetCurrent(EventTypes type) const {
        return dynamic_cast<const T*>(FindCurrent(type));
    }

    std::vector<Record> parsedCorvexEvents;
};

}  // namespace Corvex
