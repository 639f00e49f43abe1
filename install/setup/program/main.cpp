#include "install/setup/launcher.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/windows/desktop/desktop.h"

using namespace platform;

int main(int argc, char** argv) {
    const std::string folder(PathRemoveFileSpec(GetModuleFileName()));
    const SetupOptions options = ReadSetupOptions({argv + 1, argv + argc});
    if (options.by_program && !HasDisplay())
        return static_cast<int>(RunSetup(folder, options, false));
    return RunOnDesktop(argc, argv,
                        [&] { return static_cast<int>(RunSetup(folder, options, true)); });
}
