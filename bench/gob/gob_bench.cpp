// What every use of an artwork and every change of a text costs the program's thread.
#include <benchmark/benchmark.h>

#include "albumist/gob/frame_gobs.h"
#include "albumist/gob/kits_test.h"
#include "albumist/gob/natives.h"
#include "albumist/gob/typeset/typeset.h"

namespace {

// A frame with 500 round leaves of four curves each, in a few colours.
RC_Ptr<O_Gob> FrameOf2000Points() {
    StartScripting();
    O_RegisterScriptFunctions();
    Scripting().run_text(kit_makers);
    Scripting().run_text(R"(
        static kit = mat_frame(), i;
        for (i = 0; i < 500; ++i)
            push(kit.gobs, shape(array(ring(60 + 70 * cos(i * 1.0), 40 + 50 * sin(i * 1.0), 2.7)),
                                 flat(i % 3 ? green : blue)));
        static frame = prepared(kit);)");
    ici::Value handle;
    Scripting().look_up("frame", handle);
    const RC_Ptr<O_Gob> frame = ICI_GetHandle<O_Gob>(handle);
    StopScripting();
    return frame;
}

void copy_reshape_and_write(benchmark::State& state) {
    const RC_Ptr<O_Gob> frame = FrameOf2000Points();
    for (auto _ : state) {
        const RC_Ptr<O_Gob> copy = frame->Clone();
        copy->FindPhotoFrame()->ReshapeToTarget({50, 8, -12, 75, 30, 40});
        benchmark::DoNotOptimize(copy->GenerateScript());
    }
}
BENCHMARK(copy_reshape_and_write)->Unit(benchmark::kMillisecond);

void write_page_text(benchmark::State& state) {
    const RC_Ptr<O_Gob> frame = FrameOf2000Points();
    size_t bytes = 0;
    for (auto _ : state)
        bytes += frame->GenerateScript()->GetText().size();
    state.SetBytesProcessed(static_cast<int64_t>(bytes));
}
BENCHMARK(write_page_text)->Unit(benchmark::kMillisecond);

void find_reshape_bounds(benchmark::State& state) {
    const RC_Ptr<O_Gob> frame = FrameOf2000Points();
    for (auto _ : state)
        benchmark::DoNotOptimize(frame->GetReshapeMapBounds());
}
BENCHMARK(find_reshape_bounds)->Unit(benchmark::kMillisecond);

void SetText(benchmark::State& state, const std::string& text) {
    const std::string rtf = "{\\rtf1\\ansi \\deff1\\ansicpg65001{\\fonttbl{\\f1\\fswiss\\fcharset0"
                            "\\fprq2 Arial;}}\\pard\\plain \\widctlpar\\qc \\sl1000 \\f1\\fs24 " +
                            text + "}";
    if (!Typeset_TypesetRTF(rtf, 180))
        state.SkipWithError("The text cannot be set.");
    for (auto _ : state)
        benchmark::DoNotOptimize(Typeset_TypesetRTF(rtf, 180));
}

void set_caption(benchmark::State& state) {
    SetText(state, "Grandmother\\'e2\\'80\\'99s garden, summer 1998");
}
BENCHMARK(set_caption)->Unit(benchmark::kMicrosecond);

void set_page(benchmark::State& state) {
    std::string text;
    for (int i = 1; i <= 100; i++) // Fifty characters each.
        text += i % 8 ? "We came over the hill and saw the {\\i sea} below us. "
                      : "It had {\\b rained} all night, but now the sun was out.\\par ";
    SetText(state, text);
}
BENCHMARK(set_page)->Unit(benchmark::kMicrosecond);

} // namespace
