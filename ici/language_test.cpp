#include "ici/script_test.h"

namespace ici {

TEST(Language, Expressions) {
    expect({
        {"say(1 ? 0 : 1 ? 2 : 3, 7 % 3, -7 / 2, -7 % 3, 1 << 33, -8 >> 1, 6 & 3 | 8 ^ 1);",
         "3 1 -3 -1 2 -4 11;"},
        {"say(2147483647 + 1, -2147483647 - 1, (-2147483647 - 1) / -1, (-2147483647 - 1) % -1);",
         "-2147483648 -2147483648 -2147483648 0;"},
        {"say(1e5, 0x1F, 010, 1.5.3 + 0, 'a', '\\n', 08);",
         "<test, 1: error in function call arguments>"},
        {"say(1e5, 0x1F, 010, .5, 'a', '\\n', 08, 1.5e-1, 99999999999, 1e);",
         "100000 31 8 0.5 97 10 8 0.15 2147483647 1;"},
        {"say(1ex);", "<test, 1: \"1ex\" undefined>"},
        {"say(1 + 2.5, 5 / 2.0, 1 < 1.5, 1 == 1.0, 3 > 2 == 1);", "3.5 2.5 1 1 1;"},
        {"say(!0, !NULL, !0.0, !\"\", ~5, - -3, +4);", "1 1 0 0 -6 3 4;"},
        {"say(0 && 5, 3 && 5, 0 || 5, 3 || 5, 1 || (1 / 0));", "0 5 5 1 1;"},
        {"auto a, b; a = b = 3; say(a += 2, a -= 1, a *= b, a /= 5, a %= 2, a <<= 3, a |= 1);",
         "1 -1 0 0 0 24 3;"}, // the last argument is worked out first
        {"auto a = 1; say(a++, a, ++a, a--, --a); say(a);", "0 0 0 0 0;1;"},
        {"auto a = 1, b = 2; a <=> b; say(a, b, a <=> b, a);", "1 2 1 2;"},
        {"auto a = 1; (a, 2) + 0; say((a = 4, a + 1), a);", "5 1;"},
        {"1 / 0; \"a\" * 3; say(\"nothing was worked out\");", "nothing was worked out;"},
        {"auto x = [array 1]; x[0] = x[3] = 5; say(x, x[9], \"abc\"[1], \"abc\"[7] == \"\");",
         "[5,NULL,NULL,5] NULL b 1;"},
        {"static f() { auto i, a; i = 1; a = array(7, 8); i <=> a[i]; return array(i, a); } "
         "say(f());",
         "[8,[7,1]];"},
        {"auto a = 5; (1 + a) = 3;", "<test, 1: lvalue required>"},
        {"5 = 6; say(\"fine\");", "fine;"},
        {"say(\"a\" \"b\"\n  \"c\" + 'x');", "<test, 2: attempt to perform \"\"abc\" + 120\">"},
    });
}

TEST(Language, OperatorsOnEveryKind) {
    expect({
        {"say([array 1, 2] + [array 3], [array 1, 2, 3] << 1, [array 1] << 5, [array 1, 2] << -1);",
         "[1,2,3] [2,3] [] [1,2];"},
        {"say([struct a = 1, b = 2] + [struct b = 3, c = 4]);", "{a=1,b=3,c=4};"},
        {"say([set 1, 2] + [set 3], [set 1, 2] - [set 2], [set 1, 2] * [set 2, 3]);",
         "{1,2,3} {1} {2};"},
        {"say([set 1] < [set 1, 2], [set 1, 2] <= [set 1, 2], [set 1, 2] < [set 1, 2], "
         "[set 3] > [set 1]);",
         "1 1 0 0;"},
        {"say(\"a\" < \"b\", \"ab\" > \"a\", \"\\xE9\" > \"z\", \"ab\" == \"a\" + \"b\");",
         "1 1 1 1;"},
        {"say([array 1, \"x\"] == [array 1, \"x\"], [struct a = 1] == [struct a = 1], NULL == 0, "
         "[array] != [array 1]);",
         "1 1 0 1;"},
        {"say(\"caaab\" ~~ #(a*)b#, \"x\" ~~ #(a)#, \"abc\" ~~~ #(.)(.)#, \"abc\" ~ #b#, #b# !~ "
         "\"abc\");",
         "aaa NULL [a,b] 1 0;"},
        {"say(1 / 0);", "<test, 1: division by 0>"},
        {"say(1.0 / 0);", "<test, 1: division by 0>"},
        {"say(1 / 0.0);", "<test, 1: division by 0.0>"},
        {"say(1 % 0);", "<test, 1: modulus by 0>"},
        {"\n\nsay(\"a long string\" * [array]);",
         "<test, 3: attempt to perform \"\"a long str...\" * an array\">"},
        {"auto f = [array]; f();", "<test, 1: attempt to call an array>"},
        {"say(-\"a\");", "<test, 1: attempt to perform \"- string\">"},
        {"nowhere = 1;", "<test, 1: \"nowhere\" undefined>"},
    });
}

TEST(Language, Statements) {
    expect({
        {"auto i, s = 0; for (i = 0; i < 10; ++i) { if (i == 3) continue; if (i == 6) break; s += "
         "i; }"
         "say(i, s);",
         "6 12;"},
        {"auto i = 0; do { if (++i < 5) continue; } while (0); say(i);", "5;"},
        {"auto i = 5; while (i) --i; say(i); for (;;) if (++i > 4) break; say(i);", "0;5;"},
        {"static f(x) { switch (x) { case 1: return \"one\"; case \"a\": say(\"a\"); default: "
         "return \"other\"; case 2: break; } return \"two\"; }"
         "say(f(1), f(2), f(3), f(\"a\"));",
         "a;one two other other;"},
        {"auto i; forall (i in [array 1, 2]) switch (i) { case 1: continue; case 2: say(i); }",
         "2;"},
        {"switch (5) { case 1: say(1); } say(\"none\");", "none;"},
        {"auto v, k; forall (v, k in [struct b = 1, a = 2]) say(k, v);"
         "forall (v in [set 7]) say(v); forall (v, k in [set 7]) say(v, k);"
         "forall (v, k in \"ab\") say(k, v); forall (v in NULL) say(v);",
         "b 1;a 2;7;1 7;0 a;1 b;"},
        {"auto v; forall (v in 5) ;", "<test, 1: attempt to forall over 5>"},
        {"auto x = [array]; forall (x[nels(x)] in [array 5, 6]) ; say(x);", "[6];"},
        {"break;", "<test, 1: break not within loop or switch>"},
        {"switch (1) { case 1: continue; }", "<test, 1: continue not within loop>"},
        {"return 1;", "<test, 1: return not in function>"},
        {"case 1: ;", "<test, 1: \"case\" not at top level of switch body>"},
        {"switch (1) { { case 1: ; } }", "<test, 1: \"case\" not at top level of switch body>"},
    });
}

TEST(Language, ErrorsAndHandlers) {
    expect({
        {"try { say(1); fail(\"oops\"); say(2); } onerror say(error);", "1;oops;"},
        {"static f() { auto i; for (i = 0; i < 3; ++i) try { if (i == 1) continue; fail(\"\" + i); "
         "} "
         "onerror { say(error); if (i == 2) return i; } }"
         "say(f());",
         "attempt to perform \"\"\" + 0\";attempt to perform \"\"\" + 2\";2;"},
        {"static f(n) { return 1 / n; }\n\ntry f(0); onerror say(error);\nf(0);",
         "division by 0;<test, 1: division by 0>"},
        {"static f(x) { try return g(x); onerror { x = x + 1; return array(x, error); } } "
         "say(f(1));",
         "[2,\"g\" undefined];"},
        {"try { try fail(\"a\"); onerror fail(error + \"b\"); } onerror say(error);", "ab;"},
        // call() is as if it weren't there; a text that is run within has its own positions.
        {"static f() { fail(\"a\"); } static g() { call(f, NULL); }"
         "try call(g, NULL); onerror say(error); try call(parse, [array \"f();\"]); onerror "
         "say(error); call(g, NULL);",
         "a;test, 1: a;<test, 1: a>"},
        {"try exit(\"the end\"); onerror say(\"never\");", "<the end>"},
        {"exit(); say(1);", "<>"},
        {"exit(2);", "<program exit>"},
        {"parse(\"\\n1 + ;\");", "<2: \"expr +\" not followed by an expression>"},
        {"if x", "<test, 1: \"if\" not followed by a \"(\">"},
        {"auto x = 'ab';", "<test, 1: too many chars in ' ' sequence>"},
        {"auto x = \"a\nb\";", "<test, 1: newline in ' ' or \"...\">"},
        {"\r\nauto x = 'a\r\nb;", "<test, 2: newline in ' ' or \"...\">"},
        {"auto x = #a\nb#;", "<test, 1: newline in #...#>"},
        {"say(\"\\q\");", "<test, 1: unknown \\ escape>"},
        {"`", "<test, 1: lexical error>"},
        {"}", "<test, 1: syntax error>"},
        {"say(1)", "<test, 1: badly formed expression, or missing \";\">"},
    });
}

TEST(Language, MessagesSayWhatWasExpected) {
    constexpr const char* cases[][2] = {
        {"(", "\"(\" not followed by an expression"},
        {"(1;", "\"( expr\" not followed by \")\""},
        {"auto a; a[1;", "\"[ expr\" not followed by \"]\""},
        {"auto a; a.;", "\".\" not followed by an identifier or \"(\""},
        {"[5];", "\"[\" not followed by an identifier"},
        {"[five];", "\"[\" not followed by \"array\", \"struct\", \"set\" or \"func\""},
        {"[struct : 5];", "the struct literal's super is not a struct"},
        {"say(1) { }", "function definition without a storage class"},
        {"auto 5;", "syntax error in variable definition"},
        {"auto a b;", "variable definition not followed by \";\" or \",\""},
        {"auto f(a) 5;", "\"ident ( [args] )\" not followed by \"{\""},
        {"while (1) }", "\"while (expr)\" not followed by a reasonable statement"},
        {"do ; until", "\"do statement\" not followed by \"while\""},
        {"for (1; 2)", "\"for (expr; expr\" not followed by \";\""},
        {"auto a; forall (a)", "\"forall (expr\" not followed by \",\" or \"in\""},
        {"try ; catch", "\"try statement\" not followed by \"onerror\""},
        {"{ 1; ) }", "badly formed statement"},
        {"1 ? 2;", "syntax error in \"? :\" use"},
    };
    for (auto [text, message] : cases)
        EXPECT_EQ(Script().run(text), "<test, 1: " + std::string(message) + ">") << text;
}

TEST(Language, Functions) {
    expect({
        {"static f(a, b) { return array(a, b); } say(f(), f(1), f(1, 2, 3));",
         "[NULL,NULL] [1,NULL] [1,2];"},
        {"static f(a) { auto vargs; return vargs; } say(f(1, 2, 3), f(1));", "[2,3] NULL;"},
        {"static f(a) { auto b = 5, c; static n = 0; b += a; n += b; return n; } say(f(1)); "
         "say(f(2));",
         "6;13;"},
        // What a name means is decided when the function runs; a later auto counts everywhere.
        {"static x = 1; static f() { x = 2; auto x; return x; } say(f(), x);", "2 1;"},
        {"static f(n) { auto g = [func (x) { return x * 2; }]; return g(n); } say(f(4), [func "
         "f](5));",
         "8 10;"},
        {"static deep(n) { return n ? deep(n - 1) : scope(); } say(typeof(deep(20000)));",
         "struct;"},
        {"static forever() { return forever(); } forever();", "<test, 1: too deeply nested>"},
        {"static f(x) { auto s; s = scope(); s.x = 9; s.y = 1; return x + y; } say(f(1));", "10;"},
        {"static f(x) { auto p; p = &x; *p = 7; return x; } say(f(1));", "7;"},
        {"static set_it(p) { *p += 1; return 1; } static f(x) { return x + set_it(&x) + x; } "
         "say(f(5));",
         "12;"},
        {"auto a = [array 1, 2, 3], p = &a[1]; say(*p, p[1], *(p - 1 + 2)); p[0] = 8; say(a, &a[2] "
         "- p);",
         "<test, 1: attempt to perform \"a ptr - 1\">"},
        {"auto a = [array 1, 2, 3], p = &a[1]; say(*p, p[1], *(p + -1)); p[0] = 8; say(a, &a[2] - "
         "p);",
         "2 3 1;[1,8,3] 1;"},
        {"auto s = [struct a = [struct b = 4]], p = &s.a; say(p->b); p->b = 5; say(s);",
         "4;{a={b=5}};"},
        {"static f(x) { } say(f.args, nels(f.autos), f.autos.x, f.other, sin.name);",
         "[x] 1 NULL NULL sin;"},
        {"say(call([func (a, b) { return a - b; }], [array 5, 3]), call(array, NULL));", "2 [];"},
    });
}

TEST(Language, StructsAndSupers) {
    expect({
        {"auto b = struct(\"x\", 1), d = struct(b), k = @struct(\"x\", 1), e = struct(k);"
         "d.x = 5; e.x = 7; d.y = 1; say(b, d, k, e, d.x);",
         "{x=5} {y=1} {x=1} {x=7} 5;"},
        {"auto b = [struct x = 1, f = 2], d = [struct:b, x = 3,]; say(b.x, d.x, d.f, nels(d));",
         "1 3 2 1;"},
        {"auto s = @[struct x = 1]; s.x = 2;", "<test, 1: attempt to write on constant struct>"},
        {"auto s = [struct]; super(s, s);", "<test, 1: cycle in structure super chain>"},
        {"auto s = [struct (\"a b\") = 1, ((1)) = 2,]; say(s, s.(\"a b\"), s[1]); del(s, 1); "
         "say(keys(s));",
         "{a b=1,1=2} 1 2;[a b];"},
        {"auto i, s = [struct]; for (i = 0; i < 100; ++i) s[\"k\" + string(i)] = i;"
         "for (i = 0; i < 100; i += 2) del(s, \"k\" + string(i)); s.k0 = -1;"
         "say(nels(s), s.k1, s.k2, s.k99, keys(s)[0], top(keys(s)));",
         "51 1 NULL 99 k1 k0;"},
        {"say(eq(@[array 1, [array]], @[array 1, [array]]), eq(@[array 1, \"a\"], @[array 1, "
         "\"a\"]),"
         "eq(@[struct a = 1, b = 2], @[struct b = 2, a = 1]), isatom([array]), isatom(@[set]));",
         "0 1 1 0 1;"},
        {"auto s = [set 1.5, \"a\", 1]; s[\"b\"] = 1; s[1] = 0; say(s, s[\"a\"], s[1]);",
         "{1.5,a,b} 1 NULL;"},
        // Names stay right while the struct they were found in loses and gains others.
        {"auto a = 1, b = 2, c = 3, d = 4, i; for (i = 0; i < 9; ++i) { del(scope(), \"d\");"
         "scope()[\"x\" + string(i)] = c; a = a + c; } say(a, c, nels(scope()));",
         "28 3 13;"},
        {"static f(a) { auto s; s = scope(); s.b = a; s.c = a; s.d = s; s.e = a; return e; } "
         "say(f(7));",
         "7;"},
    });
}

TEST(Language, DeclarationsAndLiteralsAreWorkedOutWhileParsing) {
    expect({
        {"auto x = 1; static f() { return [array x]; } x = 2; say(f());", "[1];"},
        {"static n = 0; static next() { return ++n; }"
         "static f() { auto a = next(); return array(a, $next(), [array next()]); }"
         "say(n, f(), f(), n);",
         "3 [1,2,[3]] [1,2,[3]] 3;"},
        {"auto x = 1; auto x; say(x); auto x = 2; say(x);", "1;2;"},
        {"extern e = 5; say(e, super(super(scope())).e);", "5 5;"},
    });
}

TEST(Language, EverythingTogether) {
    expect({{R"(static s, i, v, r, b, d, k, e, n;
static fact(n) { if (n <= 1) return 1; return n * fact(n - 1); }
say(fact(13), 2147483647 + 1, -7 / 2, 1 << 33);
b = struct("x", 1); d = struct(b); d.x = 5; k = @struct("x", 1); e = struct(k); e.x = 7;
say(b.x, nels(d), k.x, e.x);
try r = 1 / 0; onerror r = error;
n = 0; say(r, ++n, ++n);
s = ""; forall (v, i in [array 10, 20, 30,]) { if (i == 1) continue; s = s + sprintf("%d:%d ", i, v); }
switch (2) { case 1: s = s + "a"; case 2: s = s + "b"; case 3: s = s + "c"; break; default: s = s + "d"; }
say(s, sprintf("%5.1f|%-4d|%04X", 2, 7, 255), interval("hello", -3), rand(0.5));)",
             "1932053504 -2147483648 -3 2;5 0 1 7;division by 0 2 1;"
             "0:10 2:30 bc   2.0|7   |00FF llo 20949;"}});
}

TEST(Language, Comments) {
    expect({
        {"# first line\nsay(1); /* a\n # b */ say(2);\n#say(3);\n  say(\"x#y\" ~ #x.y#);",
         "1;2;1;"},
        {"say(\r\n1\r);\rsay(x);", "1;<test, 4: \"x\" undefined>"},
    });
}

TEST(Language, CompositingWordsAreOperatorsOnlyWhenSwitchedOn) {
    expect({{"auto over = 1, out = 2; say(over + out, [struct over = 3, in = 4].over);", "3 3;"}});
    expect({{"1 over 2; say(1 over 2);", "<test, 1: attempt to perform \"1 over 2\">"},
            {"auto a = 1; a := 2;", "<test, 1: attempt to perform \"1 rover= 2\">"},
            {"auto a; forall (a in [array 1]) say(a); over = 1;", "1;<test, 1: syntax error>"}},
           {.compositing = true});
}

} // namespace ici
