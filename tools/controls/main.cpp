// Shows the standard controls: see README.md.

#include <cstdio>
#include <cstring>

#include "platform/controls/controls.h"
#include "platform/windows/desktop/desktop.h"
#include "platform/windows/memory_host.h"
#include "tools/controls/form.h"

using namespace platform;

namespace {

int RunForm() {
    controls_demo::MakeForm();
    Message message;
    while (GetMessage(message)) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return 0;
}

int SaveFormPicture(const char* path) {
    MemoryHost& host = MemoryHost::Install({810, 570});
    const WindowHandle form = controls_demo::MakeForm();
    host.RunUntilIdle();
    const auto middle = [&](int id) {
        const Rect place = GetWindowRect(GetDlgItem(form, static_cast<uintptr_t>(id)));
        return Point{(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    };
    host.Click(middle(controls_demo::id_list_view));
    host.RunUntilIdle();
    host.DoubleClick(middle(controls_demo::id_rich_edit));
    host.RunUntilIdle();
    host.MovePointer(middle(controls_demo::id_tree) + Point{0, 60});
    host.RunUntilIdle();
    host.AdvanceClock(700);
    const bool saved = host.SavePicture(path);
    DestroyWindow(form);
    std::printf(saved ? "Saved %s\n" : "Cannot write %s\n", path);
    return saved ? 0 : 1;
}

} // namespace

int main(int argc, char** argv) {
    if (argc == 3 && std::strcmp(argv[1], "--picture") == 0)
        return SaveFormPicture(argv[2]);
    return RunOnDesktop(argc, argv, RunForm);
}
