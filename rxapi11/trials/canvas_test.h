// A page in memory, a millimetre to the pixel, and a folder for files.
#pragma once

#include "rxapi11/trials/page.h"

#include <gtest/gtest.h>

#include <fstream>
#include <unistd.h>

namespace trials {

class Canvas : public testing::Test {
protected:
    Canvas() {
        std::filesystem::create_directories(folder);
        RX_init(0);
    }
    ~Canvas() override {
        RX_exit();
        std::filesystem::remove_all(folder);
    }

    // Answers the text of the error, which stays pending, or nothing.
    std::string run_job(const std::string& job, int width = page_width, int height = page_height) {
        pixels.assign(size_t(width) * size_t(height), 0);
        RX_MemoryImage image = {width, height,       1, 1, 3, 8, 4 * width, RX_ALPHA_STRAIGHT,
                                "RGB", pixels.data()};
        RX_clear_error();
        RX_set_render_color_space("device");
        if (RX_device("memory_image", &image, 0, 0, width, height) && run(job))
            return "";
        return RX_error() ? RX_error() : "failed without a reason";
    }
    std::string draw(const std::string& page, int width = page_width, int height = page_height) {
        return run_job(job_of(page), width, height);
    }

    std::string write(const std::string& name, std::string_view bytes) const {
        std::ofstream(folder / name, std::ios::binary) << bytes;
        return (folder / name).string();
    }
    static std::string read(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // A file that a device writes of a page, at so many pixels a millimetre.
    std::string device_section(const char* device, const std::string& name, int resolution) const {
        const std::string number = std::to_string(resolution);
        return "#[device " + std::string(device) + "\nset_dev_param(\"render_filename\", \"" +
               (folder / name).string() + "\");\nset_dev_param(\"resolution_x\", " + number +
               ");\nset_dev_param(\"resolution_y\", " + number + ");\n#]device\n";
    }
    std::string make_picture(const char* device, const std::string& name, int resolution,
                             const std::string& page) const {
        EXPECT_TRUE(run(device_section(device, name, resolution) + job_of(page))) << RX_error();
        return (folder / name).string();
    }

    // Of all four bytes, the largest.
    static int difference(uint32_t a, uint32_t b) {
        int most = 0;
        for (const int shift : {0, 8, 16, 24})
            most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
        return most;
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("canvas" + std::to_string(getpid()));
    std::vector<uint32_t> pixels;
};

} // namespace trials
