// The heaviest border of the art folder, from its page text to its pixels: on a screen, and on A4
// at 300 dpi. Times are those of the processor, and the label names the next heaviest too.
#include <benchmark/benchmark.h>

#include <ctime>
#include <map>

#include "albumist/foundation/script_call.h"
#include "albumist/foundation/text.h"
#include "albumist/shell/unattended_album.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"
#include "platform/windows/memory_host.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int tries = 5, borders_named = 6;

// The page text of each border, by the path of its kit.
std::map<std::string, std::string> BorderTexts() {
    Scripting().run_text(R"(
        extern border_texts = array(), group, art, name;
        ART_ensure_art_cache_available(0);
        forall (group in ART_cache_get().art_type["page border"])
            forall (art, name in group)
                if (name != "group_lang") {
                    push(border_texts, art.kit_file);
                    push(border_texts, ART_get_unreshaped_art_script(
                        NULL, art.kit_file, "page border", 0, 0, 0, 0, NULL)[4]);
                })");
    ici::Value list;
    Scripting().look_up("border_texts", list);
    std::map<std::string, std::string> texts;
    for (size_t i = 0; i + 1 < list.size(); i += 2)
        texts.emplace(ICI_2string(list.at(i)), ICI_2string(list.at(i + 1)));
    return texts;
}

// Pixels of four bytes, as a screen has them. They are made once: fresh memory is slow.
class Canvas {
public:
    explicit Canvas(double dots_per_inch) {
        const double resolution = dots_per_inch / 25.4;
        const int width = int(297 * resolution), height = int(210 * resolution);
        pixels_.resize(size_t(width) * size_t(height));
        image_ = {
            width, height,        resolution, resolution, 3, 8, 4 * width, RX_ALPHA_PREMULTIPLIED,
            "RGB", pixels_.data()};
    }

    // Infinite when the text cannot be drawn.
    double SecondsToDraw(const std::string& text) {
        UT_ParseableString job;
        job.Append("#[document 0 0 297 210\n#[page\n" + text + "\n#]page\n#]document\n");
        const std::clock_t start = std::clock();
        RX_set_dev_param("antialias", nullptr, 1);
        RX_set_render_color_space("device");
        const bool drawn = RX_device("memory_image", &image_, 0, 0, 297, 210) &&
                           RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &job, 0);
        return RX_close_device() && drawn ? double(std::clock() - start) / CLOCKS_PER_SEC
                                          : HUGE_VAL;
    }

private:
    std::vector<uint32_t> pixels_;
    RX_MemoryImage image_;
};

void HeaviestBorder(benchmark::State& state) {
    const platform::PrivateFolders folders;
    const platform::TestPrinters printers;
    platform::MemoryHost::Install();
    const UnattendedAlbum program;
    Canvas canvas(double(state.range(0)));
    std::multimap<double, std::string, std::greater<>> ranking;
    for (const auto& [path, text] : BorderTexts()) {
        double least = HUGE_VAL;
        for (int i = 0; i < tries; i++)
            least = std::min(least, canvas.SecondsToDraw(text));
        ranking.emplace(least, path);
    }
    if (ranking.empty() || ranking.begin()->first == HUGE_VAL)
        return state.SkipWithError("The borders cannot be drawn.");
    for (auto _ : state)
        state.SetIterationTime(ranking.begin()->first);

    std::string label;
    for (int named = 0; const auto& [seconds, path] : ranking)
        if (named++ < borders_named)
            label += path + " " + std::to_string(std::lround(1000 * seconds)) + "  ";
    state.SetLabel(label);
}
BENCHMARK(HeaviestBorder)
    ->Arg(96)
    ->Arg(300)
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
