// The background services as the program has them, for the tests of this folder.
#pragma once

#include <filesystem>
#include <fstream>
#include <optional>

#include "albumist/foundation/script_call.h"
#include "albumist/gob/render/screen_render.h"
#include "albumist/gob/render/services.h"
#include "platform/base/path.h"
#include "platform/testing/window_test.h"
#include "platform/windows/message_queue.h"
#include "rxapi11/rxapi11.h"

// Keeps a thread of a worker busy until it is opened.
class Gate : public AS_Message {
public:
    static std::promise<void> Close(AS_ThreadHandler& worker) {
        std::promise<void> open, reached;
        std::future<void> waiting = reached.get_future();
        worker.Post(std::make_unique<Gate>(open.get_future(), std::move(reached)));
        waiting.wait();
        return open;
    }

    Gate(std::future<void> opened, std::promise<void> reached)
        : AS_Message(9), opened_(std::move(opened)), reached_(std::move(reached)) {}
    void Process(AS_Handler&) override {
        reached_.set_value();
        opened_.wait();
    }

private:
    std::future<void> opened_;
    std::promise<void> reached_;
};

class ServicesTest : public platform::WindowTest {
protected:
    static constexpr uint32_t red = 0xFFFF0000, blue = 0xFF0000FF, clear = 0;
    static constexpr UT_Rect square = {.xmax = 10, .ymax = 10};
    // Red in the lower right quarter of the square.
    static constexpr const char* corner = "gc(1, 0, 0); rect(5, 0, 5, 5); page = d(p());\n";

    ServicesTest() { StartScripting(); }
    ~ServicesTest() override {
        services.reset();
        StopScripting();
    }

    void Start(int threads) { services.emplace(threads); }

    template <class Condition>
    void RunUntil(Condition condition) {
        for (host.RunUntilIdle(); !condition(); host.RunUntilIdle())
            platform::WaitMessage(5);
    }

    // Until both workers have nothing left, and their replies have been processed.
    void Settle() {
        RunUntil([&] { return services->renderer.IsQuiet() && services->image_worker.IsQuiet(); });
        host.RunUntilIdle();
    }

    std::string PathOf(const std::string& name) const { return folders.home() + name; }
    bool Exists(const std::string& name) const {
        return std::filesystem::exists(folders.system_home() + "/" + name);
    }
    // A statement that makes a file, by which a test sees how far a render has come.
    std::string Touch(const std::string& name) const {
        return "close(fopen(\"" + folders.system_home() + "/" + name + "\", \"w\"));";
    }
    // One that depends on such a file, and one that waits for it.
    std::string IfThere(const std::string& name, const std::string& then,
                        const std::string& otherwise) const {
        return "try { close(fopen(\"" + folders.system_home() + "/" + name + "\")); " + then +
               " } onerror { " + otherwise + " }";
    }
    std::string WaitFor(const std::string& name) const {
        return "for (;;) " + IfThere(name, "break;", "");
    }
    void MakeFile(const std::string& name) const {
        std::ofstream(folders.system_home() + "/" + name);
    }

    // A blue picture, written by a device of the library.
    std::string MakePhoto(const char* device, const std::string& name, int width, int height,
                          double dots_an_inch = 300) const {
        const double resolution = dots_an_inch / 25.4;
        RX_set_dev_param("render_filename", PathOf(name).c_str(), 0);
        RX_set_dev_param("resolution_x", nullptr, resolution);
        RX_set_dev_param("resolution_y", nullptr, resolution);
        RX_set_render_color_space("device");
        EXPECT_TRUE(RX_device(device, nullptr, 0, 0, width / resolution, height / resolution));
        RX_gc_color_flat(0, 0, 1);
        EXPECT_TRUE(RX_render(RX_page_fill())) << RX_error();
        RX_close_device();
        return PathOf(name);
    }

    std::optional<BGD_Services> services;
};
