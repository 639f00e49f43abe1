#include "albumist/gob/frame_gobs.h"

#include "albumist/gob/gob_test.h"

namespace {

class Artworks : public Gobs {
protected:
    static void ExpectColour(const std::string& expression, O_LabColour wanted, double tolerance) {
        const O_LabColour colour = O_LabColour::FromScript(Evaluate(expression));
        EXPECT_NEAR(colour.L, wanted.L, tolerance) << expression;
        EXPECT_NEAR(colour.a, wanted.a, tolerance) << expression;
        EXPECT_NEAR(colour.b, wanted.b, tolerance) << expression;
    }
};

TEST_F(Artworks, Recolouring) {
    Run(R"(static kit = artwork("text frame", array(marked(box(0, 0, 30, 5,
               flat([array 60.0, 25.0, 15.0, 100.0])), [struct user_text = 1])),
               [struct recolourable_overall = 1, recolour_base_Lab = [array 50.0, 50.0, 30.0]]);
           static art = prepared(kit), base = [array 55.0, -35.0, 30.0];)");
    const O_LabColour moved = {54.02, -15.16, 10.92};
    ExpectColour("oag_AdjustColourForNewBase(art, base, [array 60.0, 25.0, 15.0])", moved, 0.02);
    ExpectColour("oag_AdjustColourForNewBase(art, base, [array 60.0, 5.0, -9.0])", {60, 5, -9}, 0);
    EXPECT_EQ(Evaluate("otf_GetDefaultTypesetWidth(art)").real(), 60);

    Run("static copy = og_MakeCopy(art); oag_RecolourGob(copy, base);");
    ExpectColour("otf_GetDefaultTextColour(copy)", moved, 0.02);
    ExpectColour("oag_GetBaseColour(copy)", {55, -35, 30}, 0);
    ExpectColour("otf_GetDefaultTextColour(art)", {60, 25, 15}, 0);
    ExpectColour("oag_GetRecommendedColours(read(mat_frame()))[0]", {1, 2, 3}, 0);

    Run("kit.ab_art.recolourable_overall = 0; oag_RecolourGob(art = prepared(kit), base);");
    EXPECT_FALSE(Evaluate("oag_IsRecolourable(art)").is_true());
    ExpectColour("otf_GetDefaultTextColour(art)", {60, 25, 15}, 0);
}

TEST_F(Artworks, AFrameKnowsItsBoundsWhenTurned) {
    Run(R"(static frame = og_FindPhotoFrameGob(read(group(NULL, array(box(0,0,1,1,bare),
                                                   group(NULL, array(mat_frame()))))));
           oag_PrepareArtworkForUse(frame);
           ora_Reshape(frame = og_MakeCopy(frame), matrix(0, 40, -60, 0, 70, 20));
           og_Transform(frame, matrix(2, 0, 0, 2, 0, 0));)");
    EXPECT_TRUE(UT_Matrix::FromScript(Evaluate("og_GetUsqmx(frame)"))
                    .ApproxEqual({0, 100, -140, 0, 150, 30}));
    EXPECT_EQ(Rect("og_GetBounds(opf_GetUserPhotoGob(frame))"), Box(20, 40, 140, 120));
    EXPECT_EQ(Rect("oag_GetArtworkBounds(frame, matrix(1, 0, 0, 1, 1, 0))"), Box(11, 30, 151, 130));
    EXPECT_EQ(Rect("oag_GetHotspotRect(frame)"), Box(12, 32, 18, 38));
    EXPECT_TRUE(Evaluate("og_FindPageBorderGob(frame)").is_null());
}

TEST_F(Artworks, ThePhotoIsFoundThatGivesAFrameOfAWantedShape) {
    Run(R"(static kit = prepared(mat_frame() + struct("gobs", array(
               marked(box(0, 0, 120, 80, bare), [struct image_type = 1]),
               box(-10, -30, 130, 90, pen("flat", red, 3)),
               marked(box(100, 60, 150, 110, bare), [struct hmap = "stretch", vmap = "stretch",
                                                     map_restrict = "aspect average"]))));
           static bounds = oag_GetArtworkReshapeBounds(kit);
           static framed(wanted) {
               auto frame, aspect;
               aspect = ora_CalcTargetAspect(kit, bounds, wanted);
               ora_Reshape(frame = og_MakeCopy(kit), matrix(50 * aspect, 0, 0, 50, 0, 0));
               return oag_GetArtworkBounds(frame);
           })");
    for (const double wanted : {0.4, 0.75, 1.0, 1.5, 3.0}) {
        const UT_Rect frame = Rect("framed(" + std::to_string(wanted) + ")");
        EXPECT_NEAR(frame.Width() / frame.Height(), wanted, 0.0001);
    }
}

TEST_F(Artworks, TheAirOfAFrameIsNotDrawn) {
    Run(R"(static frame = prepared(artwork("text frame", array(
               marked(box(-10, -10, 90, 90, bare), [struct bounding_box = 1]),
               box(0, 0, 60, 20, bare + [struct fill = "flat", flabo = red]),
               marked(box(0, 0, 60, 10, bare + [struct fill = "flat", flabo = red]),
                      [struct user_text = 1])), bare));
           og_Transform(frame, matrix(0, 2, -2, 0, 5, 5));)");
    EXPECT_TRUE(UT_Matrix::FromScript(Evaluate("oag_GetDrawnUsqmx(frame)"))
                    .ApproxEqual({0, 120, -40, 0, 5, 5}));
    EXPECT_EQ(Rect("og_GetBounds(frame)"), Box(-175, -15, 25, 185));
}

TEST_F(Artworks, ABorderFillsItsPage) {
    Run(R"(static border = prepared(artwork("page border", array(
               marked(box(0, 0, 100, 50, bare), [struct bounding_box = 1]),
               marked(box(10, 10, 90, 40, bare), [struct autolayout_area = 1, hmap = "outer"]),
               marked(box(-5, 0, 20, 20, bare), [struct thumb_region = 1])), bare));)");
    // The marker of the thumbnail is gone from the drawing.
    EXPECT_EQ(Rect("oag_GetThumbRect(border)"), Box(-5, 0, 20, 20));
    EXPECT_EQ(Rect("oag_GetDefaultRect(border)"), Box(0, 0, 100, 50));
    Run("ora_Reshape(border, matrix(100, 0, 0, 200, 5, 5));");
    EXPECT_EQ(Rect("og_GetBounds(border)"), Box(5, 5, 105, 205));
    EXPECT_EQ(Rect("opb_GetAutolayoutRect(border)"), Box(25, 45, 85, 165));
}

TEST_F(Artworks, TheGroupHasItsNameInThePersonsLanguage) {
    Run(R"(static kit = artwork("clipart", array(box(0, 0, 1, 1, bare)), [struct name = "Fir",
               group = "Trees", group_lang = [struct german = "Bäume"]]);)");
    for (const auto& [language, name] :
         {std::pair{"", "Trees"}, std::pair{"german", "Bäume"}, std::pair{"french", "Trees"}}) {
        O_GetServices().language_key = language;
        EXPECT_EQ(Gob<O_ArtGob>("og_FindClipartGob(read(kit))")->group(), name);
    }
}

} // namespace
