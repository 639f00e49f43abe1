#include "trials/random_user/random_user.h"

#include <cstdio>

#include "albumist/language/files.h"
#include "albumist/language/main_window.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/toolkit/files/select_photos_dialog.h"
#include "albumist/toolkit/plain/choose_folder.h"
#include "albumist/views/album_view.h"
#include "platform/base/path.h"
#include "platform/base/resource_records.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

namespace {

constexpr Size screen{1280, 900};
constexpr int move_time = 30;     // Milliseconds; two clicks are a double click,
constexpr int gesture_time = 700; // two gestures never.

bool ShowsAPath(WindowHandle window) {
    return GetWindowText(window).starts_with('/');
}

void CollectCommands(const std::vector<MenuItem>& menu, std::vector<uint32_t>& commands) {
    for (const MenuItem& item : menu) {
        CollectCommands(item.items, commands);
        if (item.id)
            commands.push_back(item.id);
    }
}

} // namespace

RandomUser& RandomUser::Install(unsigned seed, std::vector<std::string> photos, std::string home) {
    MemoryHost::Install(screen); // Sets the keyboard and the density.
    const auto user = std::make_shared<RandomUser>(seed, std::move(photos), std::move(home));
    SetHost(user);
    return *user;
}

RandomUser::RandomUser(unsigned seed, std::vector<std::string> photos, std::string home)
    : MemoryHost(screen), random_(seed), photos_(std::move(photos)), home_(std::move(home)) {}

// ---- What the program asks of its display

bool RandomUser::Idle() {
    if (std::this_thread::get_id() != thread_)
        return false;
    if (is_program_busy() && !(is_in_a_hurry && OneIn(4)))
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    else
        MakeMove();
    return true;
}

std::optional<int> RandomUser::AnswerMessageBox(const std::string& text, const std::string& caption,
                                                uint32_t flags) {
    MemoryHost::AnswerMessageBox(text, caption, flags);
    Tell("is told: " + text);
    return {};
}

// ---- Where to act

// An open menu is mostly hit. A tool window shares the person with its owner.
RandomUser::Window RandomUser::ChooseWindow() {
    std::vector<Window> usable;
    for (const Window window : EnumThreadWindows(thread_))
        if (IsWindowVisible(window) && IsWindowEnabled(window) &&
            GetClassName(window) != "tooltips_class32")
            usable.push_back(window);
    if (usable.empty())
        return 0;
    return GetCapture() && !OneIn(4) ? usable.front() : AnyOf(usable);
}

Point RandomUser::PointIn(Window window) {
    const Rect place = GetWindowRect(window);
    return {place.left + Below(std::max(place.width(), 1)),
            place.top + Below(std::max(place.height(), 1))};
}

// Each control is as likely as any other, however small. The album gets the larger share.
Point RandomUser::PointOfInterest(Window front) {
    const AB_MainFrame* frame = GetMainFrame();
    if (frame && front == *frame && frame->GetAlbumView() && Below(5) < 2)
        return PointIn(*frame->GetAlbumView());
    std::vector<Window> controls = {front};
    for (const Window control : GetDescendants(front))
        if (IsWindowVisible(control) && IsWindowEnabled(control))
            controls.push_back(control);
    const Point point = PointIn(AnyOf(controls));
    const auto is_path_field = [&](Window control) {
        return ShowsAPath(control) && GetWindowRect(control).Contains(point);
    };
    return std::ranges::any_of(controls, is_path_field) ? Point{} : point;
}

void RandomUser::Tell(std::string gesture, Point point) const {
    std::ranges::replace(gesture, '\n', ' ');
    if (tells_gestures)
        std::fprintf(stderr, "%d: %s at %d, %d in \"%s\"\n", gestures_, gesture.c_str(), point.x,
                     point.y, GetWindowText(GetActiveWindow()).c_str());
}

// ---- Gestures

void RandomUser::LookOn() {
    now_ += 10 * gesture_time;
}

void RandomUser::MakeMove() {
    if (moves_.empty())
        PlanGesture();
    const std::function<void()> move = std::move(moves_.front());
    moves_.pop_front();
    now_ += move_time;
    move();
}

void RandomUser::PlanGesture() {
    using Plan = void (RandomUser::*)(Window);
    constexpr std::pair<int, Plan> shares[] = {
        {38, &RandomUser::PlanClick},       {4, &RandomUser::PlanDoubleClick},
        {6, &RandomUser::PlanContextClick}, {14, &RandomUser::PlanDrag},
        {4, &RandomUser::PlanWheel},        {11, &RandomUser::PlanKey},
        {5, &RandomUser::PlanTyping},       {12, &RandomUser::PlanCommand},
        {3, &RandomUser::PlanDrop},         {1, &RandomUser::PlanResize},
        {2, &RandomUser::PlanPause}}; // Of a hundred.
    gestures_++;
    Add([this] { now_ += gesture_time; });
    for (const Window window : EnumThreadWindows(thread_))
        if (IsIconic(window))
            ShowWindow(window, SW_RESTORE);

    const Window front = ChooseWindow();
    const CWnd* object = CWnd::FromHandle(front);
    if (!front)
        return;
    if (dynamic_cast<const FD_FileDialog*>(object))
        return PlanInFileDialog(front);
    if (dynamic_cast<const AB_ChooseFolder*>(object))
        return Add([this] { Key(VK_ESCAPE); });
    int lot = Below(100);
    for (const auto& [share, plan] : shares)
        if ((lot -= share) < 0)
            return (this->*plan)(front);
}

void RandomUser::PlanInFileDialog(Window dialog) {
    const bool wants_photos = dynamic_cast<FD_SelectPhotosDialog*>(CWnd::FromHandle(dialog));
    const std::string albums[] = {home_ + "one.album", home_ + "zwö.album"};
    const std::string name = DisplayPath(wants_photos ? AnyOf(photos_) : AnyOf(albums));
    Tell("answers a file dialog with " + name);
    if (!OneIn(4)) {
        Add([=] { SetWindowText(GetDlgItem(dialog, IDC_FILES_NAME), name); });
        Add([=] { PostMessage(dialog, WM_COMMAND, IDOK); });
    }
    // A name that was refused leaves it open.
    Add([=] { PostMessage(dialog, WM_COMMAND, IDCANCEL); });
}

void RandomUser::AddClick(Point point, Button button) {
    Add([=, this] { MovePointer(point); });
    Add([=, this] { Press(button); });
    Add([=, this] { Release(button); });
}

void RandomUser::PlanClick(Window front) {
    constexpr uint32_t modifiers[] = {VK_CONTROL, VK_SHIFT};
    const Point point = PointOfInterest(front);
    const uint32_t held = OneIn(8) ? AnyOf(modifiers) : 0;
    Tell(held ? "clicks with a key held" : "clicks", point);
    if (held)
        Add([=, this] { KeyDown(held); });
    AddClick(point, Button::left);
    if (held)
        Add([=, this] { KeyUp(held); });
}

void RandomUser::PlanDoubleClick(Window front) {
    const Point point = PointOfInterest(front);
    Tell("clicks twice", point);
    AddClick(point, Button::left);
    AddClick(point, Button::left);
}

void RandomUser::PlanContextClick(Window front) {
    const Point point = PointOfInterest(front);
    Tell("clicks the right button", point);
    AddClick(point, Button::right);
}

// Starting where the last gesture ended finds the handles of what was just selected.
void RandomUser::PlanDrag(Window front) {
    Point point = OneIn(3) ? GetCursorPos() : PointOfInterest(front);
    Tell("drags", point);
    Add([=, this] { MovePointer(point); });
    Add([this] { Press(); });
    const int reach = OneIn(2) ? 40 : 300;
    for (int step = Below(3); step >= 0; step--) {
        point = {point.x + Below(2 * reach) - reach, point.y + Below(2 * reach) - reach};
        Add([=, this] { MovePointer(point); });
    }
    if (OneIn(10))
        PlanKey(front);
    Add([this] { Release(); });
}

void RandomUser::PlanWheel(Window front) {
    const Point point = PointOfInterest(front);
    const int notches = Below(13) - 6;
    Tell("turns the wheel", point);
    Add([=, this] { MovePointer(point); });
    Add([=, this] { Wheel(notches); });
}

void RandomUser::PlanKey(Window) {
    constexpr uint32_t plain[] = {VK_ESCAPE, VK_ESCAPE, VK_RETURN, VK_RETURN, VK_TAB, VK_SPACE,
                                  VK_DELETE, VK_BACK,   VK_LEFT,   VK_RIGHT,  VK_UP,  VK_DOWN,
                                  VK_HOME,   VK_END,    VK_PRIOR,  VK_NEXT,   VK_F1};
    constexpr uint32_t with_control[] = {'Z', 'Z', 'Z', 'X', 'C', 'V', 'V', 'A',
                                         'L', 'R', 'S', 'W', '0', '1', '2', '4'};
    const bool is_chord = OneIn(2);
    const uint32_t key = ShowsAPath(GetFocus()) ? uint32_t{VK_TAB}
                         : is_chord             ? AnyOf(with_control)
                                                : AnyOf(plain);
    Tell((is_chord ? "presses Ctrl and the key " : "presses the key ") + std::to_string(key));
    // Who takes back several steps does not watch each of them.
    for (int times = is_chord && key == 'Z' ? 1 + Below(3) : 1; times > 0; times--)
        Add([=, this] { is_chord ? Chord({VK_CONTROL}, key) : Key(key); });
}

void RandomUser::PlanTyping(Window) {
    constexpr std::string_view texts[] = {"0",
                                          "2",
                                          "7\n",
                                          "12.5\n",
                                          "-1",
                                          "99999",
                                          "1e999",
                                          "Sommer ",
                                          "\"%s\\{}<",
                                          "Ünï 写真 🙂",
                                          "\n\n",
                                          "שלום",
                                          "a long line of words that must wrap"};
    const std::string_view text = ShowsAPath(GetFocus()) ? "" : AnyOf(texts);
    Tell("types " + std::string(text));
    Add([=, this] { Type(text); });
}

// Clicks reach the menus too, but seldom their depths.
void RandomUser::PlanCommand(Window front) {
    AB_MainFrame* frame = GetMainFrame();
    if (!frame || front != *frame)
        return PlanClick(front);
    std::vector<uint32_t> commands;
    CollectCommands(LoadMenu(*GetResourceModule(), IDM_MAIN).value(), commands);
    const uint32_t command = AnyOf(commands);
    Tell("gives the command " + std::to_string(command));
    Add([=] {
        if (IsCommandEnabled(*frame, command))
            PostMessage(*frame, WM_COMMAND, command);
    });
}

void RandomUser::PlanDrop(Window front) {
    std::vector<std::string> files;
    for (int count = 1 + Below(5); count > 0; count--)
        files.push_back(AnyOf(photos_));
    const auto data = std::make_shared<const DataObject>(DataObject{{MakeFileDrop(files)}});
    const Point point = PointOfInterest(front);
    Tell("drops photos", point);
    Add([=] { host_event::DragMoved(front, point, 0, DROPEFFECT_COPY, data); });
    Add([=] { host_event::Dropped(front, point, 0, DROPEFFECT_COPY, data); });
}

void RandomUser::PlanResize(Window front) {
    const Rect place = {0, 0, 600 + Below(screen.width - 600), 450 + Below(screen.height - 450)};
    Tell("sizes the window", {place.right, place.bottom});
    if (dynamic_cast<CFrameWnd*>(CWnd::FromHandle(front)))
        Add([=] { MoveWindow(front, place); });
}

void RandomUser::PlanPause(Window) {
    Tell("looks at another program");
    Add([this] { SwitchAway(); });
    Add([this] { LookOn(); });
    Add([this] { SwitchBack(); });
}
