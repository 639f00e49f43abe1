// A device that keeps its rows, and short ways to paint objects on a page.
#pragma once

#include "rxapi11/compositor/page.h"
#include "rxapi11/general/core.h"

#include <deque>
#include <vector>

struct TestDevice final : pri_device {
    TestDevice(int32_t device_width, int32_t device_height, int32_t band = 1) {
        width = device_width;
        height = device_height;
        rows_per_band = band;
    }
    bool begin_page(bool, std::string_view) override {
        rows.clear();
        bands.clear();
        return true;
    }
    bool write_band(img_buffer band) override {
        if (int32_t(bands.size()) == failing_band)
            return false;
        bands.push_back(band.rows());
        for (int32_t r = 0; r < band.rows(); ++r)
            rows.emplace_back(band.row(r), band.row(r) + width);
        return true;
    }
    bool end_page(bool& again) override {
        ++ended;
        again = ended < passes;
        return true;
    }
    bool abort_page() override {
        ++aborted;
        return true;
    }

    std::vector<std::vector<uint32_t>> rows;
    std::vector<int32_t> bands; // rows of each
    int32_t failing_band = -1;
    int passes = 1;
    int ended = 0;
    int aborted = 0;
};

constexpr uint32_t pixel(uint32_t c0, uint32_t c1, uint32_t c2, uint32_t opacity = 255) {
    return c0 | c1 << 8 | c2 << 16 | opacity << 24;
}

// A render object that is active over the columns from x on.
struct TestObject {
    TestObject(int32_t operation, int32_t x, int32_t width) {
        object.operation = operation;
        object.first_column = x;
        object.end_column = x + width;
        active.object = &object;
        active.x = x;
        active.width = width;
    }
    TestObject(const TestObject&) = delete;

    TestObject& flat(uint8_t c0, uint8_t c1, uint8_t c2, uint8_t opacity = 255) {
        active.colour = {c0, c1, c2};
        active.opacity = opacity;
        return *this;
    }
    TestObject& pixels(std::vector<uint32_t> row) {
        data = std::move(row);
        active.colour_class = lr_colour::row;
        active.opacity_class = lr_opacity::row;
        active.colour_row = active.opacity_row = {data.data(), 0, 0};
        return *this;
    }
    TestObject& layer() {
        object.leaf = sur_leaf::layer_composite;
        active.colour_class = lr_colour::layer;
        active.opacity_class = lr_opacity::layer;
        return *this;
    }

    sur_object object;
    lr_object active;
    std::vector<uint32_t> data;
};

// Objects in paint order, drawn on every row over their whole width.
struct TestPage {
    TestObject& add(int32_t operation, int32_t x, int32_t width) {
        return objects.emplace_back(operation, x, width);
    }

    bool render(pri_device& device) {
        std::vector<sur_object*> list;
        for (TestObject& object : objects)
            list.push_back(&object.object);
        swdil_prepare_list(list);
        swdil_page page(current_core());
        bool again = true;
        while (again) {
            if (!page.begin_page(device, false, ""))
                return false;
            for (TestObject& object : objects)
                if (!page.prepare_object(object.active))
                    return false;
            for (int32_t row = 0; row < device.height; ++row) {
                for (TestObject& object : objects)
                    if (!object.active.draw(object.active))
                        return false;
                if (!page.end_scanline())
                    return false;
            }
            if (!page.end_page(again))
                return false;
        }
        return true;
    }

    // The only row of a page.
    std::vector<uint32_t> row(int32_t width) {
        TestDevice device(width, 1);
        return render(device) ? device.rows[0] : std::vector<uint32_t>();
    }

    std::deque<TestObject> objects;
};
