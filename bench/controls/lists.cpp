// Long lists: 10,000 items added, sorted and scrolled. Sorting the bare texts is the measure for
// all of them.

#include <benchmark/benchmark.h>

#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/controls.h"
#include "platform/windows/memory_host.h"

using namespace platform;

namespace {

constexpr int count = 10000;

const std::vector<std::string>& Texts() {
    static const std::vector<std::string> texts = [] {
        std::vector<std::string> made;
        uint32_t random = 1;
        for (int i = 0; i < count; i++) {
            random = random * 1664525 + 1013904223;
            made.push_back("Picture " + std::to_string(random >> 8) + ".jpg");
        }
        return made;
    }();
    return texts;
}

void BareTextsSorted(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<std::string> texts = Texts();
        std::sort(texts.begin(), texts.end(),
                  [](const auto& a, const auto& b) { return CompareNoCase(a, b) < 0; });
        benchmark::DoNotOptimize(texts.data());
    }
}
BENCHMARK(BareTextsSorted)->Unit(benchmark::kMillisecond);

// A visible window with one list; `work` runs with it.
template <typename Work>
void WithList(benchmark::State& state, std::string_view class_name, uint32_t style, Work work) {
    MemoryHost& host = MemoryHost::Install();
    RegisterControls();
    RegisterClass({.name = "Plain"});
    for (auto _ : state) {
        const WindowHandle form = CreateWindow(
            {.class_name = "Plain", .style = WS_POPUP | WS_VISIBLE, .width = 500, .height = 700});
        const WindowHandle list = CreateWindow({.class_name = class_name,
                                                .style = WS_CHILD | WS_VISIBLE | style,
                                                .width = 400,
                                                .height = 600,
                                                .parent = form});
        work(host, list);
        DestroyWindow(form);
        host.RunUntilIdle();
    }
}

void ScrollThrough(MemoryHost& host, WindowHandle list) {
    for (int i = 0; i < 50; i++) {
        SendMessage(list, WM_VSCROLL, SB_PAGEDOWN);
        host.RunUntilIdle();
    }
}

void ListBoxItems(benchmark::State& state) {
    WithList(state, "ListBox", static_cast<uint32_t>(state.range(0)),
             [](MemoryHost& host, WindowHandle list) {
                 for (const std::string& text : Texts())
                     SendMessage(list, LB_ADDSTRING, 0, AsLParam(text.c_str()));
                 ScrollThrough(host, list);
             });
}
BENCHMARK(ListBoxItems)
    ->ArgName("style")
    ->Arg(0)
    ->Arg(LBS_SORT)
    ->Arg(LBS_OWNERDRAWFIXED | LBS_HASSTRINGS)
    ->Unit(benchmark::kMillisecond);

void ListViewItems(benchmark::State& state) {
    WithList(state, "SysListView32", static_cast<uint32_t>(state.range(0)),
             [](MemoryHost& host, WindowHandle list) {
                 const HeaderItem column = {"Name", 300};
                 SendMessage(list, LVM_INSERTCOLUMN, 0, AsLParam(&column));
                 for (int i = 0; i < count; i++) {
                     const ListViewItem item = {.mask = LVIF_TEXT | LVIF_PARAM,
                                                .item = i,
                                                .text = Texts()[static_cast<size_t>(i)],
                                                .data = i};
                     SendMessage(list, LVM_INSERTITEM, 0, AsLParam(&item));
                 }
                 const ListViewCompare by_text = [](LParam a, LParam b) {
                     return CompareNoCase(Texts()[static_cast<size_t>(a)],
                                          Texts()[static_cast<size_t>(b)]);
                 };
                 SendMessage(list, LVM_SORTITEMS, 0, AsLParam(&by_text));
                 ScrollThrough(host, list);
             });
}
BENCHMARK(ListViewItems)
    ->ArgName("style")
    ->Arg(LVS_REPORT)
    ->Arg(LVS_ICON)
    ->Unit(benchmark::kMillisecond);

void TreeViewItems(benchmark::State& state) {
    WithList(state, "SysTreeView32", 0, [](MemoryHost& host, WindowHandle tree) {
        for (int i = 0; i < count; i++) {
            const TreeViewInsert item = {
                .item = {.text = Texts()[static_cast<size_t>(i)], .data = i}};
            SendMessage(tree, TVM_INSERTITEM, 0, AsLParam(&item));
        }
        ScrollThrough(host, tree);
    });
}
BENCHMARK(TreeViewItems)->Unit(benchmark::kMillisecond);

} // namespace
