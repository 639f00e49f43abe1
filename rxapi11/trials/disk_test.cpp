// A disk that is full: pages that did not arrive on it as a whole never count as written.
#include "platform/testing/full_disk.h"
#include "rxapi11/trials/page.h"

#include <gtest/gtest.h>

namespace {

namespace fs = std::filesystem;

bool render(const char* device, const std::string& file) {
    return trials::run("#[device " + std::string(device) +
                       "\nset_dev_param(\"render_filename\", \"" + file +
                       "\");\nset_dev_param(\"resolution_x\", 2);\n#]device\n" +
                       trials::job_of("gc(1,0,0, 0,0, 0,0,1, 60,40); page = page_fill();"));
}

} // namespace

TEST(Disk, IsFull) {
    ASSERT_TRUE(RX_init(0));
    const std::string file =
        (fs::temp_directory_path() / ("full" + std::to_string(getpid()))).string();
    for (const char* device : {"bmp", "flashpix", "jfif", "png", "ppm", "tiff"}) {
        SCOPED_TRACE(device);
        ASSERT_TRUE(render(device, file)) << RX_error();
        const uintmax_t size = fs::file_size(file);
        {
            platform::FullDisk enough(size);
            EXPECT_TRUE(render(device, file)) << RX_error();
        }
        for (const uintmax_t room : {uintmax_t(0), uintmax_t(3), size / 2, size - 1}) {
            fs::remove(file);
            platform::FullDisk little(room);
            EXPECT_FALSE(render(device, file)) << "with room for " << room << " of " << size;
            EXPECT_TRUE(RX_errored());
            RX_clear_error();
        }
        EXPECT_FALSE(render(device, "/dev/full"));
        EXPECT_TRUE(RX_errored());
        RX_clear_error();
        EXPECT_TRUE(render(device, file)) << "the next page: " << RX_error();
    }
    fs::remove(file);
    RX_exit();
}
