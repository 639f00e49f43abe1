#include "albumist/gob/text_gob.h"

#include "albumist/gob/fill_stroke_effect.h"
#include "albumist/gob/gob_test.h"
#include "albumist/gob/group_gob.h"
#include "platform/fonts/coverage.h"
#include "platform/fonts/font_list.h"

namespace {

class Texts : public Gobs {
protected:
    static RC_Ptr<O_RTFGob> Text(const std::string& face, const std::string& body,
                                 double width = 100) {
        const RC_Ptr<O_RTFGob> text = O_RTFGob::Create(
            "{\\rtf1\\ansicpg65001{\\fonttbl{\\f0 " + face + ";}}\\f0\\fs48" + body + "}", width);
        const RC_Ptr<O_FillStrokeEffect> ink = O_FillStrokeEffect::Create();
        ink->SetFill(O_FlatFill::FromColour({}));
        text->SetDrawEffect(ink);
        return text;
    }
    UT_Rect Ink(const O_Gob& gob, double resolution = 10) {
        return Render(gob, Box(-5, -25, 105, 5), resolution).Ink().value_or(UT_Rect());
    }
};

TEST_F(Texts, AreWrittenAsNumbers) {
    const RC_Ptr<O_RTFGob> text = Text("Courier New", "\\ul \"é");
    const std::string written = TextOf(*text);
    EXPECT_THAT(written,
                testing::HasSubstr("}\nm(0, -6.36182);\ns[0][0]=text(utf([array 34, 233, ], "
                                   "\"Unicode\"), [array 5.09252, 5.09252, ]);\n"));
    EXPECT_THAT(TextOf(*Text("Arial", "\\u119808?")), testing::HasSubstr("[array 55349, 56320, ]"));
    EXPECT_THAT(written,
                testing::HasSubstr("close_edge();\ns[0][0]:=path();\nrestore_matrix();\n"));

    const RC_Ptr<O_RTFGob> empty = Text("Arial", "");
    EXPECT_THAT(TextOf(*empty), testing::EndsWith("gc_opacity(1);\ns[0]=ng;\n"));
    EXPECT_EQ(empty->GetBounds(), Box(0, 0, 0, 2.5));
    EXPECT_EQ(empty->CountLines(), 0);
    EXPECT_EQ(Text("Arial", " a\\b b\\par c")->CountLines(), 2);
}

TEST_F(Texts, InkLiesWhereItWasMeasured) {
    for (const char* face : {"Arial", "Times New Roman", "Courier New", "No \"such\" face"}) {
        for (const std::string style : {"\\qc", "\\qc\\b", "\\qc\\i"}) {
            SCOPED_TRACE(face + style);
            const RC_Ptr<O_RTFGob> text = Text(face, style + " Hut at the end, H");
            const O_TextRun& run = text->GetTypesetResults().runs().at(0);
            const UT_Rect ink = Ink(*text), extents = text->GetBounds();
            EXPECT_NEAR(ink.xmin, extents.xmin, 0.12 * run.size);
            EXPECT_NEAR(ink.xmax, extents.xmax, 0.12 * run.size);
            EXPECT_NEAR(extents.Centre().x, 50, 0.001);
            EXPECT_NEAR(Ink(*Text(face, style + " HIL")).ymin, -run.baseline, 0.25);
        }
    }
}

TEST_F(Texts, LettersThatTheFaceLacksComeFromAnother) {
    const RC_Ptr<O_RTFGob> text = Text("Arial", "\\qr Grüße, Ελλάδα, 写真");
    const O_TextRun& last = text->GetTypesetResults().runs().back();
    EXPECT_NEAR(last.x_end, 100, 1e-9);
    // The ink ends there too, but for the room that the last letter keeps beside it.
    const auto font = typeset::OpenDrawingFont(last.requested_face, false, false);
    const platform::GlyphMetrics glyph = *font->Measure(font->GlyphOf(U'真'));
    const double bearing =
        (glyph.advance_width - glyph.box.x_max) * last.size / font->metrics().units_per_em;
    EXPECT_NEAR(Ink(*text, 20).xmax, 100 - bearing, 0.2);
    EXPECT_EQ(font->GlyphOf(U'真') != 0, !platform::FaceWithCharacter(U'真').empty());
    EXPECT_NE(platform::FaceWithCharacter(U'😀'), ""); // DejaVu has it, at least.
}

// Outlines come from the typesetter's fonts, so this shows that the library draws the same.
TEST_F(Texts, EveryFontIsDrawnAsItsOutlines) {
    const bool all = std::getenv("ALBUMIST_ALL_FONTS");
    std::set<std::string> faces;
    for (const platform::InstalledFont& font : platform::InstalledFonts())
        faces.insert(font.face);
    size_t count = 0;
    for (const std::string& face : faces) {
        if (!all && count++ % 12 != 0)
            continue;
        const RC_Ptr<O_RTFGob> text = Text(face, " Jog {\\i\\ul flip} 7");
        EXPECT_THAT(Ink(*text, 5),
                    IsRectNear(Ink(*O_ShapeGob::Silhouette(text->GetEdges()), 5), 0.45))
            << face;
    }
}

TEST_F(Texts, AreScaledAndTurnedWithoutBeingSetAnew) {
    // The second text finds its font set already.
    const RC_Ptr<O_GroupGob> both = O_GroupGob::Create();
    both->AddChild(Text("Arial", " "));
    both->AddChild(Text("Arial", " "));
    const RC_Ptr<O_RTFGob> text = Text("Arial", " Two {\\ul short} lines of it", 40);
    both->AddChild(text);
    text->TransformAndNotify({1.5, 0.4, -0.2, 0.75, 10, -12});
    EXPECT_EQ(text->CountLines(), 2);
    EXPECT_THAT(Ink(*both), IsRectNear(Ink(*O_ShapeGob::Silhouette(text->GetEdges())), 0.25));
}

TEST_F(Texts, AFaceWithoutABoldFontIsDrawnTwice) {
    const auto& fonts = platform::InstalledFonts();
    const auto thin = std::ranges::find_if(fonts, [](const platform::InstalledFont& font) {
        return !Typeset_FontExists(font.face, true) &&
               typeset::OpenDrawingFont(font.face, false, false)->GlyphOf('I') != 0;
    });
    // What stands in for a face that is not there has a bold font.
    EXPECT_THAT(TextOf(*Text("No such face", "\\b I")),
                testing::Not(testing::HasSubstr("stroked")));
    if (thin == fonts.end())
        GTEST_SKIP() << "Every installed face has a bold font.";
    const std::string face = thin->face;
    const std::string written = TextOf(*Text(face, "\\b I"));
    EXPECT_THAT(written,
                testing::HasSubstr("gc_draw_style(\"stroked\");\ngc_stroke_width(0.3);\n"));
    EXPECT_THAT(written, testing::HasSubstr("s[0][0]=draw(first_draw);\ngc_font_draw_style(0);\n"));
    EXPECT_NEAR(Ink(*Text(face, "\\b I"), 20).Width() - Ink(*Text(face, " I"), 20).Width(), 0.3,
                0.16);
}

TEST_F(Texts, AnUnderlineCutsNoHolesIntoOutlines) {
    const RC_Ptr<O_RTFGob> text = Text("Arial", "\\fs200\\strike I");
    const O_TextRule rule = text->GetTypesetResults().rules().at(0);
    const Rendered picture = Render(*O_ShapeGob::Silhouette(text->GetEdges()), Box(0, -40, 40, 0));
    EXPECT_THAT(picture.At((rule.x0 + rule.x1) / 2, rule.y), LooksLike(black));
}

TEST_F(Texts, OutlinesMoveWithTheText) {
    const RC_Ptr<O_TextGob> text = O_SimpleTextGob::Create("two\rlines", {});
    UT_Rect outlines = *O_GetEdgeBounds(text->GetEdges(), UT_Matrix::Scale(2, 3));
    const double span = text->GetBaselineSpan();
    EXPECT_GT(span, 0);
    text->TransformAndNotify(UT_Matrix::Scale(2, 3));
    EXPECT_EQ(*O_GetEdgeBounds(text->GetEdges(), {}), outlines);
    text->Invalidate();
    EXPECT_EQ(*O_GetEdgeBounds(text->GetEdges(), {}), outlines);
    EXPECT_EQ(text->CountLines(), 2);
    EXPECT_DOUBLE_EQ(text->GetBaselineSpan(), 3 * span);
}

TEST_F(Texts, AKitsTextStandsInItsBox) {
    Run(R"(static words = [struct what = "rtf", rtf = "{\\rtf1\\fs60 Year}", dh = 26.5, dv = 12.0,
                           default_tabs = 15.0] + matrix(1, 0, 0, 1, 5, 10);
           static frame = prepared(artwork("text frame", array(box(0, 5, 36.5, 27, flat(blue)),
               marked(words + flat(red), [struct user_text = 1])),
               [struct hmap = "outer", vmap = "outer"]));)");
    EXPECT_EQ(Read("words")->GetBounds(), Box(5, 10, 31.5, 22));
    EXPECT_EQ(Evaluate("otf_GetDefaultTypesetWidth(frame)").real(), 53);
    for (const char* paint :
         {"flat(red)", "pen(\"flat\", red, 0.3)", "pen(\"eblend\", red + blue, 1)",
          "struct(\"fill\", \"ablend\", \"flabo\", red + blue, \"points\", array(at(5,0), "
          "at(25,0)))"})
        EXPECT_THAT(*Render(*Read(std::string("words + ") + paint), Box(0, 0, 40, 40), 10).Ink(),
                    IsRectNear(Box(5, 13.5, 25.3, 20.5), 0.8))
            << paint;

    Run(R"(static text = ogob_CreateRTFGob("{\\rtf1 A caption}", 53.0);
           ora_Reshape(frame, otg_GetTextRegion(text));
           otf_InsertUserText(frame, text);)");
    const UT_Rect plate = Rect("og_GetBounds(frame)"), text = Rect("otg_GetTypesetExtents(text)");
    EXPECT_NEAR(plate.Width() - text.Width(), plate.Height() - text.Height(), 0.001);
    EXPECT_NEAR(plate.Centre().x, text.Centre().x, 0.001);
}

} // namespace
