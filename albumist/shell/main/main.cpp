// Albumist: makes photo albums.
//
//     Albumist [ALBUM] [PHOTO ...]
#include "albumist/shell/application/app.h"
#include "platform/windows/desktop/desktop.h"

int main(int argc, char** argv) {
    // By the time that the program runs, the display has taken its own arguments away.
    return platform::RunOnDesktop(argc, argv, [&] {
        return AB_App().Main({argv + 1, argv + argc});
    });
}
