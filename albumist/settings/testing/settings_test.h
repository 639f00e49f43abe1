// The fixture of the tests of settings: a new album on "Lab 10" is one call away, and every message
// box has to be expected.
#pragma once

#include "albumist/settings/printer/texts.h"
#include "albumist/settings/testing/test_settings.h"
#include "platform/testing/window_test.h"

inline void PrintTo(const ASG_Size& size, std::ostream* out) {
    *out << size.height << " high, " << size.width << " wide";
}

inline void PrintTo(const UT_Point& point, std::ostream* out) {
    *out << "(" << point.x << ", " << point.y << ")";
}

MATCHER_P4(AreMargins, top, bottom, left, right, "") {
    return IsNearlyEqual(arg, ASG_Margins{1.0 * top, 1.0 * bottom, 1.0 * left, 1.0 * right});
}

class SettingsTest : public platform::WindowTest, public ASG_TestApplication {
protected:
    SettingsTest() { host.message_box_answers.assign(spare_answers, platform::IDOK); }
    ~SettingsTest() override {
        EXPECT_THAT(TakeMessages(), testing::IsEmpty());
        host.message_box_answers.clear();
    }

    std::vector<std::string> TakeMessages() {
        std::vector<std::string> texts;
        for (const auto& box : std::exchange(host.message_boxes, {}))
            texts.push_back(box.text);
        return texts;
    }

private:
    static constexpr int spare_answers = 100;
};
