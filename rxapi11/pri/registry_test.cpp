#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"

#include <gtest/gtest.h>

static std::vector<std::string> names(Core& core, const char* device_class) {
    std::vector<std::string> list;
    pri_device_names(core, device_class, list);
    return list;
}

TEST(Registry, KeepsOrderAndPlaces) {
    Core core;
    int opened = 0;
    auto device = [&](const char* name, const char* device_class, int mark) {
        auto open = [&opened, mark](Core&, bool, void*) {
            opened = mark;
            return std::unique_ptr<pri_device>();
        };
        return pri_register_device(core, {name, device_class, open});
    };
    EXPECT_TRUE(device("a", "file", 1));
    EXPECT_TRUE(device("b", "file", 2));
    EXPECT_TRUE(device("c", "screen", 3));
    EXPECT_TRUE(device("a", "file", 4));
    EXPECT_EQ(names(core, nullptr), (std::vector<std::string>{"a", "b", "c"}));
    pri_open_device(core, "a", true, nullptr);
    EXPECT_EQ(opened, 4);

    EXPECT_FALSE(device("a", "screen", 5));
    EXPECT_EQ(core.errors.number, 1301092);
    EXPECT_EQ(names(core, "screen"), (std::vector<std::string>{"c", "a"}));
    pri_open_device(core, "a", true, nullptr);
    EXPECT_EQ(opened, 4) << "the first class comes first";

    EXPECT_TRUE(pri_set_default_device(core, "c", true));
    EXPECT_TRUE(pri_set_default_device(core, "b", false));
    EXPECT_EQ(names(core, nullptr), (std::vector<std::string>{"c", "a", "b", "a"}));
}

TEST(Registry, ReportsWhatIsMissing) {
    Core core;
    std::vector<std::string> list;
    auto report = [](const char*, const char*, double) { return true; };
    struct {
        int32_t error;
        std::function<bool()> call;
    } cases[] = {
        {202005, [&] { return pri_set_default_device(core, "x", false); }},
        {202006, [&] { return pri_device_names(core, "x", list); }},
        {202007, [&] { return pri_device_info(core, "x", report); }},
        {202008, [&] { return pri_open_device(core, "x", true, nullptr) != nullptr; }},
    };
    for (auto& c : cases) {
        EXPECT_FALSE(c.call());
        EXPECT_EQ(core.errors.number, c.error);
        EXPECT_EQ(core.errors.arguments, std::vector<std::string>{"x"});
        error_clear(core);
    }
}

TEST(Parameters, TheFirstValueCounts) {
    Core core;
    pri_set_param(core, "quality", nullptr, 50);
    pri_set_param(core, "quality", nullptr, 90);
    EXPECT_EQ(pri_quality(core), 50);
    pri_clear_params(core);
    EXPECT_EQ(pri_quality(core), 75);
    pri_set_param(core, "quality", nullptr, 150);
    EXPECT_EQ(pri_quality(core), 100);

    const char* text = "";
    double number = 0;
    pri_set_param(core, "text", "abc", 7);
    EXPECT_FALSE(pri_get_param(core, "text", nullptr, &number));
    EXPECT_TRUE(pri_get_param(core, "text", &text, nullptr));
    EXPECT_STREQ(text, "abc");
    EXPECT_FALSE(pri_get_param(core, "quality", &text, nullptr));
    EXPECT_TRUE(pri_get_param(core, "quality", &text, &number));
    EXPECT_EQ(text, nullptr);
    EXPECT_EQ(number, 150);
    EXPECT_EQ(pri_format_name("a%sb%s", "7"), "a7b%s");
}

TEST(Parameters, DeriveSamplesAndFlatness) {
    struct {
        double antialias; // -1 when unset
        double wanted;    // samples, -1 when unset
        float resolution;
        int samples;
    } cases[] = {{-1, -1, 3.5f, 3}, {-1, -1, 12, 0},   {1, -1, 12, 3},   {0, -1, 3.5f, 0},
                 {1, 1.4, 3.5f, 0}, {1, 1.5, 3.5f, 2}, {1, 25, 3.5f, 10}};
    for (auto& c : cases) {
        Core core;
        if (c.antialias >= 0)
            pri_set_param(core, "antialias", nullptr, c.antialias);
        if (c.wanted >= 0)
            pri_set_param(core, "antialias_samples", nullptr, c.wanted);
        EXPECT_EQ(pri_antialias_samples(core, c.resolution, c.resolution, 75, true), c.samples)
            << c.antialias << " " << c.wanted;
    }
    Core core;
    EXPECT_NEAR(pri_flatness_tolerance(core, 11.81f, 5, 75, 0), 0.945, 0.001);
    EXPECT_NEAR(pri_flatness_tolerance(core, 11.81f, 5, 30, 0), 3.9, 0.01);
    EXPECT_FLOAT_EQ(pri_flatness_tolerance(core, 2, 2, 75, 0), 0.5f);
}
