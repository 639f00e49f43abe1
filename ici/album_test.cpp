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

TEST(Album, FilesAndFolders) {
    Script script(album);
    EXPECT_EQ(
        script.run(
            "say(stat(\"/\").is_dir, stat(\"/nowhere\"), access(\"/\"), access(\"/nowhere\", 0),"
            "typeof(getcwd()), compare_nocase(\"aB\", \"Ab\"), compare_nocase(\"a\", \"b\"));"),
        "1 NULL 1 0 string 0 -1;");
    EXPECT_EQ(script.run("dir(\"/nowhere\");"), "<test, 1: could not list \"/nowhere\">");
    Options closed = album;
    closed.file_functions = false;
    EXPECT_EQ(Script(closed).run("fopen(\"x\");"), "<test, 1: \"fopen\" undefined>");
}

} // namespace ici
