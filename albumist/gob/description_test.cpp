#include "albumist/gob/gob_test.h"

namespace {

using Descriptions = Gobs;

TEST_F(Descriptions, ArtSettings) {
    const auto settings = [](const std::string& members) {
        return O_ArtSettings::FromScript(Evaluate("[struct " + members + "]"));
    };
    EXPECT_EQ(settings("hmap = \"left/bottom\"").reshape.anchor, 3);
    EXPECT_EQ(settings("hmap = \"left/bottom\", vmap = \"right/top\"").reshape.anchor, 0);
    EXPECT_EQ(settings("hmap = \"right/top\", vmap = \"left/bottom\"").reshape.anchor, 8);
    EXPECT_EQ(settings("hmap = \"right/top\", aspect_anchor = \"middle\"").reshape.anchor, 4);
    EXPECT_EQ(settings("map_restrict = \"aspect grow\"").reshape.restriction,
              O_ReshapeRestriction::aspect_grow);
    EXPECT_EQ(settings("image_type = \"user photo\", hotspot = 0").roles,
              1 << O_ArtSettings::user_photo);
}

TEST_F(Descriptions, WhatIsWrongIsRefused) {
    Run(R"(static plain = box(0, 0, 1, 1, bare), infinite = 1e308 * 10;
           static painted(paint) { return box(0, 0, 1, 1, paint); }
           static line = pen("flat", red, 1);
           static curves = [struct type = "curves", cspace = "Lab", en_flags = [array 1],
               swap_flags = [array 0], yends0 = [array 0.0, 1.0], cutoffs0 = [array 0.0],
               coeffs0 = [array]];
           static nested(depth, width) {
               auto tree;
               for (tree = plain; depth > 0; --depth)
                   tree = group(NULL, width == 1 ? array(tree) : array(tree, tree));
               return tree;
           }
           static itself = painted(tiled([struct what = "reference", reference_of = "it"]));
           doc.master_objects = array(itself + [struct referenced_name = "it"]);)");
    const char* no_float = "ICI_2float: object is not a float";
    const char* not_finite = "A number of the artwork is not finite.";
    const std::pair<std::string, std::string> cases[] = {
        {"[struct what = \"circle\"]", "Gob is not of known type.\n"},
        {"group(NULL, array())", "Group gob contains no children.\n"},
        {"group(\"under\", array(plain))", "Unrecognised composition operator for group."},
        {"shape([struct], bare)", "Shape edges array is invalid."},
        {"shape(array([struct]), bare)", "Edge points array is invalid."},
        {"shape(array([struct points = [array [struct mx = 1, my = 1.0]]]), bare)", no_float},
        {"marked(plain, [struct hmap = 1])", "Unknown horizontal reshape rule.\n"},
        {"marked(plain, [struct vmap = \"up\"])", "Unknown vertical reshape rule.\n"},
        {"marked(plain, [struct map_restrict = \"\"])", "Unknown reshape restriction.\n"},
        {"marked(plain, [struct recolouring = 0])", "Unknown recolouring setting.\n"},
        {"artwork(\"poster\", array(plain), bare)", "Uknown artwork type\n"},
        {"painted([struct fill = \"glass\"])", "Unknown fill type.\n"},
        {"painted(flat(NULL))", "Flat fill colour array is invalid."},
        {"painted(flat([array 1.0]))", no_float},
        {"painted(flat(red) + [struct fill = \"ablend\"])",
         "Colour blend colour array is invalid."},
        {"painted(flat(red + red) + [struct fill = \"ablend\", points = [array]])",
         "Colour blend points array is invalid."},
        {"painted(tiled([struct what = \"reference\", reference_of = \"other\"]))",
         "Couldn't find referenced gob"},
        {"painted(pen(\"ink\", red, 1))", "Uknown stroke type.\n"},
        {"painted(pen(\"eblend\", red, 1))", no_float},
        {"painted(line + [struct scap = 1])", "Cap badness.\n"},
        {"painted(line + [struct sjoin = NULL])", "Join badness.\n"},
        {"painted(line + [struct sdash = [array 1]])", no_float},
        {"filter(plain, [struct gobs = [array]])", "Adjustment has bad child list."},
        {"filter(plain, bare)", "Unknown adjustment type\n"},
        {"filter(plain, blur(\"fog\", 1, 0))", "Unknown blur type\n"},
        {"filter(plain, blur(\"motion_blur\", 1, 0.0))", "ICI_2int: object is not an int"},
        {"filter(plain, curves + [struct swap_flags = [array 4]])",
         "Colour adjustment contains bad fields."},
        {"filter(plain, curves + [struct en_flags = [array 1, 1]])",
         "Colour adjustment contains bad fields"},
        {"filter(plain, curves + [struct cutoffs0 = [array 0.0, 1.0]])", no_float},
        {"[struct what = \"rtf\", rtf = \"{\", dh = 1.0, dv = 1.0, default_tabs = 1.0]",
         "Typesetting failure"},
        {"box(0, 0, infinite, 1, bare)", not_finite},
        {"painted(pen(\"flat\", red, infinite - infinite))", not_finite},
        {"nested(5000, 1)", "The artwork is nested too deeply."},
        {"itself", "The artwork is nested too deeply."},
        {"nested(60, 2)", "The artwork is too large."},
    };
    for (const auto& [structure, error] : cases)
        EXPECT_EQ(ErrorOf("read(" + structure + ")"), error) << structure;

    Run("static far = read(box(0, 0, 1e300, 1, flat(red)));"
        "og_Transform(far, matrix(1e300, 0, 0, 1, 0, 0));");
    EXPECT_EQ(ErrorOf("og_GenerateScript(far, 1, 0)"), not_finite);

    const RC_Ptr<O_Gob> sly = Read("filter(plain, curves + [struct cspace = \"\\\");fail(\\\"\"])");
    EXPECT_THAT(TextOf(*sly), testing::HasSubstr(R"(make_cmap("\");fail(\"", NULL,)"));
}

TEST_F(Descriptions, SpecialNodesAreChecked) {
    Run(R"(static role(name) { return marked(box(0, 0, 1, 1, bare), struct(name, 1)); })");
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"clipart", "role(\"bounding_box\"), role(\"bounding_box\")",
         "Invalid bounding box node declared. \n"},
        {"clipart", "role(\"lustra\")", "Lustra node in non-lustra artwork.\n"},
        {"clipart", "role(\"image_type\")", "Invalid user photo declared.\n"},
        {"page border", "role(\"hotspot\")", "Bad autolayout area node. \n"},
        {"page border", "role(\"autolayout_area\"), role(\"autolayout_area\")",
         "Invalid autolayout area declared. \n"},
        {"photo frame", "role(\"hotspot\")", "Bad nodes for user photo.\n"},
        {"photo frame", "role(\"user_text\")", "Invalid user text declared declared. \n"},
        {"text frame", "role(\"hotspot\")", "Invalid node for test frame.\n"},
    };
    for (const auto& [type, nodes, error] : cases)
        EXPECT_EQ(ErrorOf("prepared(artwork(\"" + type + "\", array(" + nodes + "), bare))"),
                  error);
}

TEST_F(Descriptions, ScriptFunctionsRefuseTheWrongObject) {
    Run(R"(static fill = ogob_CreateFlatFill([array 0.0, 0.0, 0.0, 1.0]);
           static gob = ogob_CreateShapeGob(), frame = prepared(mat_frame());)");
    const std::pair<std::string, std::string> cases[] = {
        {"ogob_CreateGroupGob(\"in\", array(1))", "ogob_CreateGroupGob: non-handle child"},
        {"ogob_CreateGroupGob(NULL, array(fill))", "ogob_CreateGroupGob: non-gob child"},
        {"og_GenerateScript(ogob_CreateGroupGob(\"over\"), 1, 0)", "Node child nodes found.\n"},
        {"og_GenerateScript(ogob_CreateCscAdjustment(\"\"), 1, 0)",
         "Adjustment gob has no heirs\n"},
        {"og_GetBounds(gob)", "No In point in the rect. \n"},
        {"og_GetBounds(ogob_CreateGroupGob(NULL, array(gob)))",
         "Bounds: could not gather bounds from group's children."},
        {"ogob_CreateFlatFill([array 0.0, 0.0, 0.0])", "ICI_2float: object is not a float"},
        {"ogob_CreateFillStrokeEffect(fill, fill)", "ogob_CreateFillStrokeEffect: bad stroke"},
        {"ogob_CreateRTFGob(\"\", 100.0, 0.00005)", "Bad input to RTF object creation"},
        {"ogob_CreateLustredTextGob(\"a\", [struct lustra_file = \"f\", size = 0])",
         "Bad input for simple text creation"},
        {"odg_SetEffect(gob, fill)", "odg_SetEffect: not effect object"},
        {"og_MakeCopy(fill)", "og_MakeCopy: no gob passed"},
        {"og_MakeCopy(gob, fill)", "og_GetMakeCopy: bad parameters"},
        {"og_GetUsqmx(gob)", "og_GetUsqmx: no gob passed"},
        {"ora_Reshape(read(mat_frame()), matrix(1,0,0,1,0,0))",
         "Reshape: art gob not prepared for reshaping\n"},
        {"ora_Reshape(og_MakeCopy(frame), matrix(0,0,0,1,0,0))", "Reshape map function input <= 0"},
        {"opf_InsertUserPhoto(read(mat_frame()), gob)",
         "The VWD node representation is invalid. \n"},
        {"opf_InsertUserPhoto(frame, frame)", "A gob cannot be put into itself."},
    };
    for (const auto& [call, error] : cases)
        EXPECT_EQ(ErrorOf(call), error) << call;
    for (const char* call : {"og_GetBounds()", "og_GetBounds(gob, 1)", "og_GenerateScript(gob, 1)",
                             "ogob_CreateRTFGob(\"\", 1)", "ogob_CreateShapeGob(bare, bare)"})
        EXPECT_THAT(ErrorOf(call), testing::HasSubstr("argument")) << call;
}

} // namespace
