#include "albumist/document/layout_natives.h"

#include <gtest/gtest.h>

#include "albumist/foundation/evaluate_test.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_call.h"

namespace {

class LayoutNatives : public testing::Test {
protected:
    LayoutNatives() {
        StartScripting();
        preferences = std::make_unique<APP_Prefs>("HKEY_CURRENT_USER\\Software\\Albumist tests");
        RegisterLayoutNatives(*preferences);
        Scripting().run_text(
            "static page(type, more) { auto p; p = struct(\"pa_Width\", 200.0, \"pa_Height\", "
            "150.0,"
            "    \"pa_SizeFactor\", 1.0, \"pa_Layout\", type, \"pa_Variation\", 5);"
            "    p.pa_FixedSettings = more; return p; }"
            "static photo(w) { return struct(\"rect_Width\", w, \"rect_Height\", 60.0,"
            "    \"rect_XMid\", 1.0, \"rect_YMid\", 2.0, \"rect_RotateRadians\", 0.0,"
            "    \"rect_NewPhoto\", 0); }",
            "test");
    }
    ~LayoutNatives() override {
        preferences.reset();
        StopScripting();
    }
    std::string ErrorOf(const std::string& expression) {
        try {
            Evaluate(expression);
        } catch (const AB_Exception& exception) {
            return exception.what();
        }
        return "";
    }

    std::unique_ptr<APP_Prefs> preferences;
};

TEST_F(LayoutNatives, ScriptsGetPlacedRectanglesAndTheVariation) {
    const ici::Value result =
        Evaluate("AL_layout_page(page(2, NULL), array(photo(80.0), photo(80.0)))");
    ASSERT_EQ(result.size(), 3u);
    EXPECT_DOUBLE_EQ(ICI_2float(ICI_Fetch(result.at(1), "rect_XMid"_key)), 150);
    EXPECT_DOUBLE_EQ(ICI_2float(ICI_Fetch(result.at(1), "rect_Width"_key)), 100);
    EXPECT_EQ(ICI_2int(ICI_Fetch(result.at(1), "rect_IsPositionLocked"_key)), 0);
    EXPECT_EQ(ICI_2int(result.at(2)), 5);
}

TEST_F(LayoutNatives, ErrorsPassByTheScripts) {
    const std::string photos = ", array(photo(80.0)))";
    EXPECT_EQ(ErrorOf("AL_layout_page(\"page\"" + photos),
              "Layout requires a full page layout info structure");
    EXPECT_EQ(ErrorOf("AL_layout_page(page(21, [struct])" + photos),
              "AL: pa_Seed element of page_areas structure is invalid.");
    EXPECT_EQ(ErrorOf("AL_layout_page(page(1, NULL)" + photos),
              "AL: fixed layout without settings structure");
    EXPECT_EQ(
        ErrorOf("AL_layout_page(page(1, [struct photo_width = 1.0, photo_height = 1.0])" + photos),
        "settings passed to AL_fixed_layout_pages contains no positions");
    EXPECT_EQ(ErrorOf("AL_layout_page(page(2, NULL), array(photo(80)))"),
              "ICI_2float: object is not a float");
    EXPECT_EQ(ErrorOf("AL_layout_page(page(2, NULL), [array])"),
              "no elements in rectangles array in AL_layout_pages.");
}

TEST_F(LayoutNatives, FixedBoxes) {
    const ici::Value bleed = Evaluate("AL_get_fixed_options(13, 200.0, 150.0, 0)");
    EXPECT_EQ(ICI_2string(ICI_Fetch(bleed, "autoclip"_key)), "true");
    EXPECT_EQ(ICI_Fetch(bleed, "photo_centres"_key).size(), 1u);
    const ici::Value sheet = Evaluate("AL_get_fixed_options(14, 200.0, 150.0, 0, 3, 4, NULL)");
    EXPECT_EQ(ICI_Fetch(sheet, "photo_centres"_key).size(), 12u);
    EXPECT_TRUE(ICI_Fetch(sheet, "autoclip"_key).is_null());
    EXPECT_EQ(ICI_2int(Evaluate("AL_get_fixed_number(20)")), 8);
}

} // namespace
