#include "ici/check.h"
#include "ici/script_test.h"

#include <chrono>

namespace ici {

namespace {
const Options album{.dialect = Dialect::Album};
}

TEST(Album, Methods) {
    expect(
        {{"auto base = [struct name() { return \"I am \" + this.who; }, who = \"base\"],"
          "item = [struct:base, who = \"item\"], own = [struct:base, name() { return \"own\"; }];"
          "say(item.name(), item[\"name\"](), own.name(), base.name());",
          "I am item I am item own I am base;"},
         {"static f() { return this; } say(f()); auto s = [struct f = f]; say(eq(s.f(), s));",
          "NULL;1;"},
         {"auto x = [struct]; x.gone();", "<test, 1: attempt to call a NULL>"},
         {"auto over = 1; auto out = [struct in = 2]; say(over, out.in);", "1 2;"}},
        album);
    expect({{"static f() { return this; } f();", "<test, 1: \"this\" undefined>"}});
}

TEST(Album, Sorting) {
    expect(
        {{"say(sort([array 3, 1.5, 2]), sort([array \"b\", \"a\", \"B\"]));", "[1.5,2,3] [B,a,b];"},
         {"auto i, a = [array]; for (i = 0; i < 100; ++i) push(a, struct(\"k\", i * 7 % 10, \"n\", "
          "i));"
          "sort(a, [func (x, y) { return x.k - y.k; }]);"
          "auto stable = 1; for (i = 1; i < 100; ++i)"
          "if (a[i - 1].k > a[i].k || (a[i - 1].k == a[i].k && a[i - 1].n > a[i].n)) stable = 0;"
          "say(stable, a[0].k, a[99].k);",
          "1 0 9;"},
         {"auto a = [array 5, 4, 3, 2, 1, 9, 8, 7, 6, 0, 3, 3];"
          "sort(a, [func (x, y) { return rand() % 3 - 1; }]); say(nels(a));",
          "12;"}},
        album);
}

TEST(Album, LookBehind) {
    expect(
        {{"say(\"a1b2\" ~~ #(?<=b)([0-9])#, gsub(\"a1b2\", #(?<=[ab])[0-9]#, \"-\"));", "2 a-b-;"},
         {"say(gsub(\"aaa\", #(?<=a)a#, \"-\"));", "a--;"}},
        album);
}

TEST(Album, WholeTrees) {
    expect({{"auto p = [struct x = 1.5, _page = 1, ad_ = 2], a = [struct p = p, q = [array p, p]];"
             "auto s = ICI_deep_atom(a); say(s, eq(s, ICI_deep_atom(a)), eq(s.p, s.q[0]));"
             "p.x = 2; say(eq(s, ICI_deep_atom(a))); p.x = 1.5; say(eq(s, ICI_deep_atom(a)));",
             "{p={x=1.5,ad_=2},q=[{x=1.5,ad_=2},{x=1.5,ad_=2}]} 1 1;0;1;"},
            {"say(ICI_deep_atom([array [struct _dont_store_in_undo = 1], 2]));", "[2];"},
            {"auto a = [array 1], s = [struct a = a, b = a], c = ICI_deep_copy(s); push(c.a, 2);"
             "say(c, s, eq(c.a, c.b)); a = [struct]; a.me = a; c = ICI_deep_copy(a); say(eq(c.me, "
             "c));",
             "{a=[1,2],b=[1,2]} {a=[1],b=[1]} 1;1;"},
            {"auto r = restore_object_from_atomic_form(@[struct a = @[array 1]]); push(r.a, 2); "
             "say(r);",
             "{a=[1,2]};"},
            {"auto a = [struct]; a.me = a; ICI_deep_atom(a);", "<test, 1: too deeply nested>"}},
           album);
}

// The atom of a tree is kept until something in the tree is written, whoever writes it and however.
TEST(Album, AtomsOfTreesFollowEachChange) {
    constexpr const char* tree =
        "static leaf = [array 3, 1], twig = [struct n = 1, leaf = leaf], marks = [set 1],"
        "tree = [struct twigs = [array twig, [struct leaf = [array 5]]], marks = marks];"
        "static is_current() { return eq(ICI_deep_atom(tree), ICI_deep_atom(ICI_deep_copy(tree))); "
        "}"
        "ICI_deep_atom(tree);";
    constexpr const char* changes[] = {
        "leaf[0] = 2",
        "leaf[4] = 2",
        "push(leaf, 2)",
        "pop(leaf)",
        "sort(leaf)",
        "twig.n = 2",
        "twig.n += 2",
        "twig[\"new\"] = 2",
        "assign(twig, \"n\", 2)",
        "del(twig, \"n\")",
        "*&twig.n = 2",
        "marks[2] = 1",
        "marks[1] = 0",
        "twig._dont_store_in_undo = 1",
        "super(twig, [struct _dont_store_in_undo = 1])",
        // It moves to another place, and is written there.
        ("push(tree.twigs[1].leaf, pop(tree.twigs[0].leaf)); tree.moved = pop(tree.twigs);"
         "ICI_deep_atom(tree); push(tree.moved.leaf, 7)"),
        // Two hold it.
        "tree.other = [struct twig = twig]; ICI_deep_atom(tree); push(leaf, 2)",
    };
    for (const std::string change : changes) {
        Script script(album);
        EXPECT_EQ(script.run(tree + ("auto before = ICI_deep_atom(tree); " + change) +
                             "; say(eq(ICI_deep_atom(tree), before), is_current());"),
                  "0 1;")
            << change;
    }
    // What a collection leaves goes on telling.
    Interpreter script({.dialect = Dialect::Album});
    script.run_text(tree + std::string("extern kept = tree; extern first = ICI_deep_atom(tree);"));
    script.collect();
    script.run_text("push(kept.twigs[0].leaf, 2); extern second = ICI_deep_atom(kept);");
    script.collect();
    script.run_text("push(kept.twigs[1].leaf, 2); extern third = ICI_deep_atom(kept);"
                    "if (nels(second.twigs[0].leaf) != 3 || nels(third.twigs[1].leaf) != 2 ||"
                    " !eq(third.twigs[0], second.twigs[0])) fail(\"stale\");");
}

// Texts of other people: values and arithmetic, and no way to anything else.
TEST(Album, DataOfOthersStaysInside) {
    expect(
        {{"auto s = parse_data(\"auto album=[struct\\n a=-1.5, b=[array 1, 2,], "
          "c=BASE64_decode(\\\"QUJD\\\\n\\\"),"
          " d=1 + 2 * 3,];\"); say(s.album.a, s.album.b, s.album.d, sprintf(\"%s\", s.album.c));",
          "-1.5 [1,2] 7 ABC;"}},
        album);
    constexpr const char* attempts[] = {
        "fopen(\"/etc/passwd\");",
        "auto x = BASE64_decode.autos.fopen(\"x\");",
        "static f() { return fopen; }",
        "auto x = [func () { return 1; }];",
        "auto x = [struct f() { return 1; }];",
        "extern e = 1;",
        "BASE64_decode = 5;",
        "for (;;);",
        "auto i = 1; while (i) i = 1;",
        "try ; onerror ;",
        "auto r = #a#;",
        "auto a = [array 1]; a[2000000000] = 1;",
        "auto a = [struct]; a.me = a;",
        "auto a = @[array 1];",
        "auto a = [struct], b = [struct : a];",
        "auto a = [struct ([array]) = 1];",
        "auto x = 1e308 * 10.0;",
        "auto x = 1e999;",
        "auto a = [array 1] << 1000000000;",
        "auto a = [struct b = 1, );",
        "auto p = &BASE64_decode; *p = 3;",
        "auto p = &BASE64_decode, q; q = p->fopen(\"x\");",
        "super(1);",
        "scope();",
        "this;  this.x = 1;",
        "auto s = [struct : scope(), a = 1];",
        "BASE64_decode(\"*\");",
        "auto x = 1; x();",
    };
    Script script(album);
    for (const char* text : attempts) {
        Root file(script.ici, script.ici.make_text_file(text, "data"));
        EXPECT_THROW(script.ici.run_data(file), Error) << text;
    }
}

TEST(Album, DataIsAPlainTree) {
    expect(
        {{R"(auto d = parse_data("static n = 2 + 3 * -4, p = [struct x = n / 2, (7) = \"a\" + \"b\"];"
                    "auto q; q = [array p, p, p.x, p[7], [set 1.5], NULL];");
                push(d.q, eq(d.q[0], d.q[1])); say(d.q, super(d));)",
          "[{x=-5,7=ab},{x=-5,7=ab},-5,ab,{1.5},NULL,0] NULL;"}},
        album);
}

TEST(Album, DataOfOthersIsCleaned) {
    expect({{R"(say(clean_data(struct("t", "\351", "raw", "\351", "path", 5, "n", NULL, "_r", 1,
                                      "s_", 2, 3, 4, "list", array(set(1), struct("r_", 1, "x", 0))),
                               set("raw", "path")));)",
             "{t=\xC3\xA9,raw=\xE9,list=[NULL,{x=0}]};"},
            {"auto d = struct(); d.d = d; data_text(d, 0, 0);", "<test, 1: too deeply nested>"}},
           album);
}

TEST(Album, AShortFileOfDataCannotMeanALargeTree) {
    auto repeated = [](std::string start, std::string_view more, int times) {
        while (times--)
            start += more;
        return start;
    };
    const std::pair<std::string, const char*> cases[] = {
        {repeated("auto a = 1;", "a = [array a, a];", 60), "too often"},
        {repeated("auto a = \"x\";", "a = a + a;", 60), "too often"},
        {repeated("auto a = 1;", "a = [struct a = a];", 300), "too deeply"},
        {repeated("auto a = ", "[array ", 100000), "too deeply"},
        {repeated("auto a = ", "-(", 100000), "too deeply"},
    };
    for (const auto& [text, complaint] : cases) {
        Script script(album);
        script.ici.define(script.ici.globals(), "text", script.ici.make_string(text));
        EXPECT_NE(script.run("parse_data(text);").find(complaint), std::string::npos);
        EXPECT_LT(script.ici.memory_used(), size_t(32) << 20);
    }
}

TEST(Album, WhereItIsStricterOrKinderThanPages) {
    constexpr const char* conditions =
        "say(1 ? 2 : 0 ? 3 : 4, 0 ? 2 : 0 ? 3 : 1 || 0 ? 5 : 6, 1 ? 0 ? 7 : 8 : 9,"
        "(1 ? 0 : 1) ? 1 : 2, 0 ? (1 ? 1 : 2) : (0 ? 3 : 4) ? 5 : 6);";
    expect(
        {{conditions, "2 5 8 2 5;"},
         {"auto s = [struct a = 1, );", "<test, 1: badly formed struct literal>"},
         {R"(auto f = sopen("\357\273\277a\r\nb\r"), a = getline(f); say(a, nels(getline(f)));)",
          "a 2;"},
         {R"(auto f = fopen("/dev/full", "w"); fprintf(f, "a"); try flush(f); onerror; close(f);)",
          "<test, 1: could not write \"/dev/full\">"}},
        album);
    expect({{"say(1 ? 2 : 0 ? 3 : 4);", "3;"}});
}

TEST(Album, PrintsOnlyWhenAskedTo) {
    for (bool prints : {false, true}) {
        testing::internal::CaptureStdout();
        Script({.dialect = Dialect::Album, .prints = prints}).run("printf(\"a\"); flush();");
        EXPECT_EQ(testing::internal::GetCapturedStdout(), prints ? "a" : "");
    }
}

TEST(Album, ErrorsCarryTheirCalls) {
    std::string caught;
    Script script({.dialect = Dialect::Album,
                   .error_caught = [&](const Error& error) { caught = error.text + error.calls; }});
    script.run("static a() { fail(\"no\"); }\n"
               "static b() {\n sort(array(1, 2), [func (x, y) { a(); }]); }\n"
               "try b(); onerror ;");
    EXPECT_EQ(caught, "test, 1: no\n  in a (test, 1)\n  in [func] (test, 3)\n  in b (test, 3)");
}

TEST(Album, MistakesAreFoundWithoutRunning) {
    Interpreter ici(album);
    auto load = [&](const char* name, const char* text) {
        ici.run_text(text, name, ici.new_scope(ici.super(ici.default_scope())));
    };
    load("a", "static table;\nextern first() { return later(); }");
    load("b", "extern later() { table = 1; }\nextern first = 2;");
    load("c", "extern third() { first(); }\nstatic twice() {}\nstatic twice() {}");
    load("d", "static kept() { return widht; } extern fourth() {}");
    std::vector<std::string> expected = {
        "b, 1: \"table\" undefined", "b, 2: \"first\" is defined already in a, 2",
        "c, 3: \"twice\" is defined already in c, 2", "d, 1: \"widht\" undefined"};
    EXPECT_EQ(check_scripts(ici).mistakes, expected);

    load("e", "static table = [struct draw() {}];\n"
              "extern fifth(item) { auto n; try n = item.draw(); onerror return error;\n"
              "  item.drew();\n"
              "  return [func () { return n; }]; }");
    expected.insert(expected.end(), {"e, 3: method \"drew\" undefined", "e, 4: \"n\" undefined"});
    EXPECT_EQ(check_scripts(ici).mistakes, expected);
}

TEST(Album, LargeObjectsOfTheHostGoSoon) {
    static int alive, most;
    static const struct Picture : Type {
        Picture() : Type("picture") {}
        void release(void* native) const override { delete static_cast<char*>(native), alive--; }
        size_t size(void*) const override { return size_t(10) << 20; }
    } picture;
    for (bool always : {false, true}) {
        alive = most = 0;
        Script script({.dialect = Dialect::Album, .collect_always = always});
        script.ici.define_functions(script.ici.globals(),
                                    {{"make", [](Call& call) {
                                          most = std::max(most, ++alive);
                                          return call.ici.make_handle(picture, new char);
                                      }}});
        script.run("auto i; for (i = 0; i < 200; ++i) make();");
        EXPECT_LE(most, 6);
        script.ici.collect();
        script.ici.make_handle(picture, new char);
        alive++;
        script.ici.collect_if_worthwhile();
        EXPECT_EQ(alive, 0);
    }
}

TEST(Album, FilesAndFolders) {
    Script script(album);
    EXPECT_EQ(
        script.run(
            "say(stat(\"/\").is_dir, stat(\"/nowhere\"), access(\"/\"), access(\"/nowhere\", 0),"
            "typeof(getcwd()), compare_nocase(\"äB\", \"Äb\"), compare_nocase(\"a\", \"b\"));"),
        "1 NULL 1 0 string 0 -1;");
    EXPECT_EQ(script.run("dir(\"/nowhere\");"), "<test, 1: could not list \"/nowhere\">");
    Options closed = album;
    closed.file_functions = false;
    EXPECT_EQ(Script(closed).run("fopen(\"x\");"), "<test, 1: \"fopen\" undefined>");
}

} // namespace ici
