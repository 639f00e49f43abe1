// Jobs through the public functions: what their scripts draw, and how they fail.
#include "rxapi11/rxapi11.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>

namespace {

struct Text {
    std::string text;
    size_t piece = 1000; // bytes that are delivered at once
    const char* error = nullptr;
    size_t at = 0;
};

int read_text(void* buffer, int, int count, void* user) {
    Text& job = *static_cast<Text*>(user);
    const size_t size = std::min({size_t(count), job.piece, job.text.size() - job.at});
    std::memcpy(buffer, job.text.data() + job.at, size);
    job.at += size;
    return int(size);
}

int read_error(char* text, int size, void* user) {
    const char* error = static_cast<Text*>(user)->error;
    if (error)
        std::snprintf(text, size_t(size), "%s", error);
    return error != nullptr;
}

// "ok", or the number of the error and its text.
std::string outcome(int success) {
    std::string result = "ok";
    if (!success)
        result = std::to_string(RX_error_num()) + " " + (RX_error() ? RX_error() : "without error");
    RX_clear_error();
    return result;
}

std::string parse(Text job) {
    return outcome(RX_parse(read_text, read_error, &job, 0));
}

// Runs a page of 4 by 2 pixels and answers them row by row: a letter for a plain colour, else the
// red and the green in hexadecimal. Or the error.
std::string page(const std::string& script, size_t piece = 1000) {
    unsigned char pixels[2][4][4] = {};
    RX_MemoryImage image = {4, 2, 1, 1, 3, 8, 16, 1, "RGB", pixels};
    RX_set_render_color_space("device");
    RX_set_dev_param("antialias", nullptr, 0);
    EXPECT_TRUE(RX_device("memory_image", &image, 0, 0, 4, 2));
    const std::string result =
        parse({"#[document 0 0 4 2\n#[page\n" + script + "\n#]page\n#]document\n", piece});
    EXPECT_TRUE(RX_close_device()); // the job has closed it
    if (result != "ok")
        return result;
    std::string text;
    for (const auto& row : pixels) {
        for (const auto& p : row) {
            constexpr std::string_view letters = "kbgcrmyw";
            const bool plain = std::all_of(p, p + 3, [](int c) { return c == 0 || c == 255; });
            char shade[8];
            std::snprintf(shade, sizeof shade, "%02X%02X", p[0], p[1]);
            text += plain ? std::string(1, letters[size_t((p[0] & 4) | (p[1] & 2) | (p[2] & 1))])
                          : shade;
        }
        text += ' ';
    }
    return text;
}

// What a script says with fail().
std::string said(const std::string& script) {
    const std::string result = page(script);
    const size_t colon = result.find(": ");
    return colon == result.npos ? result : result.substr(colon + 2);
}

class Jobs : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(RX_init(0)); }
    void TearDown() override { RX_exit(); }
};

} // namespace

TEST_F(Jobs, DrawPages) {
    constexpr struct {
        const char* script;
        const char* pixels;
    } pages[] = {
        {"", "wwww wwww "},
        {"gc(1,0,0); rect(1,0,2,1); page := draw(p());", "wwww wrrw "}, // the page's y goes up
        {"gc(1,0,0); m(1,0); rect(2,1); m(0,1); rl(1,0, 0,1); l(0,2); ce(); page := p();",
         "rwww wrrw "},
        {"gc(0,0,1); translate(1,1); scale(2,1); rect(0,0,1,1); page := d(p());", "wbbw wwww "},
        {"sx(); concat_matrix([struct tx=2,]); gc(0,1,0); rect(0,0,1,1); page := p(); rx();"
         "rect(0,1,1,1); page := p();",
         "gwww wwgw "},
        {"rect(0,0,3,2); auto a = array(); a[0] = p(); rect(2,0,2,2); gc(1,0,0);"
         "page := a[0] xor p();",
         "rrwr rrwr "},
        {"rect(0,0,2,2); page = composite(p(), \"over\", page); go(0.5); page := page_fill();",
         "kk7F7F7F7F kk7F7F7F7F "},
        {"gs(); gc(1,0,0); gc_copy(3); gr(); gc_copy(1, 0); gc(0,1,0); gc_swap(\"color\", 1);"
         "rect(0,0,4,1); page := p();",
         "wwww kkkk "},
        // A subpage has a state and a path of its own, and is transparent at first.
        {"gc(1,0,0); m(0,0); l(3,0);\n#[subpage\nscale(2); rect(1.5,0,1,1); page := p();\n"
         "#]subpage\nl(3,2); l(0,2); ce(); page := p(); page := subpage;",
         "rrrk rrrk "},
        {"auto g = page; if (eq(draw(g), g) && !eq(draw(p()), draw(p()))) page = page_fill();",
         "kkkk kkkk "},
        {"page = cmap(page, [array 1,0,0,0,0, 0,1,0,0,-1, 0,0,1,0,0, 0,0,0,1,0]);", "mmmm mmmm "},
    };
    for (const auto& one : pages)
        for (size_t piece : {1, 1000})
            EXPECT_EQ(page(one.script, piece), one.pixels) << one.script;
}

TEST_F(Jobs, AnswerScripts) {
    constexpr struct {
        const char* script;
        const char* answer;
    } questions[] = {
        {"m(0,0); l(1,0, 1,1); fe(); fail(string(nels(edges(p())[0].coords)));", "14"},
        {"m(0,0); l(1,0, 1,1); ce(); fail(string(nels(edges(p())[0].coords)));", "20"},
        {"static n(e) { return nels(e[0].coords); } arc_acw(0,0,1,0,2*pi); auto a; a = edges(p());"
         "arc_cw(0,0,1,0,pi/2); fail(sprintf(\"%d %d\", n(a), n(edges(p()))));",
         "26 20"},
        {"arc_acw(0,0,1,0,1e30); fail(string(nels(edges(p())[0].coords) < 3000));", "1"},
        {"auto x, y; m(1,0.5); rm(1,1); current_point(&x, &y); fail(sprintf(\"%g %g\", x, y));",
         "2 1.5"},
        {"auto r; rect(1,0,2,1); r = gob_bounding_box(p());"
         "fail(sprintf(\"%d %g %g %g %g\", r.infinite, r.bounds[0], r.bounds[1], r.bounds[2],"
         "r.bounds[3]));",
         "0 3 1 1 0"},
        {"fail(sprintf(\"%d %d\", gob_bounding_box(p()) == NULL, gob_bounding_box(page_fill())"
         ".infinite));",
         "1 1"},
        {"gc(1,2,3,4,5,6,7,8,9,10,11,12); auto c, s, x; s = \"\"; c = gc();"
         "forall (x in c) s = s + string(x) + \" \"; fail(s);",
         "1 2 3 4 5 6 7 8 9 10 11 12 "},
        {"gc_dash(1, 2, 0); gc_dash(2); fail(string(nels(gc_dash())));", "1"},
        {"gc_set_antialiasing(0.0); gc_draw_style(\"stroked\"); gc_line_cap_style(\"round\");"
         "fail(sprintf(\"%d %s %s %s\", gc_set_antialiasing(), gc_draw_style(),"
         "gc_line_cap_style(), gc_cspace()));",
         "1 stroked round RGB"},
        {"fail(typeof(p() + p()) + typeof(p() over page) + typeof(Serif) + software_name);",
         "pathgobfontRendrix"},
        // Arguments
        {"rect(10,20);", "There is no current point"},
        {"l(1,2);", "There is no current point"},
        {"m(0,0); l(1,2,3);", "Lines need two numbers each"},
        {"gc(1,2,3,4,5);", "5 arguments given to gc, but it takes 10"},
        {"gc_opacity(1.5);", "argument 1 of gc_opacity() incorrectly supplied as 1.5"},
        {"gc_draw_style(\"red\");",
         "argument 1 of gc_draw_style() incorrectly supplied as \"red\""},
        {"gc_dash(0,0,0);", "A dash pattern needs a length above 0"},
        {"skew(0,3*pi/2);", "The y angle of a skew must not be a right angle"},
        {"gr();", "A graphics state is to be restored, but none was saved"},
        {"composite(page,\"under\",page);", "There is no operation \"under\""},
        {"draw(3);", "attempt to convert int into gob"},
        {"page := 3;", "attempt to perform \"a gob rover= 3\""},
        {"scale(0); edges(p());", "The current matrix presses the page flat"},
    };
    for (const auto& one : questions)
        EXPECT_EQ(said(one.script), one.answer) << one.script;
}

TEST_F(Jobs, KnowTextsFontsAndColourMaps) {
    constexpr struct {
        const char* script;
        const char* answer;
    } questions[] = {
        {"static f(x) { return x; } auto g = [func f], s = [struct a=2.4,b=0,];"
         "fail(sprintf(\"%g %d %d %d\", g(s.a), nels([set \"3\",\"5\",]), nels([struct]),"
         "nels([array ])));",
         "2.4 2 0 0"},
        {"gc_font(SansSerif, 2); m(0,0); auto a; a = t(\"ab\", 1);"
         "fail(typeof(a + a) + typeof(a + p()) + typeof(text_path(a)));",
         "textpathpath"},
        {"t(\"a\");", "There is no current point"},
        {"m(0,0); t(\"a\", 1, 2);", "argument 2 of t() incorrectly supplied as 1"},
        {"char_metrics(\"ab\");", "argument 1 of char_metrics() incorrectly supplied as \"ab\""},
        {"make_font(\"stroked\");",
         "argument 1 of make_font() incorrectly supplied as \"stroked\""},
        {"make_font(5);", "argument 1 of make_font() incorrectly supplied as 5"},
        // A character of its own: the horizontal way counts for vertical lines too.
        {"auto f = make_font(); add_char_to_font(f, \"x\", [array [struct coords=[array 0,0,"
         "0,0,1,1,1,1]]], [struct horz_set_x=0,horz_set_y=0,horz_set_dx=2048,horz_set_dy=0]);"
         "gc_font(f, 1); fail(sprintf(\"%g %d\", char_metrics(\"x\").set_dx, next_char(f, 0)));",
         "1 120"},
        {"fail(utf([array 0, 1], [array 65, 66]) + utf(\"abc\", \"win_1252\"));", "ABabc"},
        {"make_cmap(1,2,3,4,5,6,7);", "7 arguments given to make_cmap, but it takes 10"},
        {"cmap(page, make_cmap(\"RGB\", NULL, \"RGB\", NULL, NULL, 0, [set 0,4], NULL), 1);",
         "The set of channels has a wrong member"},
        {"static f(user, from, to) { to[0] = to[1] = to[2] = user; }"
         "page = cmap(page, make_cmap(\"RGB\", NULL, \"RGB\", NULL, f, 0), 1);",
         "kkkk kkkk "},
        {"static f(user, from, to) { to[0] = to[1] = to[2] = 0; }"
         "static curve(channel, value, user) { fail(user); }"
         "make_cmap(\"RGB\", NULL, \"RGB\", NULL, f, \"mine\", NULL, NULL, 16, curve);",
         "mine"},
    };
    for (const auto& one : questions)
        EXPECT_EQ(said(one.script), one.answer) << one.script;
}

TEST_F(Jobs, CarryData) {
    // The sizes of the pieces that read_data answers, and a sum over all bytes.
    const auto pieces = [&](const std::string& data) {
        return said("static f(r) { auto d, i, s, t; t = 0; s = \"\"; while (d = read_data(r)) {"
                    "s = s + string(nels(d)) + \" \"; for (i = 0; i < nels(d); ++i) t = t + d[i]; }"
                    "fail(s + string(t)); } f(read_data_init());\n" +
                    data);
    };
    EXPECT_EQ(pieces("#data 8\n*\r\n#]page\n#end_data\n"), "8 564");
    EXPECT_EQ(pieces("#data 100\n*" + std::string(100, '\x01') + "\n#hex 100\n" +
                     std::string(200, '0') + "\n#end_data\n"),
              "120 80 100");
    EXPECT_EQ(pieces("#data 10000\n *" + std::string(10000, '\x01') + "\n#end_data \n"),
              "4000 4000 2000 10000");
    EXPECT_EQ(pieces("#hex 2\r\na 5\r\n0F\r\n#end_data\r\n"), "2 180");
    EXPECT_EQ(pieces("#hex 1\nz0\n"), "A data block has a wrong hexadecimal digit");
    EXPECT_EQ(pieces("#data 5x\n"), "The header of a data block is wrong");
    EXPECT_EQ(pieces("  #data 5\n"), "The header of a data block is wrong or too long");
    EXPECT_EQ(pieces("#data 50\n*123"), "The data of the job end too early");

    EXPECT_EQ(said("load_local_file(\"a\", read_data, read_data_init());\n#data 3\n*\r\n\r\n"
                   "#end_data\nauto f; f = fopen(\"a\", \"rb\"); fail(string(nels(getfile(f))));"),
              "3");
    EXPECT_EQ(said("static n = 0; static f() { return ++n < 2 ? \"ab\" : 7; }"
                   "try load_local_file(\"b\", f); onerror fail(error);"),
              "The source of the data must answer texts or memory");
    EXPECT_EQ(said("fopen(\"b\");"), "could not open \"b\"");
    EXPECT_EQ(said("load_local_file(\"b\");"),
              "1 arguments given to load_local_file, but it takes 3");
    EXPECT_EQ(said("load_local_file(\"[tmp]../b\", exit);"),
              "The file [tmp]../b cannot be opened in this way");
}

TEST_F(Jobs, TellHowFarTheyAre) {
    static std::string status;
    RX_set_callback([](int, const char*) {
        status = RX_status(0);
        return 0; // and stops
    });
    RX_set_default_dev("null", 1);
    EXPECT_EQ(parse({"#[document 0 0 9 9\n#[page one\n#]page\n#]document\n"}),
              "100001 The work was stopped by the program that asked for it");
    EXPECT_EQ(status, "parsing: line 3 section page page-name \"one\"\n");
    EXPECT_STREQ(RX_status(1), ""); // another detail, else the text is a second old
}

TEST_F(Jobs, FailWithTheLineWhereItHappened) {
    constexpr struct {
        const char* text;
        const char* outcome;
    } jobs[] = {
        {"", "ok"},
        {"#[device null\r\n#]device", "ok"},
        {"#[device\n", "605187 The section \"device\" needs the name of a device"},
        {"#[device a b\n", "605188 The section \"device\" takes one name only"},
        {"#[document 1 1 0\n", "605191 The image area of the section must be four numbers"},
        {"#[document 1 0 1 1\n", "605192 The image area of the section is empty"},
        {"#[device null\r\n#]device\r\n#[document 0 0 1 1\r\n\r\n#[page\r\n1;\r\nx();\r\n",
         "801000 7: \"x\" undefined"},
        {"#[device null\n#]device\n#[document 0 0 1 1\nstatic f() {\n x();\n}\n#[page\nf();\n",
         "801000 5: \"x\" undefined"},
        {"#[device null\n#]device\n#[document 0 0 1 1\n#[page\ngs();\n#]page\n",
         "1301060 A graphics state was saved and not restored before the end of the page"},
        {"#[device null\n#]device\n#[document 0 0 1 1\n#[page\npage = NULL;\n#]page\n",
         "1301177 The page is empty: its variable \"page\" has no value"},
        {"#[device null\n#]device\n#[document 0 0 1 1\n#[page\n#[subpage\npage = NULL;\n"
         "#]subpage\n",
         "801000 no \"page\" variable in subpage scope"},
        {"#[device null\n#]device\n#[document 0 0 1 1\n#[page\nexit();\n", "ok"},
        {"#[device null\n#]device\n#[document 0 0 1 1\n#[page\nexit(\"enough\");\n",
         "801000 enough"},
        {"#[unstructured 0 0 1 1\nrender(page_fill()); set_matrix(current_matrix());"
         "number_pages_printed();\n#]unstructured\n",
         "ok"},
    };
    RX_set_default_dev("null", 1);
    for (const auto& job : jobs)
        EXPECT_EQ(parse({job.text}), job.outcome) << job.text;
    EXPECT_EQ(parse({"#[document 0 0 1 1\n", 1000, "the line is dead"}), "200003 the line is dead");
    EXPECT_EQ(parse({"#[document 0 0 1 1\n", 1000, ""}), "1202012 The job cannot be read");
    RX_exit();
    RX_init(0);
    EXPECT_EQ(page("page = page_fill();"), "kkkk kkkk ");
}

namespace {

struct Folder {
    Folder() { std::filesystem::create_directories(path); }
    ~Folder() { std::filesystem::remove_all(path); }
    std::string write(const std::string& name, const std::string& text) const {
        std::ofstream(path / name, std::ios::binary) << text;
        return (path / name).string();
    }
    std::string read(const std::string& name) const {
        std::ifstream file(path / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("jobs_test_" + std::to_string(getpid()));
};

} // namespace

TEST_F(Jobs, WriteOnlyTheWantedPages) {
    const Folder folder;
    const std::string job = folder.write(
        "job", "#!Rendrix\n#[device ppm\nset_dev_param(\"render_filename\", \"" +
                   folder.path.string() +
                   "/p%s.ppm\");\nset_dev_param(\"resolution_x\", 1);\n"
                   "set_dev_param(\"resolution_y\", 1);\nset_dev_param(\"antialias\", 0);\n"
                   "set_render_color_space(\"RGB\");\n#]device\n#[device_class file\n"
                   "only_render([set \"2\",\"3\",]);\n#]device_class\n#[document 0 0 4 2\n"
                   "#[page\n#]page\n#[page\ngc_color(1,0,0); rect(1,0,2,1); page := "
                   "draw(path());\n#]page\n#[page three\n#]page\n#]document\n");
    EXPECT_EQ(outcome(RX_parse_file(job.c_str(), 0)), "ok");
    EXPECT_EQ(folder.read("p2.ppm"), "P6\n#RGB\n4 2\n255\n" + std::string(15, '\xFF') +
                                         std::string("\xFF\0\0\xFF\0\0\xFF\xFF\xFF", 9));
    EXPECT_EQ(folder.read("p1.ppm") + folder.read("pthree.ppm"), "");
}

TEST_F(Jobs, AreSplitIntoPages) {
    const Folder folder;
    const std::string prefix = folder.path.string() + "/" + std::string(100, 'p');
    const auto split = [&](const std::string& text, int first, int last, int with_device) {
        const std::string job = folder.write("job", text);
        return RX_split(job.c_str(), first, last, prefix.c_str(), nullptr, with_device, 0);
    };
    const auto part = [&](int number) {
        return folder.read(std::string(100, 'p') + std::to_string(number));
    };
    const std::string document = "#[document 0 0 10 10\nauto a=1;\n#[page one\np1;\n#]page\nmid;\n"
                                 "#[page\np2;\n#[subpage s\n2;\n#]subpage\n3;\n#]page\n"
                                 "#]document\n";
    EXPECT_EQ(split("#!X\n" + document, 0, 0, 1), 2);
    EXPECT_EQ(part(1), "#!X\n#[document 0 0 10 10\r\nauto a=1;\n#[page one\r\np1;\n#]page\r\n"
                       "#]document\r\n");
    EXPECT_EQ(part(2), "#!X\n#[document 0 0 10 10\r\nauto a=1;\nmid;\n#[page \r\np2;\n"
                       "#[subpage s\r\n2;\n#]subpage\r\n3;\n#]page\r\n#]document\r\n");

    const std::string device = "#[device d\nx;\n#]device\n";
    EXPECT_EQ(split(device + document, 1, 1, 1), 1);
    EXPECT_TRUE(part(1).starts_with("#[device d\r\nx;\n#]device\r\n#[document"));
    EXPECT_EQ(split(device + document, 1, 1, 0), 1);
    EXPECT_TRUE(part(1).starts_with("#[document"));
    EXPECT_EQ(split("#[unstructured 1\n#]unstructured\n", 0, 0, 0), 0);
    EXPECT_EQ(outcome(split("#[document 1\n#[page\n", 0, 0, 0) == 0),
              "605129 2: The job ends inside a section");
}

TEST_F(Jobs, DrawClipart) {
    const Folder folder;
    folder.write("bark.txt", "bark");
    const std::string icon(4096, '8');
    // The header remembers where the files were when it was written.
    const std::string text = "#RXC1\n#name en Leaf\r\n#name de Blatt\n#dim 0 0 4 2\n"
                             "#files\n//d:/old/art/leaf\n//d:/old/art/bark.txt\n"
                             "#arg 2 gob 0 0 1 1 lt\n#arg-name 2 en Middle\n#arg 0 num 0 0 1 1\n"
                             "#icon " +
                             icon.substr(0, 2000) + "\n" + icon.substr(2000) +
                             "\n#fonts\n\n#end-header\n"
                             "static clipart(width, colour, inside) { gc(1,0,0); rect(0,0,width,2);"
                             "return inside over p(); }\n";
    const std::string path = "C:" + folder.write("leaf", text);
    rx_clipart* leaf = RX_load_clipart(path.c_str(), nullptr);
    ASSERT_TRUE(leaf) << RX_error();

    RX_ClipartInfo* info = RX_clipart_info(leaf, "frde");
    EXPECT_STREQ(info->name, "Blatt");
    ASSERT_EQ(info->file_count, 2);
    EXPECT_EQ(std::string(info->files[1]).substr(0, 3) + info->files[1][strlen(info->files[1]) - 8],
              "C:/b"); // found beside the clip-art
    ASSERT_EQ(info->argument_count, 3);
    EXPECT_EQ(info->arguments[1].kind, 0);
    EXPECT_STREQ(info->arguments[2].name, "Middle");
    EXPECT_EQ(info->arguments[2].horizontal_placement, 1);
    EXPECT_EQ(info->arguments[2].vertical_placement, 3);
    EXPECT_EQ(info->icon[4095], 136);
    RX_free_clipart_info(info);

    unsigned char pixels[2][4][4] = {};
    RX_MemoryImage image = {4, 2, 1, 1, 3, 8, 16, 1, "RGB", pixels};
    RX_set_render_color_space("device");
    RX_set_dev_param("antialias", nullptr, 0);
    ASSERT_TRUE(RX_device("memory_image", &image, 0, 0, 4, 2));
    RX_rect(0, 0, 1, 1);
    RX_ClipartArgument arguments[3] = {{RX_ARGUMENT_NUMBER, {}}, {}, {RX_ARGUMENT_GOB, {}}};
    arguments[0].value.number = 3;
    arguments[2].value.gob = RX_draw(RX_path());
    RX_Gob* drawn = RX_draw_clipart(leaf, 3, arguments);
    ASSERT_TRUE(drawn) << RX_error();
    EXPECT_TRUE(RX_render(drawn));
    EXPECT_EQ(pixels[0][2][0], 255);
    EXPECT_EQ(pixels[0][3][3], 0);
    EXPECT_EQ(pixels[1][0][0], 0); // the argument on top
    EXPECT_EQ(pixels[1][0][3], 255);
    EXPECT_FALSE(RX_draw_clipart(leaf, 0, nullptr));
    EXPECT_EQ(outcome(0),
              "801000 " + path + ", 16: argument 3 of rect() incorrectly supplied as a NULL");
    RX_free_clipart(leaf);

    // Its scripts read files but write none, also when a page draws it.
    const std::string thief = folder.write(
        "thief", "#RXC1\n#dim 0 0 1 1\n#files\n/x\n#end-header\nstatic clipart() { fopen(\"" +
                     folder.path.string() + "/stolen\", \"w\"); }\n");
    leaf = RX_load_clipart(thief.c_str(), nullptr);
    ASSERT_TRUE(leaf) << RX_error();
    EXPECT_FALSE(RX_draw_clipart(leaf, 0, nullptr));
    RX_clear_error();
    RX_free_clipart(leaf);
    RX_close_device();
    EXPECT_NE(
        page("auto c; c = load_clipart(\"" + thief + "\"); c.clipart();").find("could not open"),
        std::string::npos);
    EXPECT_FALSE(std::filesystem::exists(folder.path / "stolen"));
}

TEST_F(Jobs, DrawCarelessClipart) {
    const Folder folder;
    const auto draw = [&](const std::string& script) {
        const std::string path =
            folder.write("art", "#RXC1\n#dim 0 0 1 1\n#files\n/x\n#end-header\n"
                                "static clipart() { " +
                                    script + " return page_fill(); }\n");
        rx_clipart* art = RX_load_clipart(path.c_str(), nullptr);
        RX_Gob* drawn = RX_draw_clipart(art, 0, nullptr);
        EXPECT_TRUE(drawn) << RX_error();
        RX_free_clipart(art);
        return drawn;
    };
    // Without a device there is no page to ask about.
    RX_dec_ref_gob(draw("gob_drawing_area(page_fill()); unsharp_mask(page_fill(), 1, 1, 1);"));

    // A tile that is never finished does not take the page's place.
    unsigned char pixel[4] = {};
    RX_MemoryImage image = {1, 1, 1, 1, 3, 8, 4, 1, "RGB", pixel};
    ASSERT_TRUE(RX_device("memory_image", &image, 0, 0, 1, 1));
    EXPECT_TRUE(RX_render(draw("new_tile(1, 1); new_tile(1, 1);")));
    EXPECT_EQ(pixel[3], 255);
    EXPECT_TRUE(RX_close_device());

    // Neither do saves and restores that don't match change what the client has set.
    for (const char* unmatched : {"gs(); sx();", "gr(); gr(); rx(); rx();"}) {
        ASSERT_TRUE(RX_device("memory_image", &image, 0, 0, 1, 1));
        EXPECT_TRUE(RX_gc_save());
        RX_dec_ref_gob(draw("try { " + std::string(unmatched) + " } onerror {}"));
        EXPECT_TRUE(RX_gc_restore()) << unmatched;
        EXPECT_FALSE(RX_gc_restore()) << unmatched;
        RX_clear_error();
        EXPECT_TRUE(RX_close_device());
    }
}

TEST_F(Jobs, RefuseDamagedClipart) {
    const Folder folder;
    constexpr struct {
        const char* header;
        int error;
    } files[] = {
        {"#RXC2\n", 605184},
        {"#RXC1\n#dim 0 0 1\n", 605169},
        {"#RXC1\n#dim 0 0 0 1\n", 605168},
        {"#RXC1\n#dim 0 0 1 1\n#dim 0 0 1 1\n", 605167},
        {"#RXC1\n#files\n#end-header\n", 605172},
        {"#RXC1\n#files\n/x\ny\n", 605173},
        {"#RXC1\n#files\n/x\n/missing\n", 601000},
        {"#RXC1\n#files\n/x\n#files\n", 605185},
        {"#RXC1\n#files\n/x\n#end-header\n", 605180},
        {"#RXC1\n#dim 0 0 1 1\n#end-header\n", 605181},
        {"#RXC1\n#dim 0 0 1 1\n", 605183},
        {"#RXC1\n#name e x\n", 605170},
        {"#RXC1\n#arg 1001 gob 0 0 1 1\n", 605175},
        {"#RXC1\n#arg 1 blob 0 0 1 1\n", 605175},
        {"#RXC1\n#arg 1 gob 0 0 0 1\n", 605176},
        {"#RXC1\n#arg-name 1 e\n", 605177},
        {"#RXC1\n#icon 12\n#end-header\n", 605179},
        {"#RXC1\n#colour\n", 605182},
        {"#RXC1\n#dim 0 0 1 1\n#files\n/x\n#end-header\nx(;", 801000},
    };
    for (const auto& file : files) {
        const std::string path = folder.write("art", file.header);
        EXPECT_FALSE(RX_load_clipart(path.c_str(), nullptr));
        EXPECT_EQ(RX_error_num(), file.error) << file.header;
        RX_clear_error();
    }
}
