// A change of the settings with a control panel that shows it and its commit, without the album's
// own relayout; and the settings of a new album. All on the test printer with the most options.
#include <benchmark/benchmark.h>

#include "albumist/settings/testing/test_settings.h"
#include "platform/windows/memory_host.h"

namespace {

struct Program : ASG_TestApplication {
    Program() {
        platform::MemoryHost::Install();
        NewAlbum();
        ChoosePrinter("Photo");
        settings.RegisterControlSet(&panel);
    }
    ASG_TestPanel panel;
};

void SettingsChange(benchmark::State& state, void (*change)(ASG_Orchestrator&, bool)) {
    Program program;
    bool on = false;
    for (auto _ : state) {
        change(program.settings, on = !on);
        program.settings.CommitSettings();
    }
}

void Printer(ASG_Orchestrator& settings, bool on) {
    settings.SetPrinterIndex(on ? 1 : 2);
}
void Paper(ASG_Orchestrator& settings, bool on) {
    settings.SetPhysSizeIndex(on);
}
void Edge(ASG_Orchestrator& settings, bool on) {
    settings.SetBorderlessRequested(on);
}
void Type(ASG_Orchestrator& settings, bool on) {
    settings.SetAlbumType(on ? ASG_AlbumType::fixed_layout : ASG_AlbumType::photo_size);
}
void Margin(ASG_Orchestrator& settings, bool on) {
    settings.SetTopMargin(on ? 20 : 30);
}

BENCHMARK_CAPTURE(SettingsChange, printer, Printer)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SettingsChange, paper, Paper)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SettingsChange, edge, Edge)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SettingsChange, type, Type)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SettingsChange, margin, Margin)->Unit(benchmark::kMillisecond);

void SettingsOfNewAlbum(benchmark::State& state) {
    Program program;
    for (auto _ : state)
        program.NewAlbum();
}
BENCHMARK(SettingsOfNewAlbum)->Unit(benchmark::kMillisecond);

} // namespace
