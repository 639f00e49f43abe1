// What hosts rely on: natives, handles, errors and exceptions, scopes, and reading on behind a ";".
#include "ici/script_test.h"

#include <set>
#include <stdexcept>
#include <thread>

namespace ici {

namespace {

// Points that scripts add up and call, and that count how many are alive.
struct PointType : Type {
    PointType() : Type("point") {}
    void release(void* native) const override { alive.erase(static_cast<int*>(native)); }
    bool binary(Interpreter& ici, Operator op, const Value& left, const Value& right,
                Value& result) const override {
        auto *a = static_cast<int*>(left.native(*this)),
             *b = static_cast<int*>(right.native(*this));
        if (!a || !b || (op != Operator::Add && op != Operator::Over))
            return false;
        result = make(ici, op == Operator::Add ? *a + *b : *a * 100 + *b);
        return true;
    }
    bool fetch(Interpreter&, void* native, const Value& key, Value& result) const override {
        if (!key.is(Kind::String) || key.text() != "x")
            return false;
        result = *static_cast<int*>(native);
        return true;
    }
    bool call(Call& call, void* native, Value& result) const override {
        result = int32_t(*static_cast<int*>(native) + int32_t(call.count()));
        return true;
    }
    Value make(Interpreter& ici, int x) const {
        storage.push_back(std::make_unique<int>(x));
        alive.insert(storage.back().get());
        return ici.make_handle(*this, storage.back().get());
    }
    mutable std::set<int*> alive;
    mutable std::vector<std::unique_ptr<int>> storage;
};

} // namespace

TEST(Embedding, HandlesTakePartInTheLanguage) {
    PointType points;
    {
        Script script({.compositing = true});
        static const PointType* type;
        type = &points;
        script.ici.define_functions(script.ici.globals(), {{"point", [](Call& call) {
                                                                int x;
                                                                call.take("i", x);
                                                                return type->make(call.ici, x);
                                                            }}});
        EXPECT_EQ(
            script.run("auto p = point(3); say((p + point(4)).x, (p over point(1)).x, p(1, 2), "
                       "typeof(p), [struct (p) = 5][p], p == p, p == point(3));"),
            "7 301 5 point 5 1 0;");
        EXPECT_EQ(script.run("point(1) + 1; x = call([func () { say(\"too far\"); }], NULL);"),
                  "<test, 1: \"x\" undefined>");
        EXPECT_EQ(script.run("auto x; x = point(1) * 2;"),
                  "<test, 1: attempt to perform \"a point * 2\">");
        EXPECT_EQ(script.run("auto x; x = point(1).y;"),
                  "<test, 1: attempt to read a point keyed by \"y\">");
        Root kept(script.ici, type->make(script.ici, 9));
        script.ici.collect();
        EXPECT_EQ(points.alive.size(), 1u);
        // The same native object is the same value, and its serial finds it.
        void* native = kept->native(points);
        EXPECT_TRUE(same(script.ici.make_handle(points, native), kept));
        EXPECT_TRUE(same(script.ici.find_handle(kept->serial()), kept));
        points.alive.insert(static_cast<int*>(native));
    }
    EXPECT_TRUE(points.alive.empty());
}

TEST(Embedding, ForeignExceptionsPassThroughScripts) {
    Script script;
    script.ici.define_functions(script.ici.globals(), {{"burst", [](Call&) -> Value {
                                                            throw std::runtime_error("burst");
                                                        }}});
    script.run(
        "extern f = [func (n) { try { if (n) f(n - 1); burst(); } onerror say(\"caught\"); }];");
    Value f;
    ASSERT_TRUE(script.ici.look_up("f", f));
    EXPECT_THROW(script.ici.call(f, {5}), std::runtime_error);
    EXPECT_EQ(script.said, "");
    EXPECT_EQ(script.run("try fail(\"a\"); onerror say(error);"), "a;"); // all as before
}

TEST(Embedding, PointersAreReferenceArguments) {
    Script script;
    script.ici.define_functions(script.ici.globals(), {{"halve", [](Call& call) {
                                                            int32_t n;
                                                            call.take("I", n);
                                                            call.store(0, n / 2.0);
                                                            return Value();
                                                        }}});
    EXPECT_EQ(script.run(
                  "auto x = 5; halve(&x); say(x); static f(y) { halve(&y); return y; } say(f(3));"),
              "2.5;1.5;");
    EXPECT_EQ(script.run("auto x = \"a\"; halve(&x);"),
              "<test, 1: argument 1 of halve() incorrectly supplied as a ptr>");
}

TEST(Embedding, TheHostStopsAScript) {
    int turns = 0;
    Options options;
    options.keep_going = [&turns] { return ++turns < 100; };
    EXPECT_EQ(Script(options).run("while (1) try while (1) ; onerror say(error);"),
              "<test, 1: aborted>");
    // Native functions may take long, so few of them run on.
    static int calls;
    calls = 0;
    options.keep_going = [] { return calls < 100; };
    Script script(options);
    script.ici.define_functions(script.ici.globals(),
                                {{"slow", [](Call&) { return Value(++calls); }}});
    EXPECT_EQ(script.run("while (1) slow();"), "<test, 1: aborted>");
    EXPECT_LE(calls, 120);
}

TEST(Embedding, MemoryIsLimited) {
    Options options{.memory_limit = size_t(8) << 20};
    expect({{"auto s = \"x\"; try while (1) s = s + s; onerror say(error, nels(s));",
             "ran out of memory 4194304;"},
            {"auto a = [array]; try while (1) push(a, 1.5); onerror say(error);",
             "ran out of memory;"},
            {"auto a = [array]; a[500000000] = 1;", "<test, 1: ran out of memory>"},
            {"auto i; for (i = 0; i < 1000000; ++i) array(i, i); say(\"unused values go\");",
             "unused values go;"}},
           options);
}

TEST(Embedding, StatementsRunBeforeWhatFollowsIsRead) {
    // Hands over single bytes and notes how many were taken when a native ran.
    struct Bytes : Stream {
        explicit Bytes(size_t& count) : taken(count) {}
        size_t read(void* to, size_t) override {
            constexpr std::string_view text = "mark();rest(); mark();";
            if (taken == text.size())
                return 0;
            *static_cast<char*>(to) = text[taken++];
            return 1;
        }
        size_t& taken;
    };
    static size_t taken;
    static std::string marks;
    taken = 0;
    marks.clear();
    Script script;
    script.ici.define_functions(script.ici.globals(),
                                {{"mark",
                                  [](Call&) {
                                      marks += std::to_string(taken) + " ";
                                      return Value();
                                  }},
                                 {"rest", [](Call& call) {
                                      char three[3];
                                      call.ici.current_file().file().read(three, 3);
                                      return call.ici.make_string({three, 3});
                                  }}});
    Root file(script.ici, script.ici.make_file(std::make_unique<Bytes>(taken), "bytes", 7));
    try {
        script.ici.run(file, script.ici.new_scope(script.ici.globals()));
        FAIL();
    } catch (const Error& error) {
        EXPECT_STREQ(error.what(), "bytes, 7: \"rk\" undefined");
    }
    EXPECT_EQ(marks, "7 ");
}

TEST(Embedding, CallsByFormat) {
    Script page, album({.dialect = Dialect::Album});
    int sum = 0;
    page.run("extern n = 5; extern add = [func (a, b) { return a + b; }];");
    page.ici.call_format("add", "i=is", &sum, 2, "n");
    EXPECT_EQ(sum, 7);
    std::string text;
    page.ici.call_format("add", "s=sqsq", &text, "a", "n");
    EXPECT_EQ(text, "an");
    EXPECT_THROW(page.ici.call_format("add", "i=ff", &sum, 1.0, 2.0), Error);

    album.run("extern base = [struct name(x) { return this.id + x; }, id = \"base\"],"
              "item = [struct:base, id = \"item\"];");
    Value item;
    ASSERT_TRUE(album.ici.look_up("item", item));
    album.ici.call_format("name", "s=o@s", &text, &item, "!");
    EXPECT_EQ(text, "item!");
}

TEST(Embedding, InterpretersOnTwoThreadsDisturbNothing) {
    auto work = [](Dialect dialect) {
        for (int i = 0; i < 5; i++) {
            Script script({.dialect = dialect});
            EXPECT_EQ(script.run(
                          "static fib(n) { return n < 2 ? n : fib(n - 1) + fib(n - 2); }"
                          "auto i, s = [struct]; for (i = 0; i < 3000; ++i) s[\"k\" + string(i)] = "
                          "gsub(sprintf(\"%d\", i), #1+#, \"one\");"
                          "try fail(\"x\"); onerror say(error, fib(15), s.k211);"),
                      "x 610 2one;");
        }
    };
    std::thread other(work, Dialect::Album);
    work(Dialect::Page);
    other.join();
}

} // namespace ici
