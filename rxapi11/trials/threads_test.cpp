// Several threads render different pages at once, and each page comes out as it does alone.
#include "platform/testing/source_path.h"
#include "rxapi11/trials/page.h"

#include <gtest/gtest.h>

#include <barrier>
#include <fstream>
#include <iterator>
#include <thread>

namespace {

namespace fs = std::filesystem;

thread_local fs::path folder; // where the calling thread's pages go

const fs::path samples = platform::SourcePath("data/samples");

// Sends what a job writes to the thread's folder; photos of the samples stand beside them.
const char* own_folder(const char* name, const char* mode, char* buffer) {
    if (mode[0] != 'w' && !std::string_view(name).starts_with("photos"))
        return name;
    const std::string path =
        mode[0] == 'w' ? (folder / fs::path(name).filename()).string() : (samples / name).string();
    if (path.size() >= 260)
        return nullptr;
    buffer[path.copy(buffer, 259)] = 0;
    return buffer;
}

std::string read_file(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

struct Page {
    std::string name, job;
};

// The sample pages and small ones that differ in their details, eight in all.
std::vector<Page> pages() {
    std::vector<Page> all;
    for (const char* sample : {"album", "contact", "effects", "lake"})
        all.push_back({sample, read_file(samples / (std::string(sample) + ".rx"))});
    while (all.size() < 8) {
        const std::string name = "page" + std::to_string(all.size());
        all.push_back({name, "#[device png\nset_dev_param(\"render_filename\", \"" + name +
                                 ".png\");\nset_dev_param(\"resolution_x\", " +
                                 std::to_string(all.size()) + ");\n#]device\n" +
                                 trials::job_of(trials::page_of_everything())});
    }
    return all;
}

// Answers the page's file, or why there is none.
std::string render(const Page& page) {
    if (!RX_init(0) || !trials::run(page.job))
        return RX_error() ? RX_error() : "failed without a reason";
    return read_file(folder / (page.name + ".png"));
}

} // namespace

TEST(Threads, RenderSideBySide) {
    const fs::path place = fs::temp_directory_path() / ("trials" + std::to_string(getpid()));
    folder = place / "alone";
    fs::create_directories(folder);
    RX_register_file_access(own_folder);

    const std::vector<Page> all = pages();
    std::vector<std::string> expected;
    for (const Page& page : all) {
        expected.push_back(render(page));
        ASSERT_EQ(expected.back().substr(1, 3), "PNG") << page.name << ": " << expected.back();
    }

    // All start at once, each with another page.
    std::barrier start(ptrdiff_t(all.size()));
    std::vector<std::vector<std::string>> results(all.size());
    std::vector<std::thread> threads;
    for (size_t i = 0; i < all.size(); i++)
        threads.emplace_back([&, i] {
            folder = place / std::to_string(i);
            fs::create_directory(folder);
            start.arrive_and_wait();
            for (size_t k = 0; k < all.size(); k++)
                results[i].push_back(render(all[(i + k) % all.size()]));
            RX_exit();
        });
    for (std::thread& thread : threads)
        thread.join();
    for (size_t i = 0; i < all.size(); i++)
        for (size_t k = 0; k < all.size(); k++)
            EXPECT_TRUE(results[i][k] == expected[(i + k) % all.size()])
                << all[(i + k) % all.size()].name << " on thread " << i;

    RX_register_file_access(nullptr);
    RX_exit();
    fs::remove_all(place);
}
