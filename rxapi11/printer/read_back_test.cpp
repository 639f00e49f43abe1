// One page through every device, and back into a picture: by other programs where they know the
// format, else by the small readers here.
#include "platform/base/file.h"
#include "platform/draw/device_context.h"
#include "platform/print/devices/printer_devices.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/commands/command.h"
#include "platform/testing/window_test.h"
#include "rxapi11/printer/kvx/driver.h"
#include "rxapi11/scr/screen.h"

#include <bit>
#include <filesystem>
#include <map>

namespace {

using namespace std::string_literals;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

// Eight stripes of 5 x 10 mm: five greys from white to black, then cyan, magenta and yellow.
constexpr int stripes = 8;
constexpr const char* striped_page = R"(
    auto i, c, colours = [array [array 1, 1, 1], [array .75, .75, .75], [array .5, .5, .5],
        [array .25, .25, .25], [array 0, 0, 0], [array 0, 1, 1], [array 1, 0, 1], [array 1, 1, 0]];
    for (i = 0; i < 8; ++i) {
        c = colours[i];
        gc(c[0], c[1], c[2]); rect(i * 5, 0, 5, 10); page = d(p()) over page;
    })";

// For each ink's letter its rows, with amounts from 0 to 1.
using Inks = std::map<char, std::vector<std::vector<double>>>;

double Coverage(const Inks& inks, char ink, int stripe, size_t width) {
    double sum = 0, count = 1e-9;
    if (!inks.contains(ink))
        return 0;
    for (const std::vector<double>& row : inks.at(ink))
        for (size_t x = (10 * size_t(stripe) + 2) * width / 80;
             x < (10 * size_t(stripe) + 8) * width / 80; x++)
            sum += x < row.size() ? row[x] : 0, count++;
    return sum / count;
}

void ExpectStripes(const Inks& inks, size_t width, bool coloured = true) {
    const auto amount = [&](char ink, int stripe) {
        return Coverage(inks, ink, stripe, width) +
               Coverage(inks, char(tolower(ink)), stripe, width) / 3;
    };
    const auto darkness = [&](int stripe) {
        return 1 - (1 - amount('M', stripe)) * (1 - amount('K', stripe));
    };
    for (const char ink : "CMYK"s)
        EXPECT_LT(amount(ink, 0), 0.005) << ink;
    for (int stripe = 1; stripe < 5; stripe++)
        EXPECT_GT(darkness(stripe), darkness(stripe - 1) + 0.01) << stripe;
    EXPECT_GT(darkness(4), 0.97);
    for (int stripe = 5; coloured && stripe < stripes; stripe++)
        for (int ink = 0; ink < 4; ink++)
            EXPECT_NEAR(amount("CMYK"[ink], stripe), ink == stripe - 5, 0.12)
                << stripe << "CMYK"[ink];
}

// Three inks and the black over them leave the light that the page has.
void ExpectTrueGreys(const Inks& inks, size_t width) {
    constexpr double light[] = {1, 0.5225, 0.2140, 0.0509, 0}; // Of the stripes, linear.
    for (int stripe = 0; stripe < 5; stripe++)
        for (const char ink : "CMY"s)
            EXPECT_NEAR((1 - Coverage(inks, ink, stripe, width)) *
                            (1 - Coverage(inks, 'K', stripe, width)),
                        light[stripe], 0.02)
                << stripe << ink;
}

std::vector<double> Dots(std::string_view bytes, int bits = 1, int levels = 2) {
    std::vector<double> dots;
    for (const char byte : bytes)
        for (int shift = 8 - bits; shift >= 0; shift -= bits)
            dots.push_back((byte >> shift & ((1 << bits) - 1)) / (levels - 1.0));
    return dots;
}

Inks ReadPcl(std::string_view code) {
    Inks inks;
    code.remove_prefix(code.find("*b0M") + 4);
    for (size_t plane = 0; code.starts_with("\033*b"); plane++) {
        size_t digits;
        const size_t length = std::stoul(std::string(code.substr(3, 9)), &digits);
        EXPECT_EQ(code[3 + digits], plane % 4 == 3 ? 'W' : 'V');
        inks["KCMY"[plane % 4]].push_back(Dots(code.substr(4 + digits, length)));
        code.remove_prefix(4 + digits + length);
    }
    EXPECT_EQ(code, "\033*rC\033%0BPG;");
    return inks;
}

std::string Unpack(std::string_view packed) {
    std::string bytes;
    while (!packed.empty()) {
        const int count = int8_t(packed[0]);
        bytes += count < 0 ? std::string(size_t(1 - count), packed[1])
                           : std::string(packed.substr(1, size_t(count) + 1));
        packed.remove_prefix(count < 0 ? 2 : size_t(count) + 2);
    }
    return bytes;
}

std::vector<double> FiveLevelDots(std::string_view bytes) {
    std::vector<double> dots;
    for (const char byte : bytes) {
        const int pair = uint8_t(byte) >> 3;
        const int p = pair >= 24 ? pair - 24 : pair >= 16 ? 4 : pair / 4;
        const int q = pair >= 24 ? 4 : pair >= 16 ? pair - 16 : pair % 4;
        dots.insert(dots.end(), {p / 4.0, q / 4.0, (byte & 7) / 4.0});
    }
    return dots;
}

// Both ink-jet printers.
Inks ReadEscapeCodes(std::string_view code) {
    Inks inks;
    bool compressed = false;
    int bits = 1, levels = 2;
    EXPECT_THAT(code, StartsWith(ink_jet_reset));
    for (code.remove_prefix(7); code != "\033@";) {
        if (code.at(0) == '\r' || code[0] == '\f') {
            code.remove_prefix(1);
            continue;
        }
        const std::string_view data =
            code.substr(5, size_t(uint8_t(code.at(3)) | uint8_t(code.at(4)) << 8));
        if (code[2] == 'b')
            compressed = data[0];
        if (code[2] == 't')
            bits = data[0], levels = data[1];
        if (code[2] == 'A') {
            const std::string row =
                compressed ? Unpack(data.substr(1)) : std::string(data.substr(1));
            inks[data[0]].push_back(levels == 5 ? FiveLevelDots(row) : Dots(row, bits, levels));
        }
        code.remove_prefix(5 + data.size());
    }
    return inks;
}

Inks ReadSamples(std::string_view bytes, size_t width, std::string_view letters, bool light) {
    Inks inks;
    for (size_t i = 0; i < bytes.size(); i++) {
        auto& rows = inks[letters[i % letters.size()]];
        if (i / letters.size() % width == 0)
            rows.emplace_back();
        rows.back().push_back(std::fabs(light - uint8_t(bytes[i]) / 255.0));
    }
    return inks;
}

class Devices : public platform::WindowTest {
protected:
    Devices() {
        std::filesystem::current_path(folders.system_home()); // The driver keeps its settings here.
        RX_init(0);
        RX_set_host(platform::HostForDevices(platform::PrintDialogs::shown));
    }
    ~Devices() override {
        RX_exit();
        std::filesystem::current_path("/");
    }

    // Settings are pairs for set_dev_param. Answers the error's number.
    int Print(const std::string& device, const std::vector<std::string>& settings,
              const char* space = "Lab") {
        std::string job = "#[device " + device + "\nset_render_color_space(\"" + space + "\");\n";
        for (const std::string& setting : settings)
            job += "set_dev_param(" + setting + ");\n";
        job +=
            R"(set_dev_param("render_filename", "out"); set_dev_param("output_filename", "out");)";
        std::error_code error;
        platform::WriteFile(folders.home() + "job",
                            job + "\n#]device\n#[document 0 0 40 10\n#[page 1\n" + striped_page +
                                "\n#]page\n#]document\n",
                            error);
        const bool done = RX_parse_file((folders.home() + "job").c_str(), 0);
        const int number = RX_error_num();
        EXPECT_EQ(done, number == 0);
        error_text = done ? "" : RX_error();
        RX_clear_error();
        return number;
    }
    std::string Written(const std::string& name = "out") {
        std::error_code error;
        return platform::ReadFile(folders.home() + name, error).value_or("");
    }
    void Choose(int8_t medium, int8_t quality) {
        kvx_files(current_core(), {}, {})
            .save_settings({{.medium = medium, .quality = quality}, "out", "Photo"});
    }

    platform::TestPrinters printers;
    std::string error_text;
};

TEST_F(Devices, ScitexIsReadByOthers) {
    for (const char* space : {"Lab", "RGB"}) {
        ASSERT_EQ(Print("scitex", {R"("resolution_x", 2.025)", R"("resolution_y", 2)"}, space), 0)
            << error_text;
        EXPECT_EQ(Written().substr(78, 16), "  CT+00000020480");
        EXPECT_EQ(Written().substr(1028, 52),
                  "+.10000000E+02+.39999998E+02+00000000020+00000000081");
        const auto inks = platform::RunCommand({"convert", "sct:out", "-depth", "8", "cmyk:-"});
        ExpectStripes(ReadSamples(inks.value(), 81, "CMYK", false), 81);
    }
}

TEST_F(Devices, EpsIsReadByOthers) {
    const std::vector<std::string> cases[] = {
        {},
        {R"("color_space", "gray")", R"("bits_per_sample", 4)", R"("title", "a\nquit")"},
        {R"("color_space", "cmyk")", R"("data_encoding", "binary")"},
        {R"("color_space", "cmyk")", R"("halftone_cells", 1)", R"("halftone_freq", 2)"},
        {R"("halftone_cells", 0)", R"("halftone_reduction_factor", 3)"},
    };
    for (std::vector<std::string> settings : cases) {
        SCOPED_TRACE(testing::PrintToString(settings));
        const bool inks = !settings.empty() && settings[0].find("cmyk") != std::string::npos;
        const bool grey = !settings.empty() && settings[0].find("gray") != std::string::npos;
        settings.insert(settings.end(), {R"("resolution_x", 12)", R"("resolution_y", 12)"});
        ASSERT_EQ(Print("eps", settings), 0) << error_text;
        EXPECT_THAT(Written(), StartsWith("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 114 29\n"));
        const auto picture = platform::RunCommand(
            {"gs", "-q", "-dBATCH", "-dNOPAUSE", "-r360", "-g570x145", "-dGrayValues=256",
             "-dUseFastColor", inks ? "-sDEVICE=bitcmyk" : "-sDEVICE=bitrgb", "-o", "-", "out"});
        ExpectStripes(ReadSamples(picture.value(), 570, inks ? "CMYK" : "CMY", !inks), 570, !grey);
    }
}

// Each is a grey picture, black where the ink goes.
TEST_F(Devices, EpsFilesOfOneInkShowWhereItGoes) {
    for (const std::string screen : {R"("halftone_freq", 2)", R"("halftone_cells", 1)"}) {
        ASSERT_EQ(Print("eps", {R"("color_space", "cmyk")", R"("separated", 1)", screen,
                                R"("resolution_x", 12)", R"("resolution_y", 12)"}),
                  0)
            << error_text;
        Inks inks;
        for (const char ink : "CMYK"s) {
            const std::string name = "out."s + ink;
            EXPECT_THAT(Written(name), testing::AllOf(HasSubstr("/ncomponents 1 "),
                                                      EndsWith("\n\ngrestore\nend\n")));
            const auto picture =
                platform::RunCommand({"gs", "-q", "-dBATCH", "-dNOPAUSE", "-r360", "-g570x145",
                                      "-dGrayValues=256", "-sDEVICE=bit", "-o", "-", name});
            inks.merge(ReadSamples(picture.value(), 570, {&ink, 1}, true));
        }
        ExpectStripes(inks, 570);
    }
}

TEST_F(Devices, ScreenedPrintersGetTheirCodes) {
    for (const char* space : {"Lab", "RGB"}) {
        ASSERT_EQ(Print("selex", {R"("halftone_freq", 360)"}, space), 0) << error_text;
        EXPECT_THAT(
            Written(),
            StartsWith("\033%-1B\033%1A\033*r-4U\033*t360R\033*p0X\033*p0Y\033*b0M\033*b71V"));
        ExpectStripes(ReadPcl(Written()), 566);
        ExpectTrueGreys(ReadPcl(Written()), 566);
        ASSERT_EQ(
            Print("inkvop", {R"("quality", 50)", R"("paper_orientation", "portrait")"}, space), 0)
            << error_text;
        EXPECT_THAT(Written(), HasSubstr("\033(c\3\0\x10\x10\0\033(d\2\0\1\x68"s));
        EXPECT_THAT(Written(), EndsWith("\f\033(a\1\0\0\033(b\1\0\0\033@"s));
        ExpectStripes(ReadEscapeCodes(Written()), 566);
        ExpectTrueGreys(ReadEscapeCodes(Written()), 566);
    }
}

int DotsInASquare(scr_screen& screen, int ink, int amount, int side) {
    const std::vector<uint8_t> samples(static_cast<size_t>(side), uint8_t(amount));
    std::vector<uint8_t> bits(samples.size() / 8);
    int dots = 0;
    for (int y = 0; y < side; y++) {
        scr_halftone_scanline(screen, ink, 0, y, {samples.data(), side}, bits.data());
        for (const uint8_t byte : bits)
            dots += std::popcount(byte);
    }
    return dots;
}

TEST_F(Devices, BothScreenSetsRiseSteadilyFromNoInkToFull) {
    constexpr int side = 256;
    Core& core = current_core();
    for (const int index : {0, 1}) {
        const auto set = scr_read(core, scr_get_screen(core, index).value());
        ASSERT_TRUE(set);
        for (const double frequency : {360, 180, 60, 20}) {
            const auto screen = scr_screen_new(core, *set, frequency, 360, 4);
            for (int ink = 0; ink < 4; ink++)
                for (int amount = 0; amount <= 255; amount += 15)
                    ASSERT_NEAR(DotsInASquare(*screen, ink, amount, side) * 255.0 / (side * side),
                                amount, amount % 255 ? 7 : 0)
                        << index << " " << frequency << " " << ink;
        }
    }
}

TEST_F(Devices, ThePhotoPrinterPrintsInAllItsModes) {
    const struct {
        int8_t medium, quality;
        size_t width, inks;
    } modes[] = {{0, 0, 472, 4}, {0, -1, 944, 4}, {1, 2, 472, 4}, {1, 3, 944, 6}, {2, 4, 472, 1}};
    for (const auto& mode : modes) {
        SCOPED_TRACE(testing::Message() << int(mode.medium) << " " << int(mode.quality));
        Choose(mode.medium, mode.quality);
        ASSERT_EQ(Print("kvx", {R"("paper_orientation", "portrait")"}), 0) << error_text;
        const Inks inks = ReadEscapeCodes(Written());
        EXPECT_EQ(inks.size(), mode.inks);
        ExpectStripes(inks, mode.width, mode.inks > 1);
        // Without coloured inks the colours print as the greys that they look like.
        constexpr double black[stripes] = {0, 0.25, 0.5, 0.75, 1, 0.30, 0.59, 0.11};
        for (int stripe = 0; mode.inks == 1 && stripe < stripes; stripe++)
            EXPECT_NEAR(Coverage(inks, 'K', stripe, mode.width), black[stripe], 0.03) << stripe;
    }
}

TEST_F(Devices, ThePhotoPrinterIsFoundOnItsPort) {
    ASSERT_EQ(Print("kvx", {R"("render_filename", "/dev/usblp0")", R"("num_copies", 2)"}), 0)
        << error_text;
    EXPECT_THAT(printers.Printed(),
                testing::ElementsAre(HasSubstr("KVX Document"), HasSubstr("KVX Document")));
    EXPECT_EQ(Print("kvx", {R"("render_filename", "/dev/usblp7")"}), 801000);
    EXPECT_THAT(error_text, EndsWith(": Can't open file '/dev/usblp7'."));
    host.message_box_answers = {1};
    EXPECT_EQ(Print("kvx", {R"("render_filename", "/dev/lp0")"}), 801000);
}

TEST_F(Devices, WhatGoesWrongIsSaid) {
    const struct {
        const char *device, *setting;
        int error;
    } cases[] = {
        {"scitex", R"("organization", "lw")", 702052},
        {"scitex", R"("render_filename", "/dev/full")", 604000},
        {"eps", R"("bits_per_sample", 3)", 702018},
        {"eps", R"("halftone_cells", 2)", 1301040},
        {"eps", R"("halftone_cells", "none.ss")", 601013},
        {"eps", R"("render_filename", "/dev/full")", 604000},
        {"selex", R"("resolution_x", 10)", 702060},
        {"selex", R"("output_filename", "/dev/full")", 604000},
        {"inkvop", R"("resolution_x", 10)", 1301089},
        {"inkvop", R"("output_filename", "/dev/full")", 604000},
        {"kvx", R"("printer_model", "Another")", 801000},
        {"kvx", R"("render_filename", "/dev/full")", 801000},
        {"win_dev", R"("quality", 1)", 1301190},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Print(c.device, {c.setting}), c.error) << c.device << c.setting << error_text;
}

// A window with as many colours as a test likes.
class Display : public platform::DeviceContext {
public:
    explicit Display(int bits_per_pixel)
        : DeviceContext(std::make_shared<platform::Surface>(80, 40), {0, 0, 80, 40},
                        platform::Region(platform::Rect{0, 0, 80, 40})),
          bits(bits_per_pixel) {
        FillRect({0, 0, 80, 40}, platform::RGB(0, 0, 255));
    }
    platform::DeviceCaps GetDeviceCaps() const override { return {.bits_per_pixel = bits}; }

    double MeanRed(int left, int top) const {
        double sum = 0;
        for (int i = 0; i < 256; i++)
            sum += surface()->PixelAt({left + i % 16, top + i / 16}) >> 16 & 255;
        return sum / 256;
    }

private:
    int bits;
};

TEST_F(Devices, WindowsShowThePageInTheColoursTheyHave) {
    for (const int bits : {32, 16, 8, 4})
        for (const int transparent : {0, 1}) {
            Display display(bits);
            RX_WindowTarget target = {};
            target.device_context = &display;
            target.width = 80, target.height = 40;
            target.clip_to_window = 1;
            target.transparent = target.draw_rows_at_once = transparent;
            RX_set_render_color_space("RGB");
            RX_set_dev_param("resolution_x", nullptr, 2);
            RX_set_dev_param("resolution_y", nullptr, 2);
            ASSERT_TRUE(RX_device("win_dev", &target, 5, 2, 100, 15)) << RX_error();
            EXPECT_EQ(target.visible_pixels.top, 10);
            EXPECT_EQ(target.visible_area.right, 40);
            EXPECT_EQ(target.palette != nullptr, bits == 8);
            RX_gc_color_flat(0.4, 0.4, 0.4);
            RX_rect(10, 5, 8, 8);
            ASSERT_TRUE(RX_render(RX_draw(RX_path()))) << RX_error();
            ASSERT_TRUE(RX_close_device());
            EXPECT_NEAR(display.MeanRed(20, 14), 102, 6) << bits;
            EXPECT_EQ(display.GetPixel({50, 20}) == platform::RGB(0, 0, 255), transparent) << bits;
            EXPECT_EQ(display.GetPixel({5, 20}), platform::RGB(0, 0, 255));
        }
}

} // namespace
