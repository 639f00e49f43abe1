#include "ici/script_test.h"

namespace ici {

TEST(Library, Values) {
    expect({
        {"say(interval(\"hello\", -3), interval(\"hello\", 1, 100), interval(\"hello\", 9) == \"\","
         "interval([array 1, 2, 3], 1, 1), interval(\"hello\", -9, 2));",
         "llo ello 1 [2] he;"},
        {"interval(\"hello\", 1, -1);",
         "<test, 1: argument 3 of interval() incorrectly supplied as -1>"},
        {"interval(\"hello\");", "<test, 1: 1 arguments given to interval, but it takes 3>"},
        {"say(nels(5), nels(\"\"), nels([array 1, 2]), typeof(1.5), typeof(NULL), typeof(say));",
         "1 0 2 float NULL func;"},
        {"nels(1, 2);", "<test, 1: 2 arguments given to nels, but it takes 1>"},
        {"struct(1, 2, 3);", "<test, 1: argument 1 of struct() incorrectly supplied as 1>"},
        {"auto a = [array 1]; push(a, 2); say(top(a), top(a, -1), top(a, 1), top(a, -2));"
         "say(pop(a), pop(a), pop(a));",
         "2 1 NULL NULL;NULL 1 2;"},
        {"push(@[array], 1);", "<test, 1: attempt to push atomic array>"},
        {"auto b = [struct x = 1], s = [struct:b]; assign(s, \"x\", 2);"
         "say(b.x, s.x, fetch([struct:b], \"x\"), super(s) == b, super(b));",
         "1 2 NULL 1 NULL;"},
        {"auto m = alloc(3, 2); m[1] = 65537 + 4; say(m[0], m[1], m[3], nels(m)); m[3] = 1;",
         "0 5 NULL 3;<test, 1: attempt to write at mem index 3\n>"},
        {"alloc(-1);", "<test, 1: can't allocate negative space>"},
        {"auto a = [array 1, 2], b; b = copy(a); b[0] = 5; say(a, b);", "[1,2] [5,2];"},
    });
}

TEST(Library, Numbers) {
    expect({
        {"say(rand()); say(rand(5), rand(0), rand(0.5));", "16838;0 0 20949;"},
        {"say(floor(-0.5), ceil(-0.5), floor(2.0), ceil(2.5), abs(-3), abs(-1.5));",
         "-1 0 2 3 3 1.5;"},
        {"say(num(\"12 x\"), num(\"\"), num(\"0x1F\"), num(\"1.5\"), int(\"abc\"), int(-3.9), "
         "int(\" -12x\"), float(\"1e3\"), float(\"inf\"));",
         "12 0 31 1.5 0 -3 -12 1000 0;"},
        {"say(num(\"1.2.3\"), float(\"-1.2.3e2x\"), num(\"2e\"), float(\"1..5\"));",
         "1.23 -123 2 1.5;"},
        {"num(\"1.5x\");", "<test, 1: \"1.5x\" is not a number>"},
        {"say(hypot(3, 4), hypot(), pow(2, 10), atan2(0, 1), fmod(7, 4.5));", "5 0 1024 0 2.5;"},
        {"say(string(1.5), string(1e100), string(NULL), tochar(321), toint(\"ab\"));",
         "1.5 1e+100 <NULL> A 97;"},
    });
    EXPECT_NE(Script().run("sqrt(-1);").find("<test, 1: "), std::string::npos);
}

TEST(Library, Text) {
    expect({
        {"say(explode(\"a\\377\"), implode([array \"ab\", 99, 1.5, \"d\"]), smash(\"a,,b\", "
         "\",;\"), "
         "nels(smash(\"\", \",\")));",
         "[97,255] abcd [a,,b] 1;"},
        {"smash(\"a\", \"\");", "<test, 1: bad delimiter string>"},
        {"say(gsub(\"aaa\", \"^a\", \"b\"), gsub(\"aaa\", #x*#, \"b\"), sub(\"hello\", #l(l)#, "
         "\"<\\\\&\\\\1&\\\\x>\"));",
         "bbb aaa he<lll&\\x>o;"},
        {"say(eq(regexp(\"a+\"), #a+#), \"a-b]\" ~~ #([]-]+)#, \"ab\" ~~ #(a|ab)#);", "1 - a;"},
        {"say(\"x\" ~ regexp(\"(a*)*\"));",
         "<test, 1: *+ operand could be empty in regular expression \"(a*)*\">"},
    });
}

TEST(Library, RegularExpressionsRefuseWhatTheLanguageDoesNotHave) {
    Script script;
    constexpr const char* cases[][2] = {{"x**", "nested *?+"},
                                        {"*a", "?+* follows nothing"},
                                        {"(a", "unmatched ()"},
                                        {"a)", "unmatched ()"},
                                        {"[ab", "unmatched []"},
                                        {"[z-a]", "invalid [] range"},
                                        {"a\\", "trailing \\"},
                                        {"^*", "*+ operand could be empty"},
                                        {"((((((((((a))))))))))", "too many ()"}};
    for (auto [pattern, message] : cases) {
        try {
            script.ici.make_regexp(pattern);
            ADD_FAILURE() << pattern;
        } catch (const Error& error) {
            EXPECT_EQ(error.text,
                      std::string(message) + " in regular expression \"" + pattern + "\"");
        }
    }
    EXPECT_NO_THROW(script.ici.make_regexp("(((((((((a)))))))))"));
    EXPECT_THROW(script.ici.make_regexp(std::string(40000, 'a')), Error);
}

TEST(Library, Format) {
    expect({
        {"say(sprintf(\"%d|%5.1f|%-4d|%04X|%%|%*d|%.2s|%c|%x|%+d\", 3.9, 2, 7, 255, 4, 7, \"abc\", "
         "65, -1, 5));",
         "3|  2.0|7   |00FF|%|   7|ab|A|ffffffff|+5;"},
        {"say(sprintf(\"%g %g %e %G\", 0.1, 1e10, 1.5, 1e-10));", "0.1 1e+10 1.500000e+00 1E-10;"},
        {"sprintf(\"%d\");", "<test, 1: not enough args to sprintf>"},
        {"sprintf(\"%5d\", \"x\");",
         "<test, 1: attempt to use a string with a \"%5d\" format in sprintf>"},
        {"say(sprintf(\"%n%hhn%s\", \"safe\"));", "%hhnsafe;"},
        {"auto m = alloc(3); m[0] = 1; m[1] = 171; m[2] = 255; say(sprintf(\"%x|%X|% X|%s|%d\", m, "
         "m, m, m, 5));",
         "01abff|01ABFF|01 AB FF |\x01\xAB\xFF|5;"},
        {"say(nels(sprintf(\"%#x\", alloc(40))), sprintf(\"%#x\", alloc(40))[72] == \"\\n\");",
         "82 1;"},
        {"say(nels(sprintf(\"%1000d\", 1)), nels(sprintf(\"%.300f\", 0.1)));", "1000 302;"},
    });
}

TEST(Library, FilesAndTokens) {
    expect({
        {"auto f = sopen(\"a\\n\\nb\"); say(getline(f)); say(getline(f) == \"\"); say(getline(f)); "
         "say(getline(f), eof(f)); say(seek(f, 0, 0), seek(f, -1, 0)); say(getchar(f), "
         "getfile(f)); close(f);"
         "close(f);",
         "a;1;b;NULL 1;0 -1;NULL a\n\nb;<test, 1: attempt to use closed file>"},
        {"sopen(\"a\", \"w\");", "<test, 1: bad open mode for sopen>"},
        {"say(gettokens(\"a  b\"), gettokens(\",a,,\", ','), gettokens(\"f(x)\", \" \", \"\\n\", "
         "\"()\"), "
         "gettokens(\"\"));",
         "[a,b] [,a,,] [f,(,x,)] NULL;"},
        {"auto f = sopen(\" ab cd\"); say(gettoken(f)); say(gettoken(f)); say(gettoken(f), "
         "gettoken(\"x y\"));",
         "ab;cd;NULL x;"},
        {"fopen(\"/nowhere/at all\");", "<test, 1: could not open \"/nowhere/at all\">"},
        {"getchar();", "<test, 1: stdin is not a file>"},
        {"auto s = parse(\"static a = 1; auto b = 2;\"); say(s, super(s));", "{b=2} {a=1};"},
        // A native that reads the text goes on right behind the ";".
        {"auto x = getline(currentfile());the rest of this line\nsay(x);x = "
         "getline(currentfile());;1;\nsay(x);",
         "the rest of this line;;1;;"},
    });
}

} // namespace ici
