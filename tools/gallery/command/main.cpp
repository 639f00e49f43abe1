// Shows the gallery of skinned controls until it is closed.

#include "platform/windows/desktop/desktop.h"
#include "tools/gallery/gallery.h"

int main(int argument_count, char** arguments) {
    return platform::RunOnDesktop(argument_count, arguments, [] {
        Gallery gallery;
        gallery.Open();
        platform::RunModalLoop(gallery);
        return 0;
    });
}
