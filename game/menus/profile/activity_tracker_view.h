// How much the player has moved: today, this week, altogether, and on which days of each month.
#pragma once
#include <chrono>

#include "game/core/localization.h"
#include "game/playerdata/records/activity_tracker.h"
#include "game/shell/view.h"

namespace Halix::KeyboardNavigation {
class ProxyKeyResponder;
}

namespace Durazi {

class PlayerServerData;
class ServerLoadingVeil;

// One day of the calendar.
class CalendarDailyIndicator final : public engine::Component {
public:
    engine::Ref<engine::Graphic> border, inside;
    engine::Ref<engine::Node> todayUnderline;
    engine::vec4 pastDayColor{1}, futureDayColor{1};
    void Fields(engine::FieldList&) override;

    struct Day {
        bool isInThisMonth = false, isCompleted = false, isInThePast = false, isToday = false;
    };
    void Initialize(const Day& day);
};

class ActivityTrackerCalendar final : public engine::Component {
public:
    static constexpr int numberOfCells = 42;  // six weeks
    engine::Asset<CalendarDailyIndicator> calendarDailyIndicatorTemplate;
    engine::Ref<engine::Node> calendarMonthGrid;
    engine::Ref<engine::Button> previousMonthButton, nextMonthButton;
    engine::Ref<HalixLocalizedString> monthText;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> OnChangeMonthButtonPrevClicked, OnChangeMonthButtonNextClicked;
    void Initialize(const MonthActivities& activities, std::chrono::year_month_day today);

private:
    std::vector<engine::Ref<CalendarDailyIndicator>> calendarDailyIndicators_;
};

class ActivityTrackerView final : public SimpleCanvasView {
public:
    struct Figures {  // of one stretch of time
        engine::Ref<engine::Text> caloriesText;
        engine::Ref<HalixLocalizedString> playedTimeText;
        TextKey withHourText, withoutHourText;
        void Fields(engine::FieldList& f);
        void Show(int calories, int playedTime) const;  // seconds
    };
    Figures today, week, allTime;
    engine::Ref<ActivityTrackerCalendar> activityTrackerCalendar;
    engine::Ref<engine::Node> prevMonthButton, nextMonthButton;  // seen while there is such a month
    engine::Ref<ServerLoadingVeil> serverLoadingVeil;
    engine::Ref<Halix::KeyboardNavigation::ProxyKeyResponder> enterKeyResponder;
    // The first of these that is seen has the focus; the last one always is.
    std::vector<engine::Ref<Halix::KeyboardNavigation::KeyResponder>> enterChoices;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize();

    ViewIdentifier Identifier() const override { return ViewIdentifier::ActivityTracker; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

private:
    engine::Task<> Load();
    void InitializeViewWithActivityTrackerData(ActivityTrackerData activity, const PlayerServerData& account);
    void HandleChangeMonth(int step);
    bool CanShow(std::chrono::year_month month) const;
    void ShowMonth();

    std::chrono::year_month displayingMonth_{};
    std::vector<MonthActivities> monthActivitiesList_;  // oldest first
};

}  // namespace Durazi
