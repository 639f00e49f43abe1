// The script language beside Lua 5.4: the same work written in both, timed in the same run. Each
// pair "x/ici" and "x/lua" is to be compared; items are what the work consists of.
#include "ici/ici.h"

#include <benchmark/benchmark.h>
#include <lua.hpp>

#include <string>

namespace {

struct Work {
    const char* name;
    int items;
    const char* ici; // defines the function "work"
    const char* lua;
};

constexpr Work works[] = {
    {"recursive calls", 242785, // calls that fib(25) takes
     "static fib(n) { if (n < 2) return n; return fib(n - 1) + fib(n - 2); }"
     "extern work() { return fib(25); }",
     "local function fib(n) if n < 2 then return n end return fib(n - 1) + fib(n - 2) end "
     "function work() return fib(25) end"},
    {"arithmetic", 1000000,
     "extern work() { auto i, s, x; s = 0; x = 0.5;"
     "for (i = 0; i < 1000000; ++i) { s = s + i % 7 * 3; x = x * 0.5 + i; } return s; }",
     "function work() local s, x = 0, 0.5 "
     "for i = 0, 999999 do s = s + i % 7 * 3; x = x * 0.5 + i end return s end"},
    {"fields and methods", 200000,
     "static class = [struct add(n) { this.x = this.x + n; this.count = this.count + 1; return "
     "this; }];"
     "extern work() { auto i, p; p = struct(class, \"x\", 0, \"count\", 0);"
     "for (i = 0; i < 200000; ++i) p.add(i); return p.x; }",
     "local class = {add = function(self, n) self.x = self.x + n; self.count = self.count + 1; "
     "return self end} class.__index = class "
     "function work() local p = setmetatable({x = 0, count = 0}, class) "
     "for i = 0, 199999 do p:add(i) end return p.x end"},
    {"array push and index", 200000,
     "extern work() { auto i, a, s; a = array(); s = 0; for (i = 0; i < 200000; ++i) push(a, i);"
     "for (i = 0; i < 200000; ++i) s = s + a[i]; return s; }",
     "function work() local a, s, insert = {}, 0, table.insert "
     "for i = 0, 199999 do insert(a, i) end for i = 1, 200000 do s = s + a[i] end return s end"},
    {"text from pieces", 1000000, // 10 MB
     "extern work() { auto i, a; a = array(); for (i = 0; i < 1000000; ++i) push(a, "
     "\"0123456789\");"
     "return nels(implode(a)); }",
     "function work() local a, insert = {}, table.insert "
     "for i = 1, 1000000 do insert(a, '0123456789') end return #table.concat(a) end"},
    {"sorting", 50000,
     "extern work() { auto i, a, x; a = array(); x = 1; for (i = 0; i < 50000; ++i)"
     "{ x = x * 16807 % 65537; push(a, x); } return sort(a, less)[0]; }"
     "extern less(x, y) { return x < y ? -1 : x > y; }",
     "function work() local a, x, insert = {}, 1, table.insert for i = 1, 50000 do "
     "x = x * 16807 % 65537; insert(a, x) end table.sort(a, function(x, y) return x < y end) "
     "return a[1] end"},
};

// A processor compares only the lower 12 bits of addresses at first. Where a loop's code and its
// registers have them in common by chance, it runs a quarter slower. So each run reads its text
// another number of times, which gives the last code another place.
int readings() {
    static int runs = 0;
    return 1 + runs++ % 5;
}

void run_ici(benchmark::State& state, const Work* work) {
    ici::Interpreter script({.dialect = ici::Dialect::Album});
    for (int left = readings(); left > 0; left--)
        script.run_text(work->ici);
    ici::Value found;
    script.look_up("work", found);
    ici::Root function(script, found);
    for (auto _ : state)
        benchmark::DoNotOptimize(script.call(function, {}));
    state.SetItemsProcessed(state.iterations() * work->items);
}

void run_lua(benchmark::State& state, const Work* work) {
    lua_State* lua = luaL_newstate();
    luaL_openlibs(lua);
    for (int left = readings(); left > 0; left--)
        if (luaL_dostring(lua, work->lua))
            state.SkipWithError(lua_tostring(lua, -1));
    for (auto _ : state) {
        lua_getglobal(lua, "work");
        if (lua_pcall(lua, 0, 1, 0))
            state.SkipWithError(lua_tostring(lua, -1));
        lua_pop(lua, 1);
    }
    state.SetItemsProcessed(state.iterations() * work->items);
    lua_close(lua);
}

// What pages are made of: short calls that are read and run once.
constexpr int Calls = 100000;
std::string drawing_calls() {
    std::string text;
    for (int i = 0; i < Calls / 4; i++) {
        std::string x = std::to_string(i % 200) + ".5", y = std::to_string(i % 150);
        text += "m(" + x + "," + y + ");l(" + y + "," + x + ");rl(" + y + ",-" + x + ");ce();\n";
    }
    return text;
}

double drawn;

void page_ici(benchmark::State& state) {
    ici::Interpreter script;
    static constexpr auto draw = [](ici::Call& call) {
        double x, y;
        call.take("nn", x, y);
        drawn += x + y;
        return ici::Value();
    };
    script.define_functions(
        script.globals(),
        {{"m", draw}, {"l", draw}, {"rl", draw}, {"ce", [](ici::Call&) { return ici::Value(); }}});
    std::string text = drawing_calls();
    for (auto _ : state)
        script.run_text(text);
    state.SetItemsProcessed(state.iterations() * Calls);
}

void page_lua(benchmark::State& state) {
    lua_State* lua = luaL_newstate();
    lua_CFunction draw = [](lua_State* l) {
        drawn += luaL_checknumber(l, 1) + luaL_checknumber(l, 2);
        return 0;
    };
    for (const char* name : {"m", "l", "rl"})
        lua_register(lua, name, draw);
    lua_register(lua, "ce", [](lua_State*) { return 0; });
    std::string text = drawing_calls();
    for (auto _ : state)
        if (luaL_dostring(lua, text.c_str()))
            state.SkipWithError(lua_tostring(lua, -1));
    state.SetItemsProcessed(state.iterations() * Calls);
    lua_close(lua);
}

// An album of 500 photos, as it is snapshotted at each step of its user.
void snapshot(benchmark::State& state) {
    ici::Interpreter script({.dialect = ici::Dialect::Album});
    script.run_text("static matrix(i) { return struct(\"a\", i + 0.5, \"b\", 0.0, \"c\", 0.0, "
                    "\"d\", 1.5, \"tx\", 1.0 * i,"
                    " \"ty\", 2.0); }"
                    "static photo(i) { auto p, k; p = struct(\"type\", \"photo\", \"object_id_\", "
                    "i, \"usqmx\", matrix(i),"
                    " \"clip\", matrix(i + 1), \"caption\", struct(\"text\", \"photo \" + "
                    "string(i), \"usqmx\", matrix(i)),"
                    " \"edges\", array(matrix(1), matrix(2), matrix(3), matrix(4)), \"_page\", i);"
                    "for (k = 0; k < 30; ++k) p[\"key\" + string(k)] = k * 1.5; return p; }"
                    "extern album; album = struct(\"pages\", array()); static i, photos;"
                    "for (i = 0; i < 500; ++i) { if (i % 5 == 0) { photos = array();"
                    "push(album.pages, struct(\"photos\", photos, \"width\", 297.0)); } "
                    "push(photos, photo(i)); }");
    ici::Value found;
    script.look_up("album", found);
    ici::Root album(script, found), last;
    for (auto _ : state) {
        ici::Root now(script, script.deep_atom(album));
        if (!last->is_null() && !same(last, now))
            state.SkipWithError("an unchanged album gave another snapshot");
        last = now;
        script.collect();
    }
}

const bool registered = [] {
    for (const Work& work : works) {
        std::string name = work.name;
        benchmark::RegisterBenchmark((name + "/ici").c_str(), run_ici, &work)
            ->Unit(benchmark::kMillisecond);
        benchmark::RegisterBenchmark((name + "/lua").c_str(), run_lua, &work)
            ->Unit(benchmark::kMillisecond);
    }
    benchmark::RegisterBenchmark("drawing calls/ici", page_ici)->Unit(benchmark::kMillisecond);
    benchmark::RegisterBenchmark("drawing calls/lua", page_lua)->Unit(benchmark::kMillisecond);
    benchmark::RegisterBenchmark("snapshot of 500 photos", snapshot)->Unit(benchmark::kMillisecond);
    return true;
}();

} // namespace
