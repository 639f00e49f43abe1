// A side panel full of buttons: building it, and the mouse going over one. The same panel without
// skins is the measure.

#include <benchmark/benchmark.h>

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/dialog.h"
#include "platform/draw/density.h"
#include "platform/windows/memory_host.h"

using namespace platform;

namespace {

constexpr int panel_controls = 190;

template <class Dialog>
void BuildPanel(MemoryHost& host, Dialog& dialog) {
    DialogTemplate empty;
    empty.style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
    dialog.CreateIndirect(empty);
    MoveWindow(dialog, {0, 0, 1280, 800});
    for (int i = 0; i < panel_controls; ++i) {
        const bool push = i % 2 == 0;
        const uintptr_t id = 100 + i;
        CreateWindow({.class_name = "Button",
                      .text = "Control " + std::to_string(i),
                      .style = WS_CHILD | WS_VISIBLE | (push ? BS_PUSHBUTTON : BS_AUTOCHECKBOX),
                      .x = i % 10 * 125,
                      .y = i / 10 * 38,
                      .width = 120,
                      .height = 24,
                      .parent = dialog,
                      .id = id});
        if constexpr (std::is_same_v<Dialog, VQK_Dialog>)
            VQK_SkinControl<VQK_Button>(dialog, dialog, id, GetUIFontDesc(),
                                        push ? VQK_push_button : VQK_check_box);
    }
    ShowWindow(dialog, SW_SHOW);
    host.RunUntilIdle();
}

// The argument is the density.
template <class Dialog>
void BuildAndDrawPanel(benchmark::State& state) {
    MemoryHost& host = MemoryHost::Install();
    SetDensity(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        auto dialog = std::make_unique<Dialog>();
        BuildPanel(host, *dialog);
        state.PauseTiming();
        dialog.reset();
        state.ResumeTiming();
    }
}

template <class Dialog>
void HoverInPanel(benchmark::State& state) {
    MemoryHost& host = MemoryHost::Install();
    SetDensity(static_cast<int>(state.range(0)));
    Dialog dialog;
    BuildPanel(host, dialog);
    const Point on_button = GetWindowRect(GetDlgItem(dialog, 194)).corner() + Point{9, 9};
    bool on = false;
    for (auto _ : state) {
        on = !on;
        host.MovePointer(on_button + Point{0, on ? 0 : 20});
        host.RunUntilIdle();
    }
}

BENCHMARK(BuildAndDrawPanel<VQK_Dialog>)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildAndDrawPanel<CDialog>)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(HoverInPanel<VQK_Dialog>)->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);
BENCHMARK(HoverInPanel<CDialog>)->Arg(1)->Unit(benchmark::kMicrosecond);

} // namespace
