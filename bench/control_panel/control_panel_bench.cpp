// The control panel in the whole program, with an album of 40 photos in a window of 1280 x 800.
// Each round ends with its frame drawn. The argument is the density of the screen.
#include <benchmark/benchmark.h>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/language/panel.h"
#include "albumist/language/views.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/panel/control_bar_frame.h"
#include "albumist/shell/panel/selection.h"
#include "albumist/toolkit/controls/combo_box.h"
#include "albumist/views/album_view.h"
#include "bench/densities.h"
#include "platform/base/path.h"
#include "platform/draw/density.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/source_path.h"
#include "platform/windows/memory_host.h"

using namespace platform;

namespace {

struct Program {
    explicit Program(const benchmark::State& state) {
        SetDensity(static_cast<int>(state.range(0)));
        app.Start();
        MoveWindow(frame(), {0, 0, 1280, 800});
        const std::vector<AB_PhotoToAdd> photos(
            40, {ProgramPath(SourcePath("data/samples/photos/alps.jpg"))});
        album().AddPhoto(photos);
        app.Settle();
    }

    AB_ControlBarFrame& frame() { return dynamic_cast<AB_ControlBarFrame&>(*GetMainFrame()); }
    AB_AlbumDoc& album() { return frame().GetActiveAlbumDoc(); }
    void SelectPage(size_t index) {
        SelectScriptObjects(*frame().GetAlbumView(),
                            {ICI_Hold(album().pages().GetPages()->at(index))});
    }

    PrivateFolders folders;
    MemoryHost& host = MemoryHost::Install();
    TestPrinters printers;
    DrivenApp app;
};

void ChangeTab(benchmark::State& state) {
    constexpr unsigned tabs[] = {IDC_ALBUM_TAB, IDC_PAPER_TAB, IDC_ART_TAB,
                                 IDC_TEXT_TAB,  IDC_PRINT_TAB, IDC_PHOTOS_TAB};
    Program program(state);
    size_t round = 0;
    for (auto _ : state) {
        program.frame().ShowPanelPage(tabs[round++ % std::size(tabs)]);
        program.host.RunUntilIdle();
    }
}

void ChangeSelection(benchmark::State& state, unsigned tab) {
    Program program(state);
    program.frame().ShowArtPage(IDC_PAGE_BORDERS_TAB);
    program.frame().ShowPanelPage(tab);
    size_t round = 0;
    for (auto _ : state) {
        program.SelectPage(round++ % 2);
        program.host.RunUntilIdle();
    }
}

void RefreshAll(benchmark::State& state) {
    Program program(state);
    program.SelectPage(1);
    program.frame().ShowPanelPage(IDC_ALBUM_TAB);
    for (auto _ : state) {
        program.frame().RefreshSettings();
        program.frame().UpdateControls();
        program.host.RunUntilIdle();
    }
}

// With the fonts that are installed, and made-up ones up to 500.
void OpenFontList(benchmark::State& state) {
    Program program(state);
    program.SelectPage(1);
    program.frame().ShowPanelPage(IDC_TEXT_TAB);
    const std::vector<WindowHandle> controls = GetDescendants(program.frame());
    auto& fonts = dynamic_cast<VQK_ComboBox&>(
        *CWnd::FromHandle(*std::ranges::find(controls, IDC_FONT, GetDlgCtrlID)));
    for (LResult count = fonts.SendMessage(CB_GETCOUNT); count < 500; count++)
        fonts.AddString("Typeface Number " + std::to_string(count));
    for (auto _ : state) {
        program.host.Click(GetWindowRect(fonts).corner() + Point{10, 10});
        program.host.RunUntilIdle();
        fonts.SendMessage(CB_SHOWDROPDOWN, false);
    }
}

BENCHMARK(ChangeTab)->Apply(BothDensities);
BENCHMARK_CAPTURE(ChangeSelection, art, IDC_ART_TAB)->Apply(BothDensities);
BENCHMARK_CAPTURE(ChangeSelection, text, IDC_TEXT_TAB)->Apply(BothDensities);
BENCHMARK(RefreshAll)->Apply(BothDensities);
BENCHMARK(OpenFontList)->Apply(BothDensities);

} // namespace
