// Draws a scene that has something of everything, so that a change to the renderer can be looked
// at:
//
//     scene OUTPUT.png [ZOOM]     writes it as a picture
//     scene --window [SECONDS]    shows it in a window, where it moves
//
// The first also tells how many photos lie under the middle of the picture.

#include <png.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "platform/windows/desktop/desktop.h"
#include "tools/screen/page.h"
#include "tools/screen/window.h"

namespace {

constexpr int width = page_width;
constexpr int height = page_height;

// The photos have a clip, which is what can be hit.
int CountHits(vwd_context* context, vwd_node* root, double x, double y) {
    int count = 0;
    vwd_node** hits = nullptr;
    if (!vwd_hit_test(context, root, x, y, &count, &hits))
        Fail(context, "The hit test failed");
    vwd_free(context, hits);
    return count;
}

bool WritePicture(const char* path, std::vector<uint32_t>& pixels) {
    png_image picture = {};
    picture.version = PNG_IMAGE_VERSION;
    picture.width = width;
    picture.height = height;
    picture.format = PNG_FORMAT_BGRA;
    return png_image_write_to_file(&picture, path, 0, pixels.data(), width * 4, nullptr) != 0;
}

} // namespace

int main(int argument_count, char** arguments) {
    if (argument_count < 2) {
        std::fprintf(stderr, "usage: scene OUTPUT.png [ZOOM]\n       scene --window [SECONDS]\n");
        return 2;
    }
    if (std::strcmp(arguments[1], "--window") == 0) {
        const double seconds = argument_count > 2 ? std::atof(arguments[2]) : 0;
        return platform::RunOnDesktop(argument_count, arguments,
                                      [seconds] { return ShowPage(seconds); });
    }
    const vwd_rect output = {0, 0, width, height};
    char error[vwd_error_text_size];
    vwd_context* context =
        vwd_create_callback_context(1, &output, nullptr, nullptr, nullptr, nullptr, error);
    if (!context) {
        std::fprintf(stderr, "%s\n", error);
        return 1;
    }
    const Page page = MakePage(context);
    vwd_node* root = page.root;
    if (argument_count > 2) {
        const double zoom = std::atof(arguments[2]);
        Place(context, root, Placed(width / 2 * (1 - zoom), height / 2 * (1 - zoom), 0, zoom));
    }
    std::vector<uint32_t> pixels(width * height);
    if (!vwd_read_pixels(context, root, 1, &output, pixels.data(), width * 4, VWD_FORMAT_BGRA,
                         nullptr))
        Fail(context, "The scene cannot be drawn");
    if (!WritePicture(arguments[1], pixels)) {
        std::fprintf(stderr, "%s cannot be written\n", arguments[1]);
        return 1;
    }
    std::printf("%d of the photos lie under the middle.\n",
                CountHits(context, root, width / 2, height / 2));
    vwd_destroy_node(context, root);
    vwd_destroy_context(context);
}
