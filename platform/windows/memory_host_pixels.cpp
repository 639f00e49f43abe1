// What the windows in memory show: single pixels, and pictures to look at.
#include "platform/windows/memory_host.h"

#include <algorithm>
#include <png.h>

#include "platform/base/path.h"
#include "platform/draw/density.h"

namespace platform {

uint32_t MemoryHost::Pixel(WindowHandle window, Point point) {
    return DensePixel(window, Scale(point, GetDensity()));
}

uint32_t MemoryHost::DensePixel(WindowHandle window, Point point) {
    std::shared_ptr<Surface> surface;
    {
        const std::lock_guard lock(mutex_);
        const auto found = windows_.find(window);
        if (found == windows_.end())
            return 0;
        surface = found->second.window.surface;
    }
    return surface->PixelAt(point);
}

void MemoryHost::DrawWindow(WindowHandle window, Point origin, Size size,
                            std::vector<uint32_t>& pixels) {
    const std::lock_guard lock(mutex_);
    const Shown& shown = windows_[window];
    const Surface& surface = *shown.window.surface;
    const std::lock_guard surface_lock(surface.mutex());
    const int density = surface.density();
    const Point corner = Scale(shown.window.place.corner() - origin, density);
    const Rect part = Intersect(Move(surface.bounds(), corner), {0, 0, size.width, size.height});
    for (int y = part.top; y < part.bottom; y++)
        for (int x = part.left; x < part.right; x++)
            if (const Point inside = Point{x, y} - corner;
                !shown.has_shape || shown.shape.Contains({inside.x / density, inside.y / density}))
                pixels[static_cast<size_t>(y) * static_cast<size_t>(size.width) +
                       static_cast<size_t>(x)] = surface.row(inside.y)[inside.x] | 0xFF000000u;
}

bool MemoryHost::SavePicture(const std::string& path, WindowHandle window) {
    Rect area = {0, 0, screen_.width, screen_.height};
    std::vector<WindowHandle> windows = {window};
    {
        const std::lock_guard lock(mutex_);
        if (window == 0) {
            windows = order_;
            std::erase_if(windows, [&](WindowHandle w) { return !windows_[w].visible; });
            std::reverse(windows.begin(), windows.end());
        } else if (windows_.contains(window)) {
            area = windows_[window].window.place;
        } else {
            return false;
        }
    }
    const Size size = Scale(area.size(), GetDensity());
    constexpr uint32_t desktop_pixel = 0xFF5C7080;
    std::vector<uint32_t> pixels(static_cast<size_t>(size.width) * static_cast<size_t>(size.height),
                                 desktop_pixel);
    for (const WindowHandle one : windows)
        DrawWindow(one, area.corner(), size, pixels);

    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(size.width);
    image.height = static_cast<png_uint_32>(size.height);
    image.format = PNG_FORMAT_BGRA;
    return png_image_write_to_file(&image, SystemPath(path).c_str(), 0, pixels.data(), 0, nullptr);
}

} // namespace platform
