// A window that is moved between two screens of Wayland, of which one has twice the pixels.
#include <unistd.h>

#include "platform/testing/source_path.h"
#include "platform/windows/desktop/desktop_test.h"

namespace platform {
namespace {

// The colours of a part of the desktop, three bytes for each of its own pixels.
std::string Shown(Point corner, Size size) {
    const std::string picture =
        OutputOf("grim -t ppm -g '" + std::to_string(corner.x) + "," + std::to_string(corner.y) +
                 " " + std::to_string(size.width) + "x" + std::to_string(size.height) + "' -");
    constexpr size_t header_lines = 3;
    size_t start = 0;
    for (size_t i = 0; i < header_lines; i++)
        start = picture.find('\n', start) + 1;
    return picture.substr(start);
}

// How much of a part of the desktop has this colour, from 0 to 100.
size_t PercentOf(const std::string& colour, Point corner, Size size) {
    const std::string pixels = Shown(corner, size);
    size_t count = 0;
    for (size_t i = 0; i + 3 <= pixels.size(); i += 3)
        count += pixels.compare(i, 3, colour) == 0;
    return 100 * count / std::max<size_t>(pixels.size() / 3, 1);
}

LResult PaintBlue(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    if (message != WM_PAINT)
        return CallNextProcedure(window, message, wparam, lparam);
    BeginPaint(window).context->FillRect(GetClientRect(window), RGB(0, 0, 255));
    return 0;
}

TEST(TwoScreens, AWindowAndItsMenuStayWholeOnAScreenOfAnotherDensity) {
    constexpr Size size = {400, 300};
    constexpr Rect menu_place = {200, 100, 300, 150}; // In the window.
    constexpr Rect touched = {0, 0, 10, 10};
    const std::string blue = {0, 0, '\xFF'};
    RegisterFrameClass();
    const WindowHandle window = CreateWindow({.class_name = frame_class,
                                              .text = "Moved",
                                              .style = WS_POPUP | WS_VISIBLE,
                                              .width = size.width,
                                              .height = size.height});
    const auto paint = [] {
        for (Message message; PeekMessage(message);)
            DispatchMessage(message);
    };
    paint();
    const Point start = GetWindowRect(window).corner() + menu_place.corner();
    const WindowHandle menu = CreateWindow({.class_name = frame_class,
                                            .style = WS_POPUP | WS_VISIBLE,
                                            .extended_style = WS_EX_NOACTIVATE,
                                            .x = start.x,
                                            .y = start.y,
                                            .width = menu_place.width(),
                                            .height = menu_place.height(),
                                            .parent = window,
                                            .procedure = PaintBlue});
    paint();
    const std::string ground = Shown({799, 599}, {1, 1});
    int red = 0;
    for (const Point corner : {Point{100, 100}, {900, 100}, {100, 100}, {900, 100}}) {
        const std::string place = std::to_string(corner.x) + " " + std::to_string(corner.y);
        SCOPED_TRACE("moved to " + place);
        ASSERT_TRUE(Soon([&] {
            return OutputOf("swaymsg -s $XDG_RUNTIME_DIR/control '[title=Moved] move absolute "
                            "position " +
                            place + "' 2>&1")
                       .find("true") != std::string::npos;
        }));
        // Only a small part of each is painted anew.
        red += 50;
        const std::string colour = {static_cast<char>(red), 0, 0};
        for (const auto& [touched_window, its_corner] :
             {std::pair(window, corner), std::pair(menu, corner + menu_place.corner())})
            ASSERT_TRUE(Soon([&, handle = touched_window, point = its_corner + Point{5, 5}] {
                paint();
                GetDC(handle)->FillRect(touched, RGB(red, 0, 0));
                return Shown(point, {1, 1}).starts_with(colour);
            }));
        EXPECT_EQ(PercentOf(ground, corner, size), 0u);
        EXPECT_GT(PercentOf(blue, corner + menu_place.corner(), menu_place.size()), 95u);
    }
    DestroyWindow(window);
}

} // namespace

int RunTestsOnTwoScreens(int argc, char** argv) {
    // This desktop refuses to run for root. Where a container allows no user namespace, root
    // becomes somebody else with a right to use root's folders.
    std::string as_somebody = geteuid() == 0 ? "unshare --user --map-user=1000 " : "";
    if (OutputOf(as_somebody + "echo works 2>/dev/null").empty())
        as_somebody = "setpriv --reuid 1000 --regid 1000 --keep-groups "
                      "--inh-caps +dac_override --ambient-caps +dac_override ";
    // It forgets changes in popups unless it always draws all.
    return RunTestsOnWayland(argc, argv, "TwoScreens.*",
                             "env WLR_BACKENDS=headless WLR_HEADLESS_OUTPUTS=2 "
                             "WLR_RENDERER=pixman WLR_LIBINPUT_NO_DEVICES=1 "
                             "SWAYSOCK=$XDG_RUNTIME_DIR/control " +
                                 as_somebody +
                                 "setpriv --pdeathsig TERM "
                                 "sway -D damage=rerender -c '" +
                                 SourcePath("platform/windows/desktop/two_screens.conf") +
                                 "' >/dev/null 2>&1");
}

} // namespace platform
