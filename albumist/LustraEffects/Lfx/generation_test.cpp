// The drawing operations, as text and done at once.
#include "albumist/LustraEffects/Lfx/generation.h"

#include <set>

#include "albumist/LustraEffects/Lfx/effects_test.h"

namespace lfx_test {
namespace {

class Generation : public Effects {
protected:
    using Scene = std::function<LFX_Value(LFX_RendrixGeneration&)>;
    static constexpr int side = 20;

    std::vector<uint8_t> ByText(const Scene& scene) {
        LFX_RendrixGeneration out;
        out.BeginMemory();
        Draw(out, scene);
        thread.QueueScript(out.EndMemory(),
                           {.device_record = Canvas(), .area = {{0, 0}, {side, side}}}, note);
        EXPECT_EQ(Wait(), LFX_State::done) << LFX_Errors().GetMessage();
        for (size_t at = 0; at < bytes_.size(); at += 3)
            std::swap(bytes_[at], bytes_[at + 2]);
        return bytes_;
    }

    std::vector<uint8_t> Directly(const Scene& scene) {
        LFX_RendrixGeneration out;
        out.SetDirect();
        RX_init(0);
        RX_set_render_color_space("device");
        RX_device("memory_image", Canvas(), 0, 0, side, side);
        Draw(out, scene);
        EXPECT_FALSE(out.HasError()) << RX_error();
        RX_close_device();
        RX_exit();
        return bytes_;
    }

private:
    static void Draw(LFX_RendrixGeneration& out, const Scene& scene) {
        out.GcCspace("RGB");
        out.GcColor({1, 0.5, 0});
        out.Render(scene(out));
    }
    RX_MemoryImage* Canvas() {
        bytes_.assign(3 * side * side, 0);
        image_ = {side, side, 1, 1, 3, 8, 3 * side, RX_ALPHA_NONE, "RGB", bytes_.data()};
        return &image_;
    }

    std::vector<uint8_t> bytes_;
    RX_MemoryImage image_;
};

LFX_Value DrawnSquare(LFX_RendrixGeneration& out, double corner, double length) {
    out.Rect({corner, corner}, length, length);
    return out.Draw(out.Path());
}

LFX_Value Strokes(LFX_RendrixGeneration& out) {
    out.GcSave();
    out.GcDrawStyle(3);
    out.GcStrokeWidth(2);
    out.GcOpacity(0.5);
    out.GcSetAntialiasing(true);
    out.Move({2, 2});
    out.Line({9, 3});
    out.Rline({0, 5});
    out.Curve({12, 9}, {15, 3}, {18, 9});
    out.EndEdge(true);
    out.Arc({{10, 14}, 4}, 0, 3, false);
    out.Arc({{10, 14}, 2}, 3, 0, true);
    const LFX_Value drawn = out.Draw(out.Path());
    out.GcRestore();
    return drawn;
}

LFX_Value Matrices(LFX_RendrixGeneration& out) {
    out.SaveMatrix();
    out.Translate({10, 2});
    out.Rotate(0.5);
    out.Scale(2, 1);
    out.ConcatMatrix({1, 0.25, 0, 1, 1, 2});
    const LFX_Value turned = DrawnSquare(out, 0, 4);
    out.RestoreMatrix();
    return out.Composite(turned, RX_OP_XOR, DrawnSquare(out, 6, 5));
}

LFX_Value Blends(LFX_RendrixGeneration& out) {
    out.GcColorEdgeBlend({1, 0, 0}, {0, 0, 1});
    out.GcOpacityEdgeBlend(1, 0.25);
    out.Rect({1, 1}, 18, 18);
    return DrawnSquare(out, 8, 4);
}

LFX_Value Tiles(LFX_RendrixGeneration& out) {
    out.NewTile(5, 5);
    out.GcCspace("RGB");
    out.GcColor({0, 0.5, 1});
    const LFX_Value tile = out.RenderTile(DrawnSquare(out, 1, 2));
    out.GcTile(tile, {1, 0});
    out.DecRef(tile);
    return out.PageFill();
}

LFX_Value Filters(LFX_RendrixGeneration& out) {
    static constexpr double weaker[] = {0.5, 0, 0, 0, 0, 1, 0, 0, 0, 0,
                                        1,   0, 0, 0, 0, 1, 0, 0, 0, 0};
    const LFX_Value square = DrawnSquare(out, 5, 9);
    const LFX_Value mapped = out.MatrixCmap(square, out.DoubleArray(weaker), 0);
    return out.UnsharpMask(mapped, 0, 2, 1, 0, 0, 9, 0);
}

LFX_Value Ternary(LFX_RendrixGeneration& out) {
    const LFX_Value first = DrawnSquare(out, 2, 8);
    const LFX_Value second = DrawnSquare(out, 6, 8);
    return out.CompositeTernary(0x96 << 16, first, second, DrawnSquare(out, 9, 8));
}

TEST_F(Generation, TextDrawsWhatDirectCallsDraw) {
    const std::pair<const char*, Scene> scenes[] = {{"strokes", Strokes}, {"matrices", Matrices},
                                                    {"blends", Blends},   {"tiles", Tiles},
                                                    {"filters", Filters}, {"ternary", Ternary}};
    for (const auto& [name, scene] : scenes) {
        SCOPED_TRACE(name);
        const std::vector<uint8_t> direct = Directly(scene);
        EXPECT_GT(std::set(direct.begin(), direct.end()).size(), 1u);
        EXPECT_TRUE(ByText(scene) == direct);
    }
}

TEST_F(Generation, ExpressionsStandInlineOnlyInTheNextOne) {
    LFX_RendrixGeneration out;
    out.BeginMemory();
    const LFX_Value image = out.Image("c:\\dir\\a\n.jpg");
    const LFX_Value inner = out.Composite(image, RX_OP_IN, out.PageFill());
    out.Render(out.Composite(inner, RX_OP_OVER, image));
    out.Rotate(1e-10);
    EXPECT_EQ(out.EndMemory()->text,
              "objs[\"0\"]=image(\"c:/dir/a\\012.jpg\");\n"
              "objs[\"layer\"]=((objs[\"0\"] in page_fill()) over objs[\"0\"]);\n");
    out.BeginMemory();
    out.Move({NAN, 0});
    EXPECT_FALSE(out.EndMemory());
}

TEST_F(Generation, MapsAndFreeTextAreWrittenToAFile) {
    const std::string file = folders.home() + "text";
    LFX_RendrixGeneration out;
    ASSERT_TRUE(out.BeginFile(file, "w"));
    out.Comment("maps");
    const LFX_Value image = out.ImageCmap("a\\b", "c\\d");
    const LFX_Value function = out.Func("f");
    const float table[] = {0, 0.5, 1};
    const LFX_Value map = out.MakeCmap("RGB", function, out.FloatArray(table), 3, 3);
    out.FreeText("%s=%O; %d %f %x\n", {"v", out.Cmap(image, map, 1), 7, 0.25});
    ASSERT_TRUE(out.EndFile());
    std::error_code error;
    EXPECT_EQ(platform::ReadFile(file, error), R"(/* maps */
objs["1"]=image("a/b",make_cmap("c/d"));
objs["2"]=[func f];
objs["5"]=cmap(objs["1"],make_cmap("RGB",NULL,"RGB",NULL,objs["2"],[array 0.0,0.500000,1.0]),1);
v=objs["5"]; 7 0.250000 %x
)");
    EXPECT_FALSE(out.BeginFile(folders.home() + "missing\\text", "w"));
}

} // namespace
} // namespace lfx_test
