#include "rxapi11/compositor/page_test.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

static constexpr sur_matrix identity = {1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0};

TEST(Matrix, ComputesEveryKindOfRow) {
    const auto changed = [](std::initializer_list<std::pair<size_t, float>> changes) {
        sur_matrix matrix = identity;
        for (auto [index, value] : changes)
            matrix[index] = value;
        return matrix;
    };
    struct Case {
        const char* name;
        sur_matrix matrix;
        bool wraps;
        uint32_t result;
    };
    const uint32_t source = pixel(100, 50, 3, 255);
    const Case cases[] = {
        {"identity", identity, false, source},
        {"constants",
         {0, 0, 0, 0, 1, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1},
         false,
         pixel(255, 128, 0)},
        {"one input, limited", changed({{0, 3}, {4, 0}, {12, -2}}), false, pixel(255, 50, 0)},
        {"one input, wrapping", changed({{0, 3}, {12, -2}}), true, pixel(44, 50, 251)},
        {"fixed point, limited", changed({{1, 4}, {11, -1}}), false, pixel(255, 50, 0)},
        {"fixed point, wrapping", changed({{1, 4}, {11, -1}}), true, pixel(44, 50, 210)},
        {"fixed point, rounded", changed({{0, 0.5f}, {1, 0.25f}}), false, pixel(63, 50, 3)},
        {"floating point", changed({{0, 300}, {1, -599}}), false, pixel(50, 50, 3)},
        {"floating point, wrapping", changed({{0, 300}, {1, -594}}), true, pixel(44, 50, 3)},
    };
    for (const Case& c : cases) {
        TestPage page;
        page.add(sur_copy, 0, 2).flat(100, 50, 3);
        TestObject& matrix = page.add(sur_colour_matrix, 1, 1);
        matrix.object.matrix = &c.matrix;
        matrix.object.matrix_wraps = c.wraps;
        EXPECT_THAT(page.row(2), ElementsAre(source, c.result)) << c.name;
    }
}

TEST(Matrix, ChangesOnlyTheOpacityWhenNobodySeesTheColour) {
    sur_matrix matrix{};
    matrix[15] = 0.5f; // opacity from the first channel
    for (float second : {0.0f, 0.25f}) {
        matrix[16] = second;
        TestPage page;
        page.add(sur_copy, 0, 1).flat(100, 40, 3);
        TestObject& object = page.add(sur_colour_matrix, 0, 1);
        object.object.matrix = &matrix;
        object.object.opacity_only = true;
        EXPECT_THAT(page.row(1), ElementsAre(pixel(100, 40, 3, second == 0 ? 50 : 60)));
    }
}

TEST(ColourMap, ConvertsStraightColoursInPlace) {
    Core& core = current_core();
    const Ref<csc_map> map = csc_standard_map(core, csc_srgb, csc_lab);
    ASSERT_TRUE(map);
    uint8_t colour[] = {102, 102, 102}; // what is left of 90 at an opacity of 10
    const uint8_t* inputs[] = {&colour[0], &colour[1], &colour[2]};
    uint8_t* outputs[] = {&colour[0], &colour[1], &colour[2]};
    ASSERT_TRUE(csc_convert_8bit_runs(core, *map, 1, inputs, outputs, 1, 1));

    TestPage page;
    page.add(sur_copy, 0, 3).flat(90, 90, 90, 10);
    page.add(sur_over, 0, 3).flat(0, 0, 0, 0); // leaves the row premultiplied
    page.add(sur_colour_map, 1, 2).object.map = map.get();
    const uint32_t converted = pixel(colour[0], colour[1], colour[2], 10);
    EXPECT_THAT(page.row(3), ElementsAre(pixel(102, 102, 102, 10), converted, converted));
}
