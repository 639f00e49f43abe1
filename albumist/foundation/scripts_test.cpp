// Calls between the program and its scripts, and script modules that come from resources.

#include "albumist/foundation/foundation_test.h"
#include "albumist/foundation/resource.h"
#include "albumist/foundation/script_native.h"

namespace {

TEST_F(Foundation, CallsGoBothWays) {
    RunText("static area(a) { return a.w * a.h; }"
            "static describe(a, n, name) { return sprintf(\"%s %d %g\", name, n, a.w); }"
            "static give_up() { fail(\"no luck\"); }"
            "static item = [struct w = 2.0, h = 3.5, grow(by) { this.w += by; return this.w; }];");
    const ici::Root item(Scripting(), Evaluate("item"));

    EXPECT_EQ(script::call<double>("area", item), 7);
    EXPECT_EQ(script::method<double>(item, "grow", 1.5), 3.5);
    double area = 0, width = 0;
    std::string text;
    CallScript("grow", "o@f=f", item, &width, 0.5);
    CallScript("area", "f=o", &area, item);
    CallScript("describe", "s=ois", &text, item, 7, "box");
    EXPECT_EQ(area, 14);
    EXPECT_EQ(width, 4);
    EXPECT_EQ(text, "box 7 4");
    CallScriptFunction(Evaluate("area"), "f=o", &area, item);
    EXPECT_EQ(area, 14);

    try {
        script::call("give_up");
        FAIL();
    } catch (const ICI_Exception& exception) {
        EXPECT_THAT(exception.what(), testing::EndsWith("no luck"));
        EXPECT_EQ(exception.function(), "give_up");
    }
    EXPECT_EQ(MessageOf<ICI_Exception>([] { script::call("nowhere"); }), "\"nowhere\" undefined");
    EXPECT_EQ(MessageOf<ICI_Exception>([&] { script::call<int>("area", item); }),
              "incorrect return type");
}

// The longest call of the program makes a structure of 44 keys and values.
TEST_F(Foundation, CallsMayBeLong) {
    ici::Value structure;
    const auto eleven_pairs = [](auto call) {
        call("a", 1, "b", 2, "c", 3, "d", 4, "e", 5, "f", 6, "g", 7, "h", 8, "i", 9, "j", 10, "k",
             11);
    };
    eleven_pairs([&](const auto&... pairs) {
        CallScript("struct",
                   "o=sisisisisisisisisisisisisisisisisisisisisisi"
                   "sisisisisisisisisisisisisisisisisisisisisisi",
                   &structure, pairs..., pairs..., pairs..., pairs...);
    });
    EXPECT_EQ(structure.size(), 11u);
    EXPECT_EQ(ICI_2int(ICI_Fetch(structure, "k"_key)), 11);
}

class Shape : public ICI_Handle {
public:
    explicit Shape(int shape_corners) : corners(shape_corners) { alive++; }
    ~Shape() override { alive--; }
    ici::Value DeepCopy() override { return RC_Make<Shape>(corners + 100)->GetScriptObject(); }
    int corners;
    static inline int alive = 0;
};

int Corners(Shape* shape) {
    return shape->corners;
}
std::string Join(std::string_view text, int number, double real, bool flag, script::Array list) {
    return std::string(text) + std::to_string(number + int(real) + flag + int(list.size()));
}
void Fail(std::string_view how) {
    if (how == "app")
        ThrowAppError("%d of %s", 3, "them");
    if (how == "memory")
        throw std::bad_alloc();
    if (how == "long")
        throw AB_Exception(std::string(254, 'x') + "ä");
    script::call("fail_in_script");
}

TEST_F(Foundation, NativesCheckTheirArgumentsAndReportTheirExceptions) {
    static constexpr ici::Native table[] = {
        script::Native<Corners>("corners"), script::Native<Join>("join_all"),
        script::Native<Fail>("fail_with"), script::ThrowingNative<Fail>("throw_with")};
    RegisterNatives(table);
    EXPECT_EQ(Evaluate<std::string>("join_all(\"n\", 1, 2.0, \"yes\", [array 1, 2])"), "n6");
    EXPECT_NE(ErrorOf("join_all(1, 1, 2.0, 1, [array])"), "");
    EXPECT_NE(ErrorOf("corners([struct])"), "");

    RunText("static fail_in_script() { fail(\"deep down\"); }");
    EXPECT_EQ(ErrorOf("fail_with(\"app\")"), "3 of them");
    EXPECT_EQ(ErrorOf("fail_with(\"memory\")"), "There is not enough memory for this.");
    EXPECT_EQ(ErrorOf("fail_with(\"long\")"), std::string(254, 'x'));
    EXPECT_THAT(ErrorOf("fail_with(\"script\")"), testing::EndsWith("deep down"));
    // No script catches this one.
    EXPECT_EQ(MessageOf<AB_Exception>([&] { ErrorOf("throw_with(\"app\")"); }), "3 of them");
}

TEST_F(Foundation, ScriptsHoldObjects) {
    static constexpr ici::Native table[] = {script::Native<Corners>("corners")};
    RegisterNatives(table);
    {
        const RC_Ptr<Shape> shape = RC_Make<Shape>(5);
        Scripting().define(Scripting().globals(), "shape", shape->GetScriptObject());
        EXPECT_TRUE(ici::same(shape->GetScriptObject(), Evaluate("shape")));
        EXPECT_EQ(ICI_GetHandle<Shape>(Evaluate("shape")), shape.get());
    }
    EXPECT_EQ(Evaluate<int>("corners(shape)"), 5);
    EXPECT_EQ(Evaluate<int>("corners(HandleDeepCopy(shape))"), 105);
    EXPECT_EQ(Evaluate<std::string>("typeof(shape)"), "c_handle");
    StopScripting();
    EXPECT_EQ(Shape::alive, 0);
    StartScripting();
}

TEST_F(Foundation, ValuesKeepTheirKinds) {
    const ici::Value page = Evaluate("[struct width = 210.0, name = \"one\", number = 3]");
    EXPECT_EQ(ICI_2float(ICI_Fetch(page, "width"_key)), 210);
    EXPECT_EQ(ICI_2string(ICI_Fetch(page, "name"_key)), "one");
    EXPECT_TRUE(ICI_Fetch(page, "nothing"_key).is_null());
    EXPECT_EQ(MessageOf<AB_Exception>([&] { ICI_2float(ICI_Fetch(page, "number"_key)); }),
              "ICI_2float: object is not a float");
    EXPECT_EQ(MessageOf<AB_Exception>([&] { ICI_2int(ICI_Fetch(page, "width"_key)); }),
              "ICI_2int: object is not an int");
    EXPECT_NE(MessageOf<ICI_Exception>([] { ICI_Fetch(5, "width"_key); }), "no such exception");
    ICI_Assign(page, "width"_key, 100.0);
    EXPECT_EQ(ICI_2float(ICI_Fetch(page, "width"_key)), 100);
    EXPECT_TRUE(ICI_IsTrue(0.0));
    EXPECT_FALSE(ICI_IsTrue(0));
}

std::unique_ptr<platform::Resources> module;
ici::Value OpenFromModule(std::string_view name, std::string_view type) {
    return OpenScriptResource(name, type, module.get());
}
int Twice(int number) {
    return number * 2;
}

TEST_F(Foundation, ScriptsComeFromResources) {
    platform::ResourceWriter writer;
    writer.Add("ICI", "ici/init.ici",
               "static load_module(n) { parse(app_resource_open(n, \"ICI\"), scope()); }"
               "load_module(\"ici/more.ici\");");
    writer.Add("ICI", "ici/more.ici", "static more = twice(21);");
    writer.Add(platform::resource_type::data, 7, "seven");
    std::error_code error;
    module = platform::Resources::FromMemory(writer.Contents(), error);
    ASSERT_TRUE(module);

    static constexpr ici::Native table[] = {script::Native<OpenFromModule>("app_resource_open"),
                                            script::Native<Twice>("twice")};
    RegisterNatives(table);
    RunScriptResource("ici/init.ici", module.get());
    EXPECT_EQ(Evaluate<int>("more"), 42);
    EXPECT_EQ(ErrorOf("app_resource_open(\"x\", \"ICI\")"), "Not an application resource\n");
    EXPECT_EQ(ErrorOf("app_resource_open(\"x\", \"GIF\")"), "Can't find resource X (type GIF)");
    EXPECT_EQ(UT_LoadResource(7, 10, module.get()).size(), 5u);
    EXPECT_EQ(MessageOf<AB_Exception>([] { UT_LoadResource(8, 10, module.get()); }),
              "Can't find resource 8 (type 10)");
    EXPECT_EQ(Evaluate<std::string>("APP_dir").back(), '\\');
}

TEST_F(Foundation, OwnNatives) {
    EXPECT_EQ(Evaluate<int>("factorise(12, 18)"), 6);
    EXPECT_EQ(Evaluate<int>("factorise(0, 18)"), 1);
    EXPECT_EQ(Evaluate<std::string>("substitute_params(\"%2 of %1\", \"all\", 3)"), "3 of all");
    EXPECT_EQ(ErrorOf("substitute_params(5)"), "ICI_2string: object is not a string");
    EXPECT_EQ(ErrorOf("substitute_params(\"%1\", 1.5)"),
              "substitute_params(): Unsupported ICI type");
    EXPECT_EQ(Evaluate<int>("GetACP()"), 65001);
    EXPECT_EQ(Evaluate<std::string>("LoadString(5)"), "");
    EXPECT_EQ(Evaluate<std::string>("get_default_text_font().face"), "Arial");
    const std::string matrix = "[struct a = 0.0, b = 40.0, c = -30.0, d = 0.0, tx = 1.0, ty = 2.0]";
    EXPECT_EQ(Evaluate<double>("decompose_tm(" + matrix + ").s_y"), 30);
    EXPECT_EQ(Evaluate<double>("usqmx_width_and_height(" + matrix + ")[0]"), 40);
    RunText("rw_string_reset(); rw_string_add(\"ab\"); rw_string_add(\"c\");");
    EXPECT_EQ(Evaluate<std::string>("rw_string_get()"), "abc");
}

} // namespace
