// A4 pages with four photos of 12 megapixels each, at 300 dpi into "PDF file": in this process, and
// on the whole road through the print component and the print server. No photo is used twice.

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <sys/resource.h>

#include "bench/pictures/camera_photo.h"
#include "platform/base/test_folder.h"
#include "platform/print/devices/printer_devices.h"
#include "platform/print/spooler.h"
#include "platform/windows/message_queue.h"
#include "printcom/client/create_component.h"

namespace {

using namespace platform;

// The person's home for one measurement, with the photos and the page script in it.
class Album {
public:
    explicit Album(int64_t pages) {
        setenv("HOME", home_.system().c_str(), 1);
        setenv("XDG_CONFIG_HOME", home_.system().c_str(), 1);
        unsetenv("DISPLAY");
        unsetenv("WAYLAND_DISPLAY");
        write_photo(home_.system() + "/photo", 4000, 3000);
        std::ofstream file(SystemPath(script()));
        file << "#[document 0 0 210 297\n";
        for (int64_t page = 0; page < pages; page++) {
            file << "#[page\nauto picture, size;\n";
            for (int i = 0; i < 4; i++)
                file << PlacedPhoto(10 + i % 2 * 97, 50 + i / 2 * 120);
            file << "#]page\n";
        }
        file << "#]document\n";
    }

    std::string script() const { return home_.path() + "script"; }
    std::string job() const { return home_.path() + "job"; }

private:
    std::string PlacedPhoto(int x, int y) {
        const std::string photo = home_.system() + "/" + std::to_string(photos_++) + ".jpg";
        std::filesystem::copy_file(home_.system() + "/photo", photo);
        return "picture = image(\"" + photo + "\"); size = image_info(picture);\nsx(); translate(" +
               std::to_string(x) + ", " + std::to_string(y) +
               "); scale(93 / size.width_mm, 69.75 / size.height_mm); page := d(picture); rx();\n";
    }

    TestFolder home_;
    int photos_ = 0;
};

std::shared_ptr<RXPC_IPrintRXScript> SetUpJob(const ObjectRef& component) {
    PRINTDLG dialog = {DocumentProperties(*OpenPrinter(pdf_printer_name)),
                       DEVNAMES{"", std::string(pdf_printer_name), ""}};
    auto print = QueryInterface<RXPC_IPrintRXScript>(component);
    print->CreatePrintJob3("Album", 1, &dialog, RXPC_ColourModeEnumNormalInk, 300);
    print->SetDevParamLong("quality", 90);
    return print;
}

void pages_into_pdf(benchmark::State& state) {
    RX_set_host(HostForDevices(PrintDialogs::refused));
    const Album album(state.range(0));
    ObjectRef component;
    CreatePrintComponent(component);
    SetUpJob(component)->WriteRXPrintFile(album.script(), album.job());
    for (auto _ : state) {
        if (!RX_init(0) || !RX_parse_file(album.job().c_str(), 0))
            state.SkipWithError(RX_error());
        RX_exit();
    }
    rusage usage = {};
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak MB"] = static_cast<double>(usage.ru_maxrss) / 1024;
}

struct Completion : Implements<RXPC_IJobPrintCallback> {
    int32_t PrintJobProgress(int32_t, const std::string&, int16_t) override { return 0; }
    int32_t PrintJobComplete(int32_t, const std::string&, int16_t,
                             const std::string& text) override {
        error = text;
        PostQuitMessage(0);
        return 0;
    }
    std::string error;
};

void album_through_the_server(benchmark::State& state) {
    const Album album(40);
    ObjectRef component;
    CreatePrintComponent(component);
    const auto completion = std::make_shared<Completion>();
    QueryInterface<RXPC_IPrintQueue>(component)->Advise(completion);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        int32_t job = 0;
        SetUpJob(component)->RunJob(album.script(), job);
        state.counters["handed over after s"] =
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        for (Message message; job != 0 && GetMessage(message);)
            DispatchMessage(message);
        if (job == 0 || !completion->error.empty())
            state.SkipWithError(("Not printed. " + completion->error).c_str());
    }
}

BENCHMARK(pages_into_pdf)->Arg(1)->Arg(10)->Arg(40)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(album_through_the_server)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace
