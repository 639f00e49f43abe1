#include "platform/windows/desktop/desktop_host.h"

#include <QClipboard>
#include <QDrag>
#include <QGuiApplication>
#include <QScreen>
#include <algorithm>
#include <chrono>

#include "platform/base/locale.h"
#include "platform/windows/desktop/clipboard_owner.h"
#include "platform/windows/desktop/desktop_data.h"
#include "platform/windows/desktop/desktop_input.h"
#include "platform/windows/desktop/desktop_pictures.h"
#include "platform/windows/input_state.h"

namespace platform {
namespace {

// Hands work to the display's thread. After the display's end nothing happens any more.
void Post(std::function<void()> call) {
    if (QCoreApplication* display = QCoreApplication::instance())
        QMetaObject::invokeMethod(display, std::move(call), Qt::QueuedConnection);
}

Rect FromQt(const QRect& rect) {
    return {rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height()};
}

// While the focus goes from one window to the next, for a moment none has it.
constexpr int focus_delay = 60;

} // namespace

DesktopHost::DesktopHost() {
    {
        const TreeLock tree;
        GetInputState().only_desktop_knows_places = DesktopPlacesWindows();
    }
    ReadScreens();
    for (QScreen* screen : QGuiApplication::screens())
        WatchScreen(screen);
    QObject::connect(qGuiApp, &QGuiApplication::screenAdded, qGuiApp, [this](QScreen* screen) {
        WatchScreen(screen);
        ReadScreens();
        host_event::ScreensChanged();
        knows_cursors_ = false;
    });
    QObject::connect(qGuiApp, &QGuiApplication::screenRemoved, qGuiApp, [this](QScreen*) {
        ReadScreens();
        host_event::ScreensChanged();
    });
    focus_timer_.setSingleShot(true);
    QObject::connect(&focus_timer_, &QTimer::timeout, qGuiApp, [this] { FocusChanged(); });
    QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged, qGuiApp,
                     [this](QWindow* now) { focus_timer_.start(now ? 0 : focus_delay); });
    QClipboard* clipboard = QGuiApplication::clipboard();
    QObject::connect(clipboard, &QClipboard::dataChanged, qGuiApp, [this, clipboard] {
        if (clipboard->ownsClipboard())
            return; // Known since it was set.
        std::vector<ClipboardFormat> formats = FormatsOf(clipboard->mimeData());
        const std::lock_guard lock(mutex_);
        clipboard_formats_ = std::move(formats);
    });
    QObject::connect(QGuiApplication::inputMethod(), &QInputMethod::localeChanged, qGuiApp, [] {
        const QLocale locale = QGuiApplication::inputMethod()->locale();
        host_event::LanguageChanged(LanguageFromName(locale.name().toStdString()));
    });
    clipboard_formats_ = FormatsOf(clipboard->mimeData());
}

DesktopHost::~DesktopHost() = default;

template <typename Call>
void DesktopHost::On(WindowHandle window, Call call) {
    Post([this, window, call] {
        const auto found = windows_.find(window);
        if (found != windows_.end())
            call(*found->second);
    });
}

// ---- Windows

void DesktopHost::Create(WindowHandle window, const HostWindow& creation) {
    Post([this, window, creation] {
        const auto owner = windows_.find(creation.owner);
        windows_[window] = std::make_unique<DesktopWindow>(
            window, creation, owner != windows_.end() ? owner->second.get() : nullptr);
        windows_[window]->setCursor(cursor_);
    });
}

void DesktopHost::Destroy(WindowHandle window) {
    Post([this, window] { windows_.erase(window); });
    const std::lock_guard lock(mutex_);
    changed_.erase(window);
}

void DesktopHost::Show(WindowHandle window, bool show, bool activate) {
    // A window that its owner waits for goes its own way; tools and the like stay with theirs.
    const WindowHandle owner = GetOwner(window);
    const bool with_owner = owner && IsWindowEnabled(owner);
    On(window, [=](DesktopWindow& w) { w.Show(show, activate, with_owner); });
}

void DesktopHost::Minimize(WindowHandle window) {
    On(window, [](DesktopWindow& w) { w.Minimize(); });
}

void DesktopHost::Place(WindowHandle window, const Rect& place, bool maximized) {
    On(window, [=](DesktopWindow& w) { w.PlaceAt(place, maximized); });
}

void DesktopHost::PlaceTaken(WindowHandle window, const Rect& place) {
    On(window, [=](DesktopWindow& w) { w.PlaceTaken(place); });
}

void DesktopHost::SetTitle(WindowHandle window, const std::string& title) {
    On(window, [=](DesktopWindow& w) { w.setTitle(QString::fromStdString(title)); });
}

void DesktopHost::SetShape(WindowHandle window, const Region* shape) {
    const std::optional<Region> copy = shape ? std::optional(*shape) : std::nullopt;
    On(window, [copy](DesktopWindow& w) { w.SetShape(copy); });
}

void DesktopHost::SetIcon(WindowHandle window, const std::vector<IconHandle>& sizes) {
    On(window, [sizes](DesktopWindow& w) {
        w.setIcon(MakeIcon(sizes));
        if (QGuiApplication::windowIcon().isNull())
            QGuiApplication::setWindowIcon(w.icon());
    });
}

void DesktopHost::SetLimits(WindowHandle window, Size smallest, Size largest) {
    On(window, [=](DesktopWindow& w) { w.SetLimits(smallest, largest); });
}

void DesktopHost::SetTopmost(WindowHandle window, bool topmost) {
    On(window, [=](DesktopWindow& w) {
        if (w.kind() != HostWindow::popup) // Those are above everything anyway.
            w.setFlag(Qt::WindowStaysOnTopHint, topmost);
    });
}

void DesktopHost::Raise(WindowHandle window) {
    On(window, [](DesktopWindow& w) { w.raise(); });
}

void DesktopHost::Activate(WindowHandle window) {
    On(window, [](DesktopWindow& w) {
        if (w.isVisible())
            w.Activate();
    });
}

void DesktopHost::SetCursor(CursorShape shape) {
    Post([this, shape] {
        cursor_ = MakeCursor(shape);
        for (const auto& [handle, window] : windows_)
            window->setCursor(cursor_);
    });
}

// Qt looks for a shape's picture when a screen first shows it: on this thread, and also in the home
// folder, which may no longer answer by then. So each is shown once, to windows that nobody sees.
// They stay, since other programs may just be going through all windows. A slow folder leaves half
// of the time to others. Wayland has all pictures from the start.
void DesktopHost::LearnCursors(int next) {
    const uint64_t start = Now();
    if (next == 0) {
        unseen_.clear();
        for (QScreen* screen : QGuiApplication::screens())
            unseen_.emplace_back(std::make_unique<QWindow>(screen))->create();
    }
    for (const std::unique_ptr<QWindow>& window : unseen_)
        window->setCursor(Qt::CursorShape(next));
    if (next < Qt::LastCursor)
        QTimer::singleShot(static_cast<int>(Now() - start), &focus_timer_,
                           [this, next] { LearnCursors(next + 1); });
}

void DesktopHost::SetPointer(Point point) {
    Post([point] { QCursor::setPos(point.x, point.y); });
}

void DesktopHost::Grab(WindowHandle popup, bool grab) {
    On(popup, [grab](DesktopWindow& w) { w.Grab(grab); });
}

void DesktopHost::Present(WindowHandle window, const Rect& changed) {
    bool first = false;
    {
        const std::lock_guard lock(mutex_);
        Region& region = changed_[window];
        first = region.empty();
        region.Unite(changed);
    }
    if (!first)
        return; // The work that shows it is on its way.
    On(window, [this, window](DesktopWindow& w) {
        Region region;
        {
            const std::lock_guard lock(mutex_);
            region = std::exchange(changed_[window], Region());
        }
        QRegion all;
        for (const Rect& rect : region.Rects())
            all += QRect(rect.left, rect.top, rect.width(), rect.height());
        w.Refresh(all);
        if (!DesktopPlacesWindows() && !std::exchange(knows_cursors_, true))
            LearnCursors();
    });
}

bool DesktopHost::StartMoveSize(WindowHandle window, uint32_t edge) {
    // Waiting is safe here: the display's thread never waits for the program.
    bool started = false;
    QMetaObject::invokeMethod(
        qGuiApp,
        [&] {
            const auto found = windows_.find(window);
            started = found != windows_.end() && found->second->StartMoveSize(edge);
        },
        Qt::BlockingQueuedConnection);
    return started;
}

void DesktopHost::SetCaret(WindowHandle window, const Rect& caret, bool visible) {
    Post([=, this] {
        for (const auto& [handle, w] : windows_)
            w->SetCaret(handle == window ? std::optional(caret) : std::nullopt, visible);
    });
}

void DesktopHost::EndComposition() {
    Post([] { QGuiApplication::inputMethod()->reset(); });
}

void DesktopHost::FocusChanged() {
    const auto* window = dynamic_cast<DesktopWindow*>(QGuiApplication::focusWindow());
    // A window manager borrows the keyboard while it moves a window.
    const auto is_dragged = [](const auto& entry) { return entry.second->is_dragged_by_desktop(); };
    if (!window && std::ranges::any_of(windows_, is_dragged))
        return;
    ReportModifiers(QGuiApplication::queryKeyboardModifiers());
    host_event::Activated(window ? window->handle_of_layer() : 0);
}

// ---- Screens

void DesktopHost::WatchScreen(QScreen* screen) {
    const auto changed = [this] {
        ReadScreens();
        host_event::ScreensChanged();
    };
    QObject::connect(screen, &QScreen::geometryChanged, qGuiApp, changed);
    QObject::connect(screen, &QScreen::availableGeometryChanged, qGuiApp, changed);
}

void DesktopHost::ReadScreens() {
    std::vector<Rect> screens;
    std::vector<Rect> work_areas;
    for (const QScreen* screen : QGuiApplication::screens()) {
        screens.push_back(FromQt(screen->geometry()));
        work_areas.push_back(FromQt(screen->availableGeometry()));
    }
    const std::lock_guard lock(mutex_);
    screens_ = std::move(screens);
    work_areas_ = std::move(work_areas);
}

std::vector<Rect> DesktopHost::Screens(bool work_area) {
    const std::lock_guard lock(mutex_);
    return work_area ? work_areas_ : screens_;
}

// ---- Clipboard and drags

void DesktopHost::SetClipboard(std::shared_ptr<const DataObject> data) {
    {
        const std::lock_guard lock(mutex_);
        clipboard_formats_.clear();
        for (const DataBlock& block : data->blocks)
            clipboard_formats_.push_back(block.format);
    }
    Post([data] { QGuiApplication::clipboard()->setMimeData(MakeMimeData(*data).release()); });
}

std::vector<ClipboardFormat> DesktopHost::ClipboardFormats() {
    const std::lock_guard lock(mutex_);
    return clipboard_formats_;
}

void DesktopHost::GetClipboard(ClipboardFormat format,
                               std::function<void(std::optional<std::string>)> done) {
    constexpr std::chrono::seconds patience(1);
    if (!ClipboardOwnerAnswers(patience))
        return done({});
    Post([format, done] { done(ReadFormat(QGuiApplication::clipboard()->mimeData(), format)); });
}

void DesktopHost::Drag(WindowHandle source, std::shared_ptr<const DataObject> data,
                       uint32_t allowed, std::function<void(uint32_t effect)> done) {
    Post([=, this] {
        const auto window = windows_.find(source);
        // The button may have gone up a moment ago.
        if (window == windows_.end() || QGuiApplication::mouseButtons() == Qt::NoButton)
            return done(DROPEFFECT_NONE);
        auto* drag = new QDrag(window->second.get()); // Qt deletes it.
        drag->setMimeData(MakeMimeData(*data).release());
        const Qt::DropAction action = drag->exec(ActionsOf(allowed));
        ReleaseAllButtons();
        done(EffectsOf(action));
    });
}

bool DesktopHost::Idle() {
    if (accessible_.IsWanted())
        accessible_.Describe();
    return false;
}

uint64_t DesktopHost::Now() {
    using namespace std::chrono;
    return static_cast<uint64_t>(
        duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

} // namespace platform
