#include "game/menus/results/number_counter.h"

#include "engine/ui/text.h"
#include "game/core/number_marks.h"

template struct engine::Registered<Durazi::NumberCounterAnimation>;

namespace Durazi {

static std::string NumberAs(std::string_view format, float value) {
    const bool isNamed = format.starts_with('N');
    const size_t point = format.find('.');
    const std::string_view decimals = point == std::string_view::npos ? "" : format.substr(point + 1);
    const int most = isNamed ? std::stoi("0" + std::string(format.substr(1))) : int(decimals.size());
    const auto least = isNamed ? most : int(std::ranges::count(decimals, '0'));

    std::array<char, 64> digits;
    std::snprintf(digits.data(), digits.size(), "%.*f", most, double(value));
    std::string text = digits.data();
    for (int shown = most; shown > least && text.back() == '0'; --shown) text.pop_back();
    if (text.back() == '.') text.pop_back();
    if (isNamed || format.find(',') != std::string_view::npos)
        for (auto i = int(std::min(text.find('.'), text.size())) - 3; i > (value < 0); i -= 3)
            text.insert(size_t(i), ",");
    return text;
}

static std::string Fill(std::string_view formatString, float value, bool isLocal) {
    const size_t begin = formatString.find("{0:"), end = formatString.find('}', begin);
    if (end == std::string_view::npos) return std::string(formatString);
    std::string number = NumberAs(formatString.substr(begin + 3, end - begin - 3), value);
    if (isLocal) number = WithLocalMarks(number);
    return std::string(formatString.substr(0, begin)) + number + std::string(formatString.substr(end + 1));
}
std::string FormatNumber(std::string_view formatString, float value) {
    return Fill(formatString, value, true);
}

int ShareOfStep(int total, int step, int steps) {
    const auto until = [=](int64_t count) { return total * count / steps; };
    return int(until(step + 1) - until(step));
}

void NumberCounterAnimation::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(numberText), formatString, animationDuration, delayStart, curve);
}
void NumberCounterAnimation::OnCreate() {
    if (!numberText) numberText = GetNode().Get<engine::Text>();
}

void NumberCounterAnimation::Show(float value) {
    numberText->text = Fill(formatString, value, false);
}
void NumberCounterAnimation::SetInitialValue(float value) {
    initialValue_ = value;
    Show(value);
}

engine::Task<> NumberCounterAnimation::PlayAnimationAsync(float finalValue, float duration) {
    if (finalValue == initialValue_) co_return;
    const double start = engine::Frames().Time() + double(delayStart);
    const auto isDue = [this](double time) {
        return isHurried_ || engine::FrameLoop::Reached(engine::Frames().Time(), time);
    };
    co_await engine::Until([&] { return isDue(start); });
    if (!isHurried_) OnAnimationPlay.Raise();
    while (!isDue(start + double(duration))) {
        const auto part = float(engine::Frames().Time() - start) / duration;
        Show(glm::mix(initialValue_, finalValue, glm::clamp(curve(part), 0.f, 1.f)));
        co_await engine::NextFrame();
    }
    SetInitialValue(finalValue);
}

}  // namespace Durazi
