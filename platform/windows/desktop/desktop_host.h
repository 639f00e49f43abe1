// The desktop as the window layer sees it. Its functions are called from any thread and hand their
// work to the display's thread.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/windows/desktop/accessible_tree.h"
#include "platform/windows/desktop/desktop_window.h"
#include "platform/windows/host.h"

namespace platform {

class DesktopHost : public Host {
public:
    DesktopHost();
    ~DesktopHost() override;

    void Create(WindowHandle window, const HostWindow& creation) override;
    void Destroy(WindowHandle window) override;
    void Show(WindowHandle window, bool show, bool activate) override;
    void Minimize(WindowHandle window) override;
    void Place(WindowHandle window, const Rect& place, bool maximized) override;
    void PlaceTaken(WindowHandle window, const Rect& place) override;
    void SetTitle(WindowHandle window, const std::string& title) override;
    void SetShape(WindowHandle window, const Region* shape) override;
    void SetIcon(WindowHandle window, const std::vector<IconHandle>& sizes) override;
    void SetLimits(WindowHandle window, Size smallest, Size largest) override;
    void SetTopmost(WindowHandle window, bool topmost) override;
    void Raise(WindowHandle window) override;
    void Activate(WindowHandle window) override;
    void SetCursor(CursorShape shape) override;
    void SetPointer(Point point) override;
    void Grab(WindowHandle popup, bool grab) override;
    void Present(WindowHandle window, const Rect& changed) override;
    bool StartMoveSize(WindowHandle window, uint32_t edge) override;
    bool PullsMaximizedLoose() override { return DesktopPlacesWindows(); }
    void SetCaret(WindowHandle window, const Rect& caret, bool visible) override;
    void EndComposition() override;
    std::vector<Rect> Screens(bool work_area) override;
    void SetClipboard(std::shared_ptr<const DataObject> data) override;
    std::vector<ClipboardFormat> ClipboardFormats() override;
    void GetClipboard(ClipboardFormat format,
                      std::function<void(std::optional<std::string>)> done) override;
    void Drag(WindowHandle source, std::shared_ptr<const DataObject> data, uint32_t allowed,
              std::function<void(uint32_t effect)> done) override;
    bool Open(const std::string& target, const std::vector<std::string>& arguments) override;
    uint64_t Now() override;
    bool Idle() override;

private:
    void ReadScreens();
    void WatchScreen(QScreen* screen);
    void FocusChanged();
    void LearnCursors(int next = 0);
    // Runs `call` with the window on the display's thread, if it is still there.
    template <typename Call>
    void On(WindowHandle window, Call call);

    std::mutex mutex_; // For everything that program threads ask, which is the next block.
    std::vector<Rect> screens_;
    std::vector<Rect> work_areas_;
    std::vector<ClipboardFormat> clipboard_formats_;
    std::map<WindowHandle, Region> changed_; // What waits for being shown.

    std::map<WindowHandle, std::unique_ptr<DesktopWindow>> windows_; // Only the display's thread's.
    QCursor cursor_;
    std::vector<std::unique_ptr<QWindow>> unseen_; // One on each screen, for LearnCursors.
    bool knows_cursors_ = false;
    QTimer focus_timer_;
    AccessibleTree accessible_;
};

} // namespace platform
