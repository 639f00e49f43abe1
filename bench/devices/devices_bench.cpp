// A photo that fills an A4 page at 600 dots an inch, as four inks of one bit: screened, and by
// error diffusion. Ghostscript does the same from the same file. Nothing is kept of the result.
#include "platform/testing/commands/command.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/source_path.h"
#include "rxapi11/rxapi11.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

namespace {

const std::string photo = platform::SourcePath("data/samples/photos/alps.jpg");

void with_library(benchmark::State& state, const char* device, const char* settings) {
    const platform::PrivateFolders folders;
    std::filesystem::current_path(folders.system_home());
    RX_init(0);
    std::ofstream("job") << "#[device " << device << "\n"
                         << settings << R"(
        set_dev_param("render_filename", "/dev/null");
        set_dev_param("resolution_x", 23.622); set_dev_param("resolution_y", 23.622);
        set_render_color_space("RGB");)"
                         << "\n#]device\n#[document 0 0 210 297\n#[page\n"
                         << "auto photo = image(\"" << photo << R"("), size = image_info(photo);
        scale(210 / size.width_mm, 297 / size.height_mm);
        page = draw(photo);)"
                         << "\n#]page\n#]document\n";
    for (auto _ : state)
        if (!RX_parse_file("job", 0))
            state.SkipWithError(RX_error());
    RX_exit();
    std::filesystem::current_path("/");
}
BENCHMARK_CAPTURE(with_library, screened, "eps",
                  R"(set_dev_param("color_space", "cmyk"); set_dev_param("halftone_cells", 1);
                     set_dev_param("halftone_freq", 4); set_dev_param("data_encoding", "binary");)")
    ->UseRealTime();
BENCHMARK_CAPTURE(with_library, diffused, "kvx", "")->UseRealTime();

void with_ghostscript(benchmark::State& state, const char* device, const char* depth) {
    const auto size = platform::RunCommand({"identify", "-format", "/w %w def /h %h def ", photo});
    const std::string page = size.value() + "595 842 scale w h 8 [w 0 0 h neg 0 h] (" + photo +
                             ") (r) file /DCTDecode filter false 3 colorimage showpage";
    for (auto _ : state)
        if (!platform::RunCommand({"gs", "-q", "--permit-file-read=" + photo, "-r600",
                                   "-sPAPERSIZE=a4", device, depth, "-o", "/dev/null", "-c", page}))
            state.SkipWithError("Ghostscript failed");
}
BENCHMARK_CAPTURE(with_ghostscript, screened, "-sDEVICE=bitcmyk", "-dGrayValues=2")->UseRealTime();
BENCHMARK_CAPTURE(with_ghostscript, diffused, "-sDEVICE=cdj550", "-dBitsPerPixel=32")
    ->UseRealTime();

} // namespace
