// A panel with all kinds of controls, built and first drawn (the aim is 50 ms), and lists that are
// filled with 2,000 items (20 ms).

#include <benchmark/benchmark.h>

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/controls/combo_box.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/dialog.h"
#include "albumist/toolkit/lists/check_list_box.h"
#include "albumist/toolkit/lists/image_category_list.h"
#include "albumist/toolkit/lists/list_box.h"
#include "albumist/toolkit/statics/static.h"
#include "bench/densities.h"
#include "platform/draw/density.h"
#include "platform/windows/memory_host.h"

using namespace platform;

namespace {

constexpr int panel_controls = 190;
constexpr int list_items = 2000;
constexpr Rect list_place = {0, 0, 240, 600};
constexpr uint32_t list_style = LBS_OWNERDRAWFIXED | LBS_HASSTRINGS;

// A benchmark's argument is the screen's density.
MemoryHost& InstallHost(const benchmark::State& state) {
    MemoryHost& host = MemoryHost::Install();
    SetDensity(static_cast<int>(state.range(0)));
    return host;
}

class Panel : public VQK_Dialog {
public:
    Panel() {
        DialogTemplate empty;
        empty.style = WS_POPUP | WS_CAPTION;
        CreateIndirect(empty);
        MoveWindow(window(), {0, 0, 1220, 660});
    }

    template <class T, class... Look>
    T& Add(std::string_view class_name, uint32_t style, const Rect& place, const Look&... look) {
        last_id_++;
        CreateWindow({.class_name = class_name,
                      .text = "Control " + std::to_string(last_id_),
                      .style = WS_CHILD | WS_VISIBLE | style,
                      .x = place.left,
                      .y = place.top,
                      .width = place.width(),
                      .height = place.height(),
                      .parent = window(),
                      .id = last_id_});
        return *VQK_SkinControl<T>(*this, window(), last_id_, GetUIFontDesc(), look...);
    }

    // All of them are in sight, which in the program only a part ever is.
    void Fill() {
        for (int i = 0; i < panel_controls; i++) {
            const Rect place = MakeRect({i / 19 * 120, i % 19 * 32}, {110, 24});
            if (i % 5 == 0)
                Add<VQK_Button>("Button", BS_PUSHBUTTON, place, VQK_push_button);
            else if (i % 5 == 1)
                Add<VQK_Button>("Button", BS_AUTOCHECKBOX, place, VQK_check_box);
            else if (i % 5 == 2)
                Add<VQK_Static>("Static", SS_LEFT, place);
            else if (i % 5 == 3)
                Add<VQK_ComboBox>("ComboBox", CBS_DROPDOWNLIST, place);
            else
                Add<VQK_Edit>("Edit", 0, place);
        }
    }

    void Present(MemoryHost& host) {
        ShowWindow(window(), SW_SHOW);
        host.RunUntilIdle();
    }

private:
    uintptr_t last_id_ = 100;
};

void BuildMixedPanel(benchmark::State& state) {
    MemoryHost& host = InstallHost(state);
    for (auto _ : state) {
        std::optional<Panel> panel(std::in_place);
        panel->Fill();
        panel->Present(host);
        state.PauseTiming();
        panel.reset();
        state.ResumeTiming();
    }
}

template <class List>
void FillRows(benchmark::State& state) {
    MemoryHost& host = InstallHost(state);
    Panel panel;
    List& list = panel.Add<List>("ListBox", list_style, list_place);
    panel.Present(host);
    for (auto _ : state) {
        list.SendMessage(LB_RESETCONTENT);
        for (int i = 0; i < list_items; i++)
            list.AddString("Page " + std::to_string(i));
        host.RunUntilIdle();
    }
}

void FillCategories(benchmark::State& state) {
    MemoryHost& host = InstallHost(state);
    Panel panel;
    VQK_ImageCategoryList list;
    list.Init(panel, GetUIFontDesc());
    list.Create(list_place, panel, 1);
    panel.Present(host);
    for (auto _ : state) {
        list.RemoveAll();
        VQK_ImageCategory* category = list.AddCategory("Frames");
        list.ToggleCategory(category);
        for (int i = 0; i < list_items; i++)
            list.AddItem(category, "Frame " + std::to_string(i), "frames\\frame.kit", false);
        host.RunUntilIdle();
    }
}

BENCHMARK(BuildMixedPanel)->Apply(BothDensities);
BENCHMARK(FillRows<VQK_ListBox>)->Name("FillListBox")->Apply(BothDensities);
BENCHMARK(FillRows<VQK_CheckListBox>)->Name("FillCheckList")->Apply(BothDensities);
BENCHMARK(FillCategories)->Apply(BothDensities);

} // namespace
