// The fixture of this room: scripts with the functions of graphic objects, and a way to look at
// what the composition library makes of a gob. With ALBUMIST_KEEP_PICTURES set to a folder, every
// picture is left there.
#pragma once

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "albumist/foundation/colour.h"
#include "albumist/foundation/evaluate_test.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/gob.h"
#include "albumist/gob/kits_test.h"
#include "albumist/gob/natives.h"
#include "albumist/gob/services.h"
#include "platform/base/number.h"
#include "platform/base/test_folder.h"
#include "rxapi11/rxapi11.h"

struct Rendered {
    using Colour = std::array<int, 3>;

    Colour Pixel(int column, int row) const {
        const auto* pixel = &pixels.at(3 * (size_t(row) * size_t(width) + size_t(column)));
        return {pixel[0], pixel[1], pixel[2]};
    }
    Colour At(double x, double y) const {
        return Pixel(int((x - area.xmin) * resolution), int((area.ymax - y) * resolution));
    }
    // What holds all that is darker than a light grey.
    std::optional<UT_Rect> Ink() const {
        std::optional<UT_Rect> ink;
        for (int row = 0; row < height; row++) {
            const uint8_t* greens = &pixels[3 * size_t(row) * size_t(width) + 1];
            for (int column = 0; column < width; column++) {
                if (greens[3 * column] > 200)
                    continue;
                const double x = area.xmin + column / resolution, y = area.ymax - row / resolution;
                const UT_Rect dot =
                    UT_Rect::Around({x, y}, {x + 1 / resolution, y - 1 / resolution});
                ink = ink ? ink->Union(dot) : dot;
            }
        }
        return ink;
    }

    UT_Rect area;
    double resolution;
    int width = 0;
    int height = 0;
    std::vector<uint8_t> pixels = {};
};

inline Rendered::Colour Shown(const O_LabColour& colour) {
    const uint32_t packed = UT_LabToRGB(colour.L, colour.a, colour.b);
    return {int(packed & 255), int(packed >> 8 & 255), int(packed >> 16 & 255)};
}

MATCHER_P(LooksLike, colour, "looks like " + testing::PrintToString(Shown(colour))) {
    return std::ranges::equal(arg, Shown(colour),
                              [](int a, int b) { return std::abs(a - b) < 14; });
}

MATCHER_P2(IsRectNear, rect, tolerance, "is near " + testing::PrintToString(rect)) {
    return std::fabs(arg.xmin - rect.xmin) <= tolerance &&
           std::fabs(arg.xmax - rect.xmax) <= tolerance &&
           std::fabs(arg.ymin - rect.ymin) <= tolerance &&
           std::fabs(arg.ymax - rect.ymax) <= tolerance;
}

inline void PrintTo(const UT_Rect& rect, std::ostream* out) {
    *out << "(" << rect.xmin << ", " << rect.ymin << ") to (" << rect.xmax << ", " << rect.ymax
         << ")";
}

inline UT_Rect Box(double x0, double y0, double x1, double y1) {
    return UT_Rect::Around({x0, y0}, {x1, y1});
}

class Gobs : public testing::Test {
protected:
    static constexpr O_LabColour red = {53, 70, 50}, green = {70, -50, 45}, blue = {40, 20, -65};
    static constexpr O_LabColour black = {0, 0, 0}, white = {100, 0, 0};

    Gobs() {
        StartScripting();
        O_RegisterScriptFunctions();
        RX_init(0);
        Run(kit_makers);
    }
    ~Gobs() override {
        RX_exit();
        StopScripting();
        O_GetServices() = {};
    }

    static void Run(const std::string& statements) { Scripting().run_text(statements, "test"); }
    static std::string ErrorOf(const std::string& expression) {
        Run("static failure = \"\"; try " + expression + "; onerror failure = error;");
        return std::string(Evaluate("failure").text());
    }
    template <class Kind = O_Gob>
    static RC_Ptr<Kind> Gob(const std::string& expression) {
        return ICI_GetHandle<Kind>(Evaluate(expression));
    }
    static RC_Ptr<O_Gob> Read(const std::string& structure) {
        return Gob("read(" + structure + ")");
    }
    static UT_Rect Rect(const std::string& expression) {
        return UT_Rect::FromScript(Evaluate(expression));
    }

    // What a gob writes between the beginning and the end that all page texts have.
    static std::string TextOf(const O_Gob& gob, bool embed_files = false) {
        const std::string text = gob.GenerateScript(true, embed_files)->GetText();
        const size_t start = text.find("s = array(ng);\n") + 15;
        return text.substr(start, text.rfind("page = s[0];\n") - start);
    }

    // On white paper, with `resolution` pixels in a millimetre.
    Rendered RenderText(const std::string& page_text, const UT_Rect& area, double resolution = 4) {
        using platform::NumberG;
        const std::string file = folder.system() + "/page.ppm", dots = NumberG(resolution);
        UT_ParseableString job;
        job.Append("#!Rendrix\n#[device ppm\nset_dev_param(\"render_filename\", \"" + file +
                   "\");\nset_dev_param(\"resolution_x\", " + dots +
                   ");\nset_dev_param(\"resolution_y\", " + dots +
                   ");\nset_dev_param(\"antialias\", 1);\n#]device\n");
        job.Append("#[document " + NumberG(area.xmin) + " " + NumberG(area.ymin) + " " +
                   NumberG(area.xmax) + " " + NumberG(area.ymax) + "\n#[page\n");
        job.Append(page_text + "#]page\n#]document\n");
        if (!RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &job, 0)) {
            const std::string error = RX_error();
            RX_clear_error();
            throw std::runtime_error(error + "\n" + page_text.substr(0, 3000));
        }
        Keep(file);
        Rendered picture = {area, resolution};
        std::ifstream in(file, std::ios::binary);
        std::string word;
        in >> word >> word >> picture.width >> picture.height >> word;
        in.get();
        picture.pixels.resize(3 * size_t(picture.width) * size_t(picture.height));
        in.read(reinterpret_cast<char*>(picture.pixels.data()), std::ssize(picture.pixels));
        return picture;
    }
    Rendered Render(const O_Gob& gob, const UT_Rect& area = Box(0, 0, 40, 40),
                    double resolution = 4) {
        return RenderText(gob.GenerateScript(/*opaque=*/false)->GetText(), area, resolution);
    }

    platform::TestFolder folder;

private:
    void Keep(const std::string& file) {
        if (const char* place = std::getenv("ALBUMIST_KEEP_PICTURES")) {
            const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
            std::filesystem::copy_file(
                file, place + ("/" + name) + "_" + std::to_string(++pictures_) + ".ppm",
                std::filesystem::copy_options::overwrite_existing);
        }
    }

    int pictures_ = 0;
};
