// A wrong page text is the one way for this room to fail, so everything is rendered and looked at.
#include "albumist/gob/gob_test.h"

namespace {

class Pictures : public Gobs {
protected:
    struct Spot {
        double x, y;
        O_LabColour colour;
    };
    struct Case {
        std::string structure;
        std::vector<Spot> spots;
    };

    // A picture file of 40 x 20 mm: red on the left, blue on the right.
    Pictures() {
        const std::string file = folder.system() + "/two \"halves\".png";
        Run("static photo_file = \"" + folder.system() + "/two \\\"halves\\\".png\";");
        const auto halves =
            Read("group(\"over\", array(box(0,0,20,20,flat(red)), box(20,0,40,20,flat(blue))))");
        UT_ParseableString job;
        job.Append("#!Rendrix\n#[device png\nset_dev_param(\"render_filename\", \"" +
                   folder.system() + "/new.png\");\nset_dev_param(\"resolution_x\", 4);\n" +
                   "set_dev_param(\"resolution_y\", 4);\n#]device\n#[document 0 0 40 20\n#[page\n" +
                   halves->GenerateScript()->GetText() + "#]page\n#]document\n");
        EXPECT_TRUE(RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &job, 0))
            << RX_error();
        std::filesystem::rename(folder.system() + "/new.png", file);
        Run("static photo(place) { return ogob_CreateImageGob(photo_file, 40.0, 20.0, place); }"
            "static whole = matrix(40, 0, 0, 40, 0, 0);"
            "static image = struct(\"what\", \"image\", \"fname\", photo_file, \"dh\", 40.0,"
            "    \"dv\", 20.0) + matrix(1, 0, 0, 2, 0, 0);");
    }

    static void Expect(const Rendered& picture, const std::vector<Spot>& spots) {
        for (const auto& [x, y, colour] : spots)
            EXPECT_THAT(picture.At(x, y), LooksLike(colour)) << "at " << x << ", " << y;
    }
    void Expect(const std::vector<Case>& cases) {
        for (const auto& [structure, spots] : cases) {
            SCOPED_TRACE(structure);
            Expect(Render(*Read(structure)), spots);
        }
    }
    static O_LabColour Mix(O_LabColour a, O_LabColour b) {
        return {(a.L + b.L) / 2, (a.a + b.a) / 2, (a.b + b.b) / 2};
    }
};

TEST_F(Pictures, Operators) {
    const auto joined = [](const std::string& op) {
        return "group(\"" + op + "\", array(box(0,0,25,40,flat(red)), box(15,0,40,40,flat(blue))))";
    };
    const auto thirds = [](O_LabColour left, O_LabColour middle, O_LabColour right) {
        return std::vector<Spot>{{5, 20, left}, {20, 20, middle}, {35, 20, right}};
    };
    Expect({{joined("over"), thirds(red, blue, blue)},
            {joined("in"), thirds(white, blue, white)},
            {joined("out"), thirds(white, white, blue)},
            {joined("atop"), thirds(red, blue, white)},
            {joined("xor"), thirds(red, white, blue)},
            {joined("plusc"), {{5, 20, red}, {35, 20, blue}}},
            {joined("plusw"), {{5, 20, red}, {35, 20, blue}}},
            {R"(group(NULL, array(box(0,0,40,40,flat(red)), box(10,0,40,40,flat(green)),
                                  box(0,0,9,9,bare), box(30,0,40,40,flat(blue)))))",
             thirds(red, green, blue)}});
}

TEST_F(Pictures, Fills) {
    Run(R"(static nested = array(edge(2,2,38,38), edge(12,12,28,28));
           static blend(colours, points) {
               return struct("fill", "ablend", "flabo", colours, "points", points);
           }
           static checks = group("over", array(box(3,3,13,13,flat(red)), box(3,3,8,8,flat(blue))));
           doc.master_objects = array(checks + [struct referenced_name = "checks"]);)");
    Expect({
        {"shape(nested, flat(red))", {{5, 5, red}, {20, 20, white}}},
        {R"(shape(nested, flat(red) + [struct fstyle = "nzw"]))", {{5, 5, red}, {20, 20, red}}},
        {R"(shape(nested, flat(red) + [struct fstyle = "wc"]))", {{5, 5, red}}},
        {"box(0,0,40,40, flat(faded(black, 50)))", {{20, 20, Mix(black, white)}}},
        {"box(0,0,40,40, blend(red + blue, array(at(10,0), at(30,0))))",
         {{5, 20, red}, {20, 20, Mix(red, blue)}, {35, 20, blue}}},
        {"box(0,0,40,40, blend(red + blue, array(at(20,20))))", {}},
        {"shape(array(ring(20,20,19)), blend(red + green + green + blue, array(at(10,10),"
         "at(18,18), at(22,22), at(30,30))))",
         {{8, 8, red}, {20, 20, green}, {9, 31, green}, {32, 32, blue}, {2, 2, white}}},
        {"box(0,0,40,40, blend(red + red + blue + blue, array(at(0,0), at(0,20), at(0,20),"
         "at(0,40))))",
         {{20, 19, red}, {20, 21, blue}}},
        {R"(shape(nested, struct("fill", "eblend", "flabo", red + blue)))",
         {{2.1, 20, red}, {7, 20, Mix(red, blue)}, {11.8, 20, blue}, {20, 20, white}}},
        {R"(shape(array(ring(20,20,19), ring(20,20,11), ring(20,20,3)),
                  struct("fill", "eblend_aba", "flabo", red + blue)))",
         {{5, 20, Mix(red, blue)}, {9, 20, blue}, {13, 20, Mix(red, blue)}}},
        {R"(box(0,0,40,40, struct("fill", "eblend", "flabo", red + blue)))", {{20, 20, white}}},
        {"box(0,0,40,40, tiled(checks))", {{17, 17, blue}, {23, 23, red}, {7, 27, blue}}},
        {R"(group("over", array(box(0,0,9,9,flat(green)), box(0,0,40,40,
                  tiled([struct what = "reference", reference_of = "checks"])))))",
         {{17, 17, blue}, {23, 23, red}}},
        // What follows a tile has its own colour again.
        {R"(group("over", array(box(0,0,20,40,flat(green)), box(20,0,40,40,tiled(checks)))))",
         {{10, 20, green}, {27, 17, blue}}},
    });
}

TEST_F(Pictures, Strokes) {
    Run(R"(static line = array(struct("points", array(at(4,20), at(36,20)), "open", 1));
           static framed(mode) {
               return box(10,10,30,30, flat(faded(black, 50)) + pen("flat", faded(black, 50), 8) +
                          struct("sfill", mode));
           })");
    const O_LabColour half = {50, 0, 0}, twice = {25, 0, 0};
    Expect({
        {R"(box(10,10,30,30, flat(red) + pen("flat", blue, 8)))",
         {{12, 20, blue}, {20, 20, red}, {6.5, 6.5, white}}},
        {R"(box(10,10,30,30, flat(red) + pen("flat", blue, 8) +
                [struct sfill = "fillover", sjoin = "miter", smiter_limit = 4.0]))",
         {{12, 20, red}, {8, 20, blue}, {6.5, 6.5, blue}}},
        {R"(framed("strokeover"))", {{8, 20, half}, {12, 20, twice}}},
        {R"(framed("clipstroke"))", {{8, 20, half}, {12, 20, half}}},
        {R"(framed("clipfill"))", {{12, 20, half}, {20, 20, half}}},
        {R"(shape(line, pen("flat", red, 6) + [struct scap = "projected"]))", {{1.5, 22.5, red}}},
        // The solid line is written after the dashed one.
        {R"(group("over", array(box(4,4,36,10, pen("flat", blue, 2)),
                  shape(line, pen("flat", red, 4) + [struct sdash = [array 0.0, 4.0, 4.0]]))))",
         {{6, 20, red}, {10, 20, white}, {14, 20, red}, {6, 4, blue}, {10, 4, blue}}},
        {R"(shape(line, pen("ablend", red + blue, 6) + struct("points", array(at(10,0), at(30,0)))))",
         {{6, 20, red}, {34, 20, blue}, {20, 30, white}}},
        {R"(box(5,5,35,35, pen("ablend", red + green + blue, 4) +
                struct("points", array(at(8,0), at(20,0), at(32,0)))))",
         {{5, 20, red}, {20, 5, green}, {35, 20, blue}, {20, 20, white}}},
        {R"(box(10,10,30,30, pen("eblend", red + blue, 12)))",
         {{20, 10, red}, {20, 7, Mix(red, blue)}, {20, 13, Mix(red, blue)}, {20, 20, white}}},
        {R"(shape(array(ring(20,20,12)), pen("eblend", black + white, 12)))",
         {{5, 20, half}, {11, 20, half}, {20, 35, half}, {30.6, 30.6, half}}},
        {R"(shape(array(struct("points", array(at(20,20)))), pen("eblend", black + white, 30)))",
         {{27.5, 20, half}, {20, 12.5, half}, {2, 2, white}}},
    });
}

TEST_F(Pictures, Blurs) {
    const auto blurred = [&](const std::string& how) {
        return Render(*Read("filter(box(10,10,30,30,flat(black)), blur(" + how + "))"));
    };
    const auto spread = [](const Rendered& picture) {
        std::string sides;
        for (const auto& [side, x, y] : {std::tuple{'l', 9.5, 20.0}, std::tuple{'r', 30.4, 20.0},
                                         std::tuple{'b', 20.0, 9.6}, std::tuple{'t', 20.0, 30.5}})
            if (picture.At(x, y)[1] < 235)
                sides += side;
        EXPECT_THAT(picture.At(20, 20), LooksLike(black));
        return sides;
    };
    EXPECT_EQ(spread(blurred("\"simple_blur\", 6, 0")), "lrbt");
    EXPECT_EQ(spread(blurred("\"simple_blur\", 0, 0")), "");
    EXPECT_EQ(spread(blurred("\"simple_blur\", 0.05, 0")), ""); // Less than a pixel.
    EXPECT_EQ(spread(blurred("\"motion_blur\", 6, 180")), "lr");
    EXPECT_EQ(spread(blurred("\"motion_blur\", 6, 90")), "bt");
    std::string pans;
    for (const char* angle : {"0", "90", "180", "270"})
        pans += spread(blurred(std::string("\"panning_blur\", 6, ") + angle)) + " ";
    EXPECT_EQ(pans, "r t l b ");
}

TEST_F(Pictures, Photos) {
    const std::vector<Spot> as_it_is = {{10, 20, red}, {30, 20, blue}};
    Expect({{"image", as_it_is},
            // The photo is written after something that is not opaque.
            {"group(\"over\", array(image, box(0,0,4,4,flat(faded(black, 20)))))", as_it_is},
            {"group(\"in\", array(shape(array(ring(20,20,15)), flat(black)), image))",
             {{10, 20, red}, {2, 2, white}}}});
    Expect(Render(*Gob("photo(matrix(0, 40, -40, 0, 40, 0))")), {{20, 10, red}, {20, 30, blue}});

    const std::string carried = Gob("photo(whole)")->GenerateScript(false, true)->GetText();
    std::filesystem::remove(std::string(Evaluate("photo_file").text()));
    Expect(RenderText(carried, Box(0, 0, 40, 40)), as_it_is);
    EXPECT_EQ(ErrorOf("og_GenerateScript(photo(whole), 1, 1)"), "File error.\n");
}

TEST_F(Pictures, AdjustedPhotos) {
    const auto adjusted = [&](const std::string& sliders) {
        return Render(*Gob("ogob_CreateColourAdjustment(" + sliders + ", photo(whole))"));
    };
    const auto softened = [](O_LabColour colour) {
        return O_LabColour{1.96261 * colour.L - 28.1305, 0.414214 * colour.a, 0.414214 * colour.b};
    };
    Expect(adjusted("0.25, 0.5, -0.5"), {{10, 20, softened(red)}, {30, 20, softened(blue)}});
    Expect(adjusted("0.0, 0.0, 0.0"), {{10, 20, red}, {30, 20, blue}});
    Expect(adjusted("0.0, 0.0, -1.0"), {{10, 20, {red.L, 0, 0}}});
    Expect(adjusted("1.0, 0.0, -1.0"), {{10, 20, white}});
    // The lightness is taken from b, in two pieces: bluish colours turn black, the rest grey.
    Expect({{R"(filter(image, [struct type = "curves", cspace = "Lab", en_flags = [array 1,1,1,0],
                swap_flags = [array 1,2,0,3],
                yends0 = [array 0.0, 0.0], cutoffs0 = [array 0.0], coeffs0 = [array],
                yends1 = [array 0.0, 0.0], cutoffs1 = [array 0.0], coeffs1 = [array],
                yends2 = [array 50.0, 50.0], cutoffs2 = [array -100.0, 0.0, 100.0],
                coeffs2 = [array 0.0, 0.0, 0.0, 0.0, 80.0, 0.0, 0.0, 0.0]]))",
             {{10, 20, {80, 0, 0}}, {30, 20, black}}}});

    const Rendered sharp = Render(*Read(R"(filter(image, [struct type = "sharpen", radius = 2.0,
                                           strength = 1.0, tol1 = 0.0, tol2 = 0.0]))"));
    Expect(sharp, {{10, 20, red}, {30, 20, blue}});
    EXPECT_GT(sharp.At(19.6, 20)[1], sharp.At(10, 20)[1] + 5);
}

TEST_F(Pictures, EachPhotoHasItsOwnTable) {
    Run(R"(static all(grey) {
               auto table, i;
               table = "#csc\ninput-dimensions 3\noutput-dimensions 3\nnodes-per-side 2\n"
                       "input-space RGB\noutput-space RGB\nendheader\ncc-table\n";
               for (i = 0; i < 8; ++i)
                   table += sprintf("%d:%d:%d\n", grey, grey, grey);
               return table;
           }
           static corrected(grey, y) {
               return ogob_CreateCscAdjustment(all(grey), photo(matrix(40, 0, 0, 20, 0, y)));
           })");
    const Rendered picture =
        Render(*Gob("ogob_CreateGroupGob(\"over\", array(corrected(60, 0), corrected(180, 20)))"));
    EXPECT_NEAR(picture.At(10, 10)[1], 60, 3);
    EXPECT_NEAR(picture.At(10, 30)[1], 180, 3);
}

TEST_F(Pictures, AFrameFitsRoundAnyPhoto) {
    Run(R"(static kit = prepared(mat_frame());
           static framed(place, colour) {
               auto frame;
               ora_Reshape(frame = og_MakeCopy(kit), place);
               oag_RecolourGob(frame, colour);
               opf_InsertUserPhoto(frame, photo(place));
               return frame;
           })");
    // A quarter of the area makes all of the frame half as large: the mat is 5 wide.
    Expect(Render(*Gob("framed(matrix(40, 0, 0, 60, 20, 10), red)"), Box(0, 0, 80, 80)),
           {{14, 40, white},
            {16, 40, red},
            {50, 40, blue},
            {64, 40, red},
            {40, 74, red},
            {40, 76, white},
            {17.5, 72.5, green},
            {66, 40, {70, 0, 0}}});
    // Turned by a quarter, and recoloured but for the ornament.
    Expect(Render(*Gob("framed(matrix(0, 40, -60, 0, 70, 20), blue)"), Box(0, 0, 80, 80)),
           {{40, 30, red}, {40, 17, blue}, {72, 40, blue}, {7.5, 17.5, green}});
    Expect(Render(*Gob("framed(matrix(48, 14, -11.2, 38.4, 22, 14), green)"), Box(0, 0, 80, 80)),
           {{28, 36, red}, {52, 44, blue}, {46.7, 18.6, green}, {5, 5, white}});
}

} // namespace
