#include "albumist/gob/gob_test.h"

#include "albumist/gob/group_gob.h"
#include "albumist/gob/shape_gob.h"
#include "albumist/gob/text_gob.h"

namespace {

// Stands for all that gobs call upwards.
class Trees : public Gobs, O_RecordMaker, O_RenderErrorListener, O_EffectGenerator {
protected:
    Trees() { O_GetServices() = {this, this, this, ""}; }

    RC_Ptr<O_RenderRecord> MakeRecord(RC_Ptr<UT_StringBuffer>, const UT_Rect& bounds) override {
        recorded.push_back(bounds);
        return RC_Make<O_RenderRecord>();
    }
    void RenderError(int32_t root, std::string_view) override {
        failed.push_back(root);
        ThrowAppError("The album has its own trouble.");
    }
    RC_Ptr<const O_EffectLayers> ReadLayers(const ici::Value&) override {
        return RC_Make<O_EffectLayers>();
    }
    O_GeneratedEffect GenerateEffect(const O_EffectRequest& request) override {
        generated.push_back(request.file + (request.layers ? " changed" : ""));
        decorated.push_back(request.bounds);
        return {"auto it; gc_color(0, 0, 0); rect(0, 0, 5, 5); it = draw(path());", "it",
                Box(0, 0, 5, 5), 2};
    }

    std::vector<UT_Rect> recorded;
    std::vector<int32_t> failed;
    std::vector<std::string> generated;
    std::vector<UT_Rect> decorated;
};

TEST_F(Trees, Bounds) {
    Run(R"(static left = box(0, 0, 10, 10, bare), right = box(20, 2, 30, 8, bare);
           static empty = shape(array(), bare), thick = pen("flat", red, 2);
           static spike(limit) {
               return shape(array(struct("open", 1, "points", array(at(0,-3), at(4,0), at(0,3)))),
                            thick + struct("sjoin", "miter", "smiter_limit", limit));
           })");
    const std::pair<std::string, UT_Rect> cases[] = {
        {"group(NULL, array(empty, left, empty, right))", Box(0, 0, 30, 10)},
        {"group(\"atop\", array(left, right))", Box(0, 0, 10, 10)},
        {"group(\"in\", array(left, right))", Box(10, 2, 20, 8)},
        {"shape(array(struct(\"points\", array(at(0,0) + [struct ox = 5.0, iy = -2.0]))), bare)",
         Box(0, -2, 5, 0)},
        {"left + thick", Box(-1, -1, 11, 11)},
        {"left + thick + [struct scap = \"projected\"]", Box(-1.4142, -1.4142, 11.4142, 11.4142)},
        {"spike(2.0)", Box(-1, -4, 4 + 5 / 3.0 + 2, 4)},
        {"spike(1.5)", Box(-1, -4, 5, 4)},
        {"filter(left, blur(\"simple_blur\", 3, 0))", Box(-3, -3, 13, 13)},
    };
    for (const auto& [structure, bounds] : cases)
        EXPECT_THAT(Read(structure)->GetBounds(), IsRectNear(bounds, 0.001)) << structure;

    // Widths and radii grow by the mean of the two scales.
    const RC_Ptr<O_Gob> scaled = Read("filter(left + thick, blur(\"simple_blur\", 3, 0))");
    scaled->TransformAndNotify(UT_Matrix::Scale(2, 4));
    EXPECT_EQ(scaled->GetBounds(), Box(-12, -12, 32, 52));
}

TEST_F(Trees, AMoveKeepsThePictureAndAChangeDropsIt) {
    Run(R"(static leaf = ogob_CreateShapeGob(edge(0, 0, 1, 1));
           static inner = ogob_CreateGroupGob(NULL, array(leaf));
           static root = ogob_CreateGroupGob(NULL, array(inner, og_MakeCopy(leaf)));)");
    const RC_Ptr<O_Gob> leaf = Gob("leaf"), inner = Gob("inner"), root = Gob("root");
    const RC_Ptr<O_GodTag> tag = inner->GetGodTag();
    root->EnsureGodTag();
    leaf->TransformAndNotify(UT_Matrix::Translation(0.00005, 0));
    EXPECT_TRUE(root->HasGodTag());

    leaf->TransformAndNotify(UT_Matrix::Translation(5, 0));
    EXPECT_EQ(inner->GetGodTag(), tag);
    EXPECT_EQ(tag->display_matrix().tx, 5);
    EXPECT_EQ(tag->transform_count(), 1);
    EXPECT_FALSE(root->HasGodTag());

    const RC_Ptr<O_Gob> copy = inner->Clone();
    EXPECT_EQ(&copy->GetGodTag()->record(), &tag->record());
    EXPECT_EQ(copy->GetGodTag()->display_matrix().tx, 5);
    EXPECT_EQ(recorded.size(), 2u);

    Run("osg_AddEdge(leaf, edge(0, 0, 9, 9));");
    EXPECT_FALSE(inner->HasGodTag());
    EXPECT_EQ(tag->gob(), nullptr);
    EXPECT_EQ(copy->GetBounds(), Box(5, 0, 6, 1));
}

TEST_F(Trees, ARenderErrorNamesTheRoot) {
    Run(R"(static leaf = ogob_CreateShapeGob(edge(0, 0, 1, 1));
           static root = ogob_CreateGroupGob(NULL, array(leaf));)");
    Gob("leaf")->GetGodTag()->record().ReportError("no luck");
    ASSERT_EQ(failed.size(), 1u);
    EXPECT_TRUE(Evaluate("og_IsGobPtrEqual(root, " + std::to_string(failed[0]) + ")").is_true());
    EXPECT_FALSE(Evaluate("og_IsGobPtrEqual(leaf, " + std::to_string(failed[0]) + ")").is_true());
}

TEST_F(Trees, NoPointerBackOutlivesWhatItPointsTo) {
    Run(R"(static photo = ogob_CreateShapeGob(edge(0, 0, 1, 1));
           static old = prepared(mat_frame()), new = og_MakeCopy(old);
           opf_InsertUserPhoto(old, photo);
           opf_InsertUserPhoto(new, photo);
           static ward = og_MakeCopy(photo, old);
           static effect = ogob_CreateFillStrokeEffect(ogob_CreateFlatFill([array 1.0,2.0,3.0,1.0]));
           static other = ogob_CreateShapeGob(edge(0, 0, 7, 7));
           odg_SetEffect(photo, effect);
           odg_SetEffect(other, effect);
           old = other = NULL;)");
    Scripting().collect();
    EXPECT_EQ(Gob("photo")->parent(), Gob<O_GroupGob>("new").get());
    EXPECT_EQ(Gob("ward")->parent(), nullptr);
    EXPECT_EQ(Gob("photo")->GetBounds(), Box(0, 0, 1, 1));
}

TEST_F(Trees, LargeOnesThatScriptsDropGoSoon) {
    Run(R"(static rings = array();
           while (nels(rings) < 2000)
               push(rings, ring(0, 0, 5));
           static heavy = read(group("over", array(box(0, 0, 9, 9, tiled(shape(rings, bare))))));
           rings = NULL;)");
    Scripting().collect();
    EXPECT_GT(Gob("heavy")->MemorySize(), 8000 * sizeof(O_CtrlPt));

    // The scripts' own memory hardly grows here, so only the copies can bring on a collection.
    const RC_Ptr<O_GodTag> first_copy = Gob("og_MakeCopy(heavy)")->GetGodTag();
    Run("static i; for (answer = NULL, i = 0; i < 20; ++i) og_MakeCopy(heavy);");
    EXPECT_EQ(first_copy->gob(), nullptr);
}

TEST_F(Trees, AnEffectIsGeneratedOnlyWhenItMustBe) {
    Run(R"(static art = prepared(artwork("page border", array(marked(box(0, 0, 20, 20, flat(red)),
               [struct lustra = 1, autolayout_area = 1])), [struct lustra_file = "leaves"]));)");
    const RC_Ptr<O_Gob> art = Gob("art");
    EXPECT_THAT(*Render(*art).Ink(), IsRectNear(Box(0, 0, 10, 10), 0.3));
    art->TransformAndNotify(UT_Matrix::Translation(7, 0));
    EXPECT_THAT(*Render(*art).Ink(), IsRectNear(Box(7, 0, 17, 10), 0.3));
    Run("ora_Reshape(art, matrix(30, 0, 0, 10, 0, 0)); og_GenerateScript(art, 1, 0);"
        "oag_SetLustraParameters(art, array()); og_GenerateScript(og_MakeCopy(art), 1, 0);");
    EXPECT_THAT(generated, testing::ElementsAre("leaves", "leaves", "leaves changed"));

    O_GetServices().effects = nullptr;
    EXPECT_THAT(*Render(*art).Ink(), IsRectNear(Box(0, 0, 30, 10), 0.3));
    EXPECT_THROW(O_ShapeGob::Create()->SetLustraParameters({}), O_GobException);
}

TEST_F(Trees, APictureHasRoomForAllThatAnEffectDraws) {
    const RC_Ptr<O_ShapeGob> shape = Gob<O_ShapeGob>("ogob_CreateShapeGob(edge(0, 0, 4, 4))");
    shape->SetLustraEffect("rim");
    shape->EnsureGodTag();
    EXPECT_EQ(recorded.back(), Box(0, 0, 10, 10));
    EXPECT_EQ(shape->GetBounds(), Box(0, 0, 4, 4));
}

TEST_F(Trees, AnEffectFitsTheLettersAndTurnsWithThem) {
    for (const double angle : {0.0, 0.5}) {
        const RC_Ptr<O_RTFGob> text = O_RTFGob::Create("{\\rtf1\\fs48 no}", 0);
        text->SetLustraEffect("rim");
        text->TransformAndNotify(UT_Matrix::Rotation(angle));
        text->GenerateScript();
        EXPECT_THAT(decorated.back(), IsRectNear(decorated.front(), 0.001));
        EXPECT_LT(decorated.back().Height(), 0.7 * text->GetTextRegion().UnitSquareHeight());
    }
}

} // namespace
