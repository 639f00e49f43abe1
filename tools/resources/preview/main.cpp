// show_dialog RESOURCES ID PICTURE: saves what a dialog looks like.
#include <cstdio>
#include <cstdlib>

#include "platform/base/path.h"
#include "platform/controls/controls.h"
#include "platform/dialogs/dialogs.h"
#include "platform/windows/memory_host.h"

using namespace platform;

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "Usage: show_dialog RESOURCES ID PICTURE\n");
        return 2;
    }
    std::error_code error;
    SetResourceModule(Resources::Load(GetFullPathName(ProgramPath(arguments[1])), error));
    const auto dialog = LoadDialog(ResourceName(std::atoi(arguments[2])));
    if (!dialog) {
        std::fprintf(stderr, "There is no dialog %s in %s.\n", arguments[2], arguments[1]);
        return 1;
    }
    MemoryHost& host = MemoryHost::Install();
    RegisterControls();
    DialogTemplate shown = *dialog;
    shown.style = (shown.style & ~WS_CHILD) | WS_POPUP | WS_VISIBLE;
    const WindowHandle window = CreateDialog(shown, {});
    host.RunUntilIdle();
    const bool saved = window && host.SavePicture(arguments[3], window);
    DestroyWindow(window);
    return saved ? 0 : 1;
}
