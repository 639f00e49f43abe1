#include <clocale>

#include "albumist/gob/call_cache.h"
#include "albumist/gob/colour_blend.h"
#include "albumist/gob/gob_test.h"
#include "albumist/gob/image_gob.h"

namespace {

using testing::EndsWith;
using testing::HasSubstr;

using PageText = Gobs;

size_t Occurrences(const std::string& text, std::string_view part) {
    size_t count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1))
        count++;
    return count;
}

TEST_F(PageText, BeginsAndEndsAlike) {
    Run("static gob = ogob_CreateShapeGob(edge(0, 0, 1, 1));");
    EXPECT_EQ(Evaluate("og_GenerateScript(gob, 1, 0)").text(),
              "auto m=move, l=line, c=curve;\ngc_cspace(\"Lab\");\ngc_color(100, 0, 0);\n"
              "rect(0,0,0,0);\nauto ng;\nng=draw(path());\nauto s;\ns = array(ng);\n"
              "s[0]=ng;\npage = s[0];\ns = NULL;\n");
    EXPECT_THAT(std::string(Evaluate("og_GenerateScript(gob, 0, 0, \"pg_gob\")").text()),
                EndsWith("pg_gob := s[0];\ns = NULL;\n"));
}

TEST_F(PageText, OfEachKind) {
    Run(R"(static bent = array(struct("open", 1, "points",
               array(at(0,0), at(1.5,0) + [struct ox = 2.0, oy = 1], at(1e7,-0.00001234567))));
           static none = box(0, 0, 1, 1, bare);)");
    const std::string path = "m(0, 0);\nl(1.5, 0);\nc(2, 0, 1e+07, -1.23457e-05, 1e+07, "
                             "-1.23457e-05);\nfinish_edge();\ns[0][0]= path();\n";
    const std::string line =
        "gc_draw_style(\"stroked\");\ngc_font_draw_style(0);\ngc_line_join_style(\"round\");\n"
        "gc_line_cap_style(\"butt\");\ngc_stroke_width(2);\ngc_dash(0);\n";
    const std::string filled = "gc_draw_style(\"odd_even\");\ngc_font_draw_style(1);\n";
    const std::pair<std::string, std::string> cases[] = {
        {"group(\"in\", array(none, none, none))",
         "s[0]=ng;\ns[1]=ng;\ns[0]:=s[1];\ns[1]=ng;\ns[0]in=s[1];\n"},
        {"shape(bent, flat(faded(red, 50)))",
         "s[0]=array();\n" + filled + "gc_color(53, 70, 50);\ngc_opacity(0.5);\n" + path +
             "s[0][1] = draw(s[0][0]);\ns[0]=s[0][1];\n"},
        {"shape(array(struct(\"points\", array())), pen(\"flat\", red, 1))",
         "s[0]=array();\ns[0]=ng;\n"},
        {"shape(bent, pen(\"flat\", white, 2) + [struct sfill = \"clipstroke\", sdash = [array]])",
         "s[0]=array();\n" + path + "s[0][1]=ng;\n" + line +
             "gc_opacity(1);\ns[0][2] = draw(s[0][0]);\n" + filled +
             "gc_color(0, 0, 0);\ns[0][3] = draw(s[0][0]);\n"
             "s[0] = s[0][1] over (s[0][2] out s[0][3]);\n"},
        {"shape(bent, tiled(box(1, 2, 4, 6, bare)))",
         "s[0]=array();\n" + path +
             "new_tile(3, 4);\ngc_cspace(\"Lab\");\ntranslate(-1, -2);\ns[1]=ng;\nauto tile;\n"
             "translate(1, 2);\ntile = render_tile(s[1]);\ngc_cspace(\"Lab\");\ns[1]=NULL;\n"
             "gc_color(tile, 5e+06, -2.00001);\n" +
             filled +
             "s[0][1] = draw(s[0][0]);\ngc_color(100, 0, 0);\ngc_opacity(1);\ns[0]=s[0][1];\n"},
        {"filter(none, [struct type = \"sharpen\", radius = 1.0, strength = 2.0, tol1 = 3.0,"
         "tol2 = 4.5])",
         "s[0]=ng;\ns[0] = unsharp_mask(s[0], 1, 1, 2, 3, 4.5, [set 0], 1);"},
        {R"([struct what = "image", fname = "C:\\a\"b\n", dh = 4.0, dv = 3.0] + matrix(2,0,0,2,5,6))",
         "save_matrix();\nconcat_matrix([struct a=2, b=0, c=0, d=2, tx=5, ty=6]);\n"
         "gc_image_transform_style(\"box\", 1, 1, 1);\n"
         "s[0] = draw(image(\"C:\\\\a\\\"b\\012\"));\nrestore_matrix();\n"},
    };
    for (const auto& [structure, text] : cases)
        EXPECT_EQ(TextOf(*Read(structure)), text) << structure;
}

TEST_F(PageText, OfTheSlidersOfAPhoto) {
    Run("static none = ogob_CreateShapeGob();");
    const auto curve = [](int channel, const char* numbers) {
        const std::string n = std::to_string(channel);
        return "arg[" + n + "] = [struct\n    inchan = " + n + ",\n" + numbers + "\n];\noutset[" +
               n + "] = 1;\ninset[" + n + "] = 1;\n\n";
    };
    const char* strength =
        "    y_start = -52.6051,\n    y_end = 52.6051,\n    x_start = -127,\n"
        "    x_cutoffs = [array 127, ],\n    coeffs = [array 0, 0.414214, 0, 0, ]";
    EXPECT_THAT(
        TextOf(*Gob("ogob_CreateColourAdjustment(0.25, 0.5, -0.5, none)")),
        EndsWith("auto arg, inset, outset;\narg = [array ];\ninset = [set ];\noutset = [set ];\n" +
                 curve(0, "    y_start = 0,\n    y_end = 100,\n    x_start = 14.3332,\n"
                          "    x_cutoffs = [array 65.2858, ],\n"
                          "    coeffs = [array -28.1305, 1.96261, 0, 0, ]") +
                 curve(1, strength) + curve(2, strength) +
                 "auto map;\nmap=make_cmap(\"Lab\", NULL,\"Lab\", NULL, coladjfunc, arg,inset, "
                 "outset);\ns[0] = cmap(s[0], map, 0);\n"
                 "arg=NULL;\ninset=NULL;\noutset=NULL;\nmap=NULL;\n"));
    EXPECT_EQ(TextOf(*Gob("ogob_CreateColourAdjustment(0.0, NULL, 1, none)")), "s[0]=ng;\n");
}

TEST_F(PageText, HasFunctionsAndFilesOnce) {
    std::ofstream(folder.system() + "/file") << "a\n#]page";
    Run("static soft = filter(struct(\"what\", \"image\", \"fname\", \"" + folder.system() +
        "/file\", \"dh\", 1.0, \"dv\", 1.0) + matrix(1,0,0,1,0,0), blur(\"simple_blur\", 2, 0));");
    const RC_Ptr<O_Gob> twice = Read("group(NULL, array(soft, soft))");
    for (int output = 0; output < 2; output++) {
        const std::string text = TextOf(*twice, /*embed_files=*/true);
        EXPECT_EQ(Occurrences(text, "static gaussian_blur_a("), 1u);
        EXPECT_EQ(Occurrences(text, "read_data, tf);\n#data 8\n*a\n#]page\n#end_data\n"), 1u);
        EXPECT_EQ(Occurrences(text, "s[1] = convolve(s[1], gaussian_blur_b,\n[array 2], "
                                    "\"sample_integral\", 2, 1.0, [set 0, 1, 2, 3], 1);\n"),
                  1u);
    }
}

TEST_F(PageText, SetsOnlyWhatChanges) {
    UT_StringBuffer text;
    O_GCCallCache out(text);
    for (const double lightness : {50.0, 50.00005})
        out.SetColour({lightness, 0, 0});
    out.SetColourPair({50, 0, 0}, {1, 2, 3});
    out.SetColour({50, 0, 0});
    for (int twice = 0; twice < 2; twice++) {
        out.SetOpacityPair(0.5, 1);
        out.SetDashArray(std::array{0.0, 1.5});
    }
    out.Reset();
    out.SetColour({50, 0, 0});
    EXPECT_EQ(text.GetText(),
              "gc_color(50, 0, 0);\ngc_color(50, 0, 0,1, 2, 3);\ngc_color(50, 0, 0);\n"
              "gc_opacity(0.5, 1);\ngc_dash(0, 1.5);\ngc_color(50, 0, 0);\n");
}

TEST_F(PageText, SeeksAFontThreeTimes) {
    UT_StringBuffer text;
    O_GCCallCache out(text);
    out.SetFont("N\"", "F\\", true, false, 2.5);
    out.SetFont("N\"", "F\\", true, false, 2.5);
    EXPECT_EQ(text.GetText(), R"(auto f,rf;
try
{
    f=load_font("[font]family=F\\; weight=700; italic=0");
    gc_font(f, 0.0);
    gc_font_matrix([struct]);
    gc_font_scale(2.5, 2.5);
}
onerror
{
    try
    {
        f=load_font("[font]N\"");
        gc_font(f, 0.0);
        gc_font_matrix([struct]);
        gc_font_scale(2.5, 2.5);
    }
    onerror
    {
        try
        {
            gc_font(SanSerifBold, 2.5);
        }
        onerror
        {
            ;
        }
    }
}
)");
}

TEST_F(PageText, OfABlendHasABandForEachPairOfColours) {
    EXPECT_THAT(
        TextOf(*Read(R"(box(0, 0, 20, 5, struct("fill", "ablend", "flabo", red + faded(black, 50) +
                        blue, "points", array(at(0,1), at(4,1), at(10,1)))))")),
        HasSubstr("gc_color(0, 0, 0);\ngc_opacity(1);\ns[1] = draw(s[0][0]);\n"
                  "m(0, 0);\nl(0, 5);\nl(4, 5);\nl(4, 0);\nclose_edge();\n"
                  "gc_color(53, 70, 50, 0, 1, 0, 0, 0, 4, 1);\ngc_opacity(1, 0, 1, 0.5, 4, 1);\n"
                  "s[0][1] = draw(path());\n"
                  "m(4, 0);\nl(4, 5);\nl(20, 5);\nl(20, 0);\nclose_edge();\n"
                  "gc_color(0, 0, 0, 4, 1, 40, 20, -65, 10, 1);\ngc_opacity(0.5, 4, 1, 1, 10, 1);\n"
                  "s[0][1] plusc= draw(path());\ns[0][1] in= s[1];\ns[1] = NULL;\n"));

    // A reshaped blend is straight again.
    Run("static colours = red + green + blue, points = array(at(0,0), at(2,6), at(10,10));");
    O_ColourBlend blend = O_ColourBlend::FromScript(Evaluate("colours"), Evaluate("points"));
    blend.PrepareReshape(Box(0, 0, 10, 10), {});
    blend.Reshape(10);
    EXPECT_NEAR(blend.position(1).x, 4, 1e-9);
    EXPECT_NEAR(blend.position(1).y, 4, 1e-9);
}

TEST_F(PageText, OfASegmentForgetsWhatWasSet) {
    const RC_Ptr<O_Gob> segment = O_ScriptSegmentGob::Create("text", "result", Box(0, 0, 1, 1));
    segment->TransformAndNotify(UT_Matrix::Scale(2, 3));
    EXPECT_EQ(TextOf(*segment), "save_matrix();\nconcat_matrix([struct a=2, b=0, c=0, d=3, tx=0, "
                                "ty=0]);\n{\ntext\ns[0] = result;\n}\nrestore_matrix();\n"
                                "gc_cspace(\"Lab\");\n");
    EXPECT_THROW(O_ScriptSegmentGob::Create("text", "result", Box(0, 0, 0, 0.00001)),
                 O_GobException);
}

TEST_F(PageText, IsTheSameWithADecimalComma) {
    struct Comma : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
    };
    const RC_Ptr<O_Gob> gob = Read("box(0.5, 0.25, 1234.5, 2, flat(faded(red, 50)))");
    const std::string text = TextOf(*gob);
    const std::locale before = std::locale::global(std::locale(std::locale(), new Comma));
    std::setlocale(LC_NUMERIC, "de_DE.UTF-8"); // Where the machine has it.
    EXPECT_EQ(TextOf(*gob), text);
    std::locale::global(before);
}

} // namespace
