// What a person waits for in an album of 500 photos of 12 megapixels, and on a contact sheet of
// 2,500 small ones, in the real program with a window of 1920 x 1080. All times are those of the
// clock on the wall, and counters are in seconds unless they say otherwise.
#include <benchmark/benchmark.h>

#include <sys/resource.h>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_printing.h"
#include "albumist/export/orchestrator.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/application/app.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation.h"
#include "albumist/views/page_manager.h"
#include "bench/large_album/desk.h"
#include "platform/classes/command_ids.h"
#include "platform/print/spooler.h"
#include "platform/windows/host.h"

using namespace platform;

namespace {

double PeakMegabytes() {
    rusage usage = {};
    getrusage(RUSAGE_SELF, &usage);
    return static_cast<double>(usage.ru_maxrss) / 1024;
}

// ---- The album

void Rest(Desk& desk) {
    desk.WaitUntil([] { return Desk::IsSharp() && GetApp().core().AreWorkersQuiet(); });
    std::this_thread::sleep_for(std::chrono::milliseconds(ANIM_duration));
    desk.WaitForAnswer();
}

void BeginNewAlbum(Desk& desk) {
    desk.Do([] {
        Desk::document().SetModifiedFlag(false);
        GetMainFrame()->SendMessage(WM_COMMAND, ID_FILE_NEW);
    });
    Rest(desk);
}

void AddPhotos(Desk& desk, const std::vector<std::string>& files) {
    std::vector<AB_PhotoToAdd> photos;
    for (const std::string& file : files)
        photos.push_back({file});
    desk.Do([&] { Desk::document().AddPhoto(photos); });
}

Desk& DeskWithAlbum() {
    Desk& desk = Desk::Get();
    BeginNewAlbum(desk);
    AddPhotos(desk, desk.NewPhotos());
    desk.WaitUntil(std::not_fn(Desk::IsImporting));
    desk.Do([] { Desk::view().ScrollToPage(1); });
    Rest(desk);
    return desk;
}

// On the program's thread. The second page is in sight at the start.
const AV_Photo* FirstPhoto(int page_number = 2) {
    const AV_Page* page = Desk::view().page_manager()->GetPage(page_number);
    return page && !page->photos().empty() ? page->photos().front().get() : nullptr;
}

// The person's hand, which starts on that photo.
class Mouse {
public:
    explicit Mouse(Desk& desk) {
        desk.Do([this] {
            const AV_Photo& photo = *FirstPhoto();
            const UT_Point middle =
                photo.own_unit_square().Multiply(photo.view_matrix()).Transform({0.5, 0.5});
            window_ = *GetMainFrame();
            start_ = ClientToScreen(Desk::view(), Point{int(middle.x), int(middle.y)});
        });
        MoveBy({});
    }

    void MoveBy(Point from_start) { host_event::PointerMoved(window_, at_ = start_ + from_start); }
    void Turn(int turn) { host_event::Wheel(window_, at_, turn); }
    void Press() { host_event::ButtonChanged(window_, at_, host_event::Button::left, true); }
    void Release() { host_event::ButtonChanged(window_, at_, host_event::Button::left, false); }

private:
    WindowHandle window_ = 0;
    Point start_, at_;
};

// ---- Adding and opening

void Import(benchmark::State& state) {
    Desk& desk = Desk::Get();
    BeginNewAlbum(desk);
    const std::vector<std::string> files = desk.NewPhotos();
    for (auto _ : state) {
        SilenceMeter silence;
        const double used_before = desk.ProcessorSeconds();
        const Stopwatch taken;
        AddPhotos(desk, files);
        desk.WaitUntil([] { return FirstPhoto() && Desk::IsSharp(); });
        state.counters["sharp"] = taken.Seconds();
        desk.WaitUntil(std::not_fn(Desk::IsImporting));
        state.SetIterationTime(taken.Seconds());
        state.counters["processor"] = desk.ProcessorSeconds() - used_before;
        desk.WaitUntil([] { return GetApp().core().AreWorkersQuiet(); });
        state.counters["silence"] = silence.Stop();
    }
}

void Open(benchmark::State& state) {
    Desk& desk = DeskWithAlbum();
    const std::string path = desk.home() + "large.album";
    desk.Do([&] { Desk::document().DoSave(path); });
    BeginNewAlbum(desk);
    for (auto _ : state) {
        const Stopwatch taken;
        desk.Do([&] { GetApp().OpenDocumentFile(path); });
        desk.WaitForAnswer();
        state.SetIterationTime(taken.Seconds());
        desk.WaitUntil([] { return FirstPhoto() && Desk::IsSharp(); });
        state.counters["sharp"] = taken.Seconds();
    }
}

// ---- Single steps, each until the window shows its result

void TurnFirstPhoto() {
    Desk::document().photos().PhotoFixRotation(FirstPhoto()->GetScriptObject(), M_PI / 2);
}

void TimeStep(benchmark::State& state, Desk& desk, const std::function<void()>& step) {
    const double used_before = desk.ProcessorSeconds();
    desk.Do([&] {
        const Stopwatch taken;
        step();
        state.SetIterationTime(taken.Seconds());
    });
    benchmark::Counter& used = state.counters["processor"];
    used = {used + desk.ProcessorSeconds() - used_before, benchmark::Counter::kAvgIterations};
    Rest(desk);
}

void Checkpoint(benchmark::State& state) {
    Desk& desk = DeskWithAlbum();
    for (auto _ : state) {
        desk.Do(TurnFirstPhoto);
        TimeStep(state, desk, [] { Desk::document().Checkpoint(); });
    }
}

void UndoStep(benchmark::State& state) {
    Desk& desk = DeskWithAlbum();
    desk.Do([] {
        TurnFirstPhoto();
        Desk::document().Checkpoint();
    });
    for (auto _ : state)
        TimeStep(state, desk, [] {
            AB_AlbumDoc& document = Desk::document();
            document.IsRedoAvailable() ? document.Redo() : document.Undo();
        });
}

void Click(benchmark::State& state) {
    constexpr int no_double_click = 20; // Pixels between two clicks.
    Desk& desk = DeskWithAlbum();
    Mouse mouse(desk);
    int clicks = 0;
    for (auto _ : state) {
        mouse.MoveBy({++clicks % 2 * no_double_click, 0});
        desk.WaitForAnswer();
        const Stopwatch taken;
        mouse.Press();
        mouse.Release();
        desk.WaitForAnswer();
        state.SetIterationTime(taken.Seconds());
    }
}

// ---- A contact sheet

void MakeContactSheet(int rows, int columns) {
    ASG_Orchestrator& settings = *Desk::document().settings();
    settings.SetAlbumType(ASG_AlbumType::contact_sheet);
    settings.SetContactRows(rows);
    settings.SetContactColumns(columns);
    if (settings.CommitSettings())
        Desk::document().Checkpoint();
}

// The longest time without an answer until all is there again.
double SilenceDuring(Desk& desk, const std::function<void()>& step) {
    SilenceMeter silence;
    step();
    desk.WaitUntil([] {
        return !Desk::IsImporting() && Desk::IsSharp() && GetApp().core().AreWorkersQuiet();
    });
    return silence.Stop();
}

void ContactSheet(benchmark::State& state) {
    constexpr int side = 50;
    Desk& desk = Desk::Get();
    BeginNewAlbum(desk);
    desk.Do([] { MakeContactSheet(side, side); });
    Rest(desk);
    const std::vector<std::string> files = desk.NewSmallPhotos(side * side);
    const std::function<void()> changes[] = {
        [] { Desk::document().photos().PhotoRemove(FirstPhoto(1)->GetScriptObject()); },
        [] { Desk::document().Undo(); },
        [] { Desk::document().Redo(); },
        [] { MakeContactSheet(side + 10, side - 5); },
        [&] { Desk::document().DoSave(desk.home() + "sheet.album"); },
    };
    for (auto _ : state) {
        const double used_before = desk.ProcessorSeconds();
        const Stopwatch taken;
        state.counters["silence"] = SilenceDuring(desk, [&] { AddPhotos(desk, files); });
        state.SetIterationTime(taken.Seconds());
        state.counters["processor"] = desk.ProcessorSeconds() - used_before;
        double longest = 0;
        for (const std::function<void()>& change : changes)
            longest = std::max(longest, SilenceDuring(desk, [&] {
                                   desk.Do([&] {
                                       change();
                                       Desk::document().Checkpoint();
                                   });
                               }));
        state.counters["silence when changed"] = longest;
    }
}

// ---- Movements, while the pictures of what comes into sight are rendered

// A move for each frame of the screen. The time is that within which 19 of 20 are shown.
void TimeFrames(benchmark::State& state, Desk& desk, const std::function<void(int)>& move) {
    constexpr int frame_count = 600;
    constexpr std::chrono::microseconds frame_time{16'667};
    for (auto _ : state) {
        std::vector<double> times;
        int while_rendering = 0;
        const double used_before = desk.ProcessorSeconds();
        for (int frame = 0; frame < frame_count; frame++) {
            const auto next = std::chrono::steady_clock::now() + frame_time;
            const Stopwatch taken;
            move(frame);
            desk.WaitForAnswer();
            times.push_back(taken.Seconds());
            while_rendering += desk.Ask([] { return !GetApp().core().AreWorkersQuiet(); });
            std::this_thread::sleep_until(next);
        }
        std::ranges::sort(times);
        state.SetIterationTime(times[frame_count * 19 / 20]);
        state.counters["processor"] = (desk.ProcessorSeconds() - used_before) / frame_count;
        state.counters["median"] = times[frame_count / 2];
        state.counters["silence"] = times.back();
        state.counters["percent rendering"] = 100.0 * while_rendering / frame_count;
    }
}

void Scroll(benchmark::State& state) {
    constexpr int three_screens_a_second = -20;
    Desk& desk = DeskWithAlbum();
    Mouse mouse(desk);
    TimeFrames(state, desk, [&](int) { mouse.Turn(three_screens_a_second); });
}

// Twice a second the wheel brings other pages under the photo.
void Drag(benchmark::State& state) {
    constexpr int to_the_next_screen = -480;
    Desk& desk = DeskWithAlbum();
    Mouse mouse(desk);
    mouse.Press();
    TimeFrames(state, desk, [&](int frame) {
        const int way = std::abs(frame * 9 % 1200 - 600);
        mouse.MoveBy({way - 600, way / 4});
        if (frame % 30 == 0)
            mouse.Turn(to_the_next_screen);
    });
    mouse.Release();
    desk.WaitForAnswer();
}

void WholeAlbum(benchmark::State& state) {
    Desk& desk = DeskWithAlbum();
    for (auto _ : state) {
        const Stopwatch taken;
        const auto next_screen = [] {
            AB_AlbumView& view = Desk::view();
            const Point before = view.GetScrollPosition();
            view.OnScrollBy({0, GetClientRect(view).height()});
            return view.GetScrollPosition() != before;
        };
        while (desk.Ask(next_screen))
            desk.WaitUntil(Desk::IsSharp);
        state.SetIterationTime(taken.Seconds());
    }
    state.counters["peak MB"] = PeakMegabytes();
}

// ---- All pages on their way out. The time is that of one.

void TimePages(benchmark::State& state, Desk& desk, const std::function<bool()>& start,
               const std::function<bool()>& runs) {
    const int pages = desk.Ask([] { return Desk::document().printing().GetNumPrintablePages(); });
    for (auto _ : state) {
        SilenceMeter silence;
        const Stopwatch taken;
        bool started = false;
        desk.Do([&] { started = start(); });
        if (!started)
            state.SkipWithError("It did not start.");
        desk.WaitUntil(std::not_fn(runs));
        state.SetIterationTime(taken.Seconds() / pages);
        state.counters["silence"] = silence.Stop();
        state.counters["pages"] = pages;
        state.counters["peak MB"] = PeakMegabytes();
    }
}

void Print(benchmark::State& state, std::vector<int> sheets) {
    Desk& desk = DeskWithAlbum();
    desk.Do([&] {
        ASG_Orchestrator& settings = *Desk::document().settings();
        const ASG_Names& names = settings.GetPrinterNames();
        settings.SetPrinterIndex(int(std::ranges::find(names, pdf_printer_name) - names.begin()));
        settings.CommitSettings();
        Desk::document().Checkpoint(); // Or the pages would go to their new places only later.
        AB_SpecialPrinterPixie& printer = GetApp().core().printer();
        printer.SetPrintRange(sheets.empty() ? PP_PrintRange::all : PP_PrintRange::page_list);
        printer.SetSelectedPages(sheets);
    });
    Rest(desk);
    TimePages(
        state, desk, [] { return Desk::document().printing().Print(); },
        [] { return Desk::document().printing().IsPrinting(); });
}

void Export(benchmark::State& state) {
    constexpr int best_quality = 2;
    Desk& desk = DeskWithAlbum();
    std::optional<EW_Orchestrator> job;
    const auto start = [&] {
        job.emplace(Desk::document());
        job->SetExporterIndex(EW_Orchestrator::pictures);
        job->SetLevel(best_quality);
        job->SetFolder(desk.home() + "exported");
        return job->StartExport();
    };
    TimePages(state, desk, start, [&] { return job->IsStarted(); });
    desk.Do([&] { job.reset(); });
}

template <int iterations>
void Timed(benchmark::internal::Benchmark* run) {
    run->Iterations(iterations)->UseManualTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK(Import)->Apply(Timed<1>);
BENCHMARK(Open)->Apply(Timed<1>);
BENCHMARK(Checkpoint)->Apply(Timed<10>);
BENCHMARK(UndoStep)->Apply(Timed<10>);
BENCHMARK(Click)->Apply(Timed<40>);
BENCHMARK(Scroll)->Apply(Timed<1>);
BENCHMARK(Drag)->Apply(Timed<1>);
BENCHMARK(WholeAlbum)->Apply(Timed<1>)->Repetitions(1);
BENCHMARK_CAPTURE(Print, all, {})->Apply(Timed<1>)->Repetitions(1);
BENCHMARK_CAPTURE(Print, few, {1, 2, 3})->Apply(Timed<1>)->Repetitions(1);
BENCHMARK(Export)->Apply(Timed<1>)->Repetitions(1);
// The last one: the next new album would be a contact sheet too.
BENCHMARK(ContactSheet)->Apply(Timed<1>)->Repetitions(1);

} // namespace

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    return Desk::Run(argc, argv, [] { benchmark::RunSpecifiedBenchmarks(); });
}
