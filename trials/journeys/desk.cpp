#include "trials/journeys/desk.h"

#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

#include "platform/base/module.h"
#include "platform/base/path.h"

using namespace platform;
using namespace std::chrono_literals;

namespace {

// Empty while nobody listens there.
std::string ReadSocket(const std::string& path) {
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    const int connection = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::string received;
    char block[4096];
    if (connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0)
        for (ssize_t count; (count = read(connection, block, sizeof block)) > 0;)
            received.append(block, static_cast<size_t>(count));
    close(connection);
    return received;
}

Sight ReadSight(const std::string& record) {
    std::istringstream fields(record);
    Sight sight;
    fields >> sight.depth >> sight.id >> sight.enabled >> sight.place.left >> sight.place.top >>
        sight.place.right >> sight.place.bottom >> sight.kind;
    std::getline(fields.ignore(), sight.text, '\0');
    return sight;
}

bool Is(const Sight& sight, const Wanted& wanted) {
    if (const unsigned* id = std::get_if<unsigned>(&wanted))
        return sight.id == *id;
    return sight.text.find(std::get<std::string>(wanted)) != std::string::npos;
}

std::string NameOf(const Wanted& wanted) {
    const unsigned* id = std::get_if<unsigned>(&wanted);
    return id ? "the control " + std::to_string(*id) : Quoted(std::get<std::string>(wanted));
}

std::string TitleOfFocus() {
    return OutputOf("LC_ALL=C.UTF-8 xdotool getactivewindow getwindowname 2>&1");
}

std::string MoveTo(Point point) {
    return " mousemove " + std::to_string(point.x) + " " + std::to_string(point.y);
}

} // namespace

std::string Quoted(const std::string& text) {
    std::string quoted = "'";
    for (const char c : text)
        quoted += c == '\'' ? "'\\''" : std::string(1, c);
    return quoted + "'";
}

Point Sight::At(double across, double down) const {
    return {place.left + static_cast<int>(across * place.width()),
            place.top + static_cast<int>(down * place.height())};
}

// In place of the desktop's opener stands one that takes notes.
Desk::Desk() {
    const std::string opener = home() + "/.bin/xdg-open";
    std::filesystem::create_directory(home() + "/.bin");
    std::ofstream(opener) << "#!/bin/sh\necho \"$1\" >>~/.opened\n";
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
}

// Asked politely, it would ask back about unsaved work.
Desk::~Desk() {
    if (program_ && !ReadSocket(SpySocket()).empty())
        Signal(SIGKILL);
}

// ---- The program

void Desk::Start(const std::vector<std::string>& arguments) {
    const std::string folder = SystemPath(GetFullPathName(GetProgramFolder() + ".."));
    std::string command =
        "env -C " + home() + " PATH=" + home() + "/.bin:\"$PATH\"" +
        " ALBUMIST_SPY=" + SpySocket() +
        " LD_PRELOAD=libwindow_spy.so LD_LIBRARY_PATH=" + Quoted(folder + "/tests") + " " +
        Quoted(folder + "/bin/Albumist");
    for (const std::string& argument : arguments)
        command += " " + Quoted(argument);
    program_.emplace(command);
}

void Desk::FillScreen() {
    Find(" - Albumist");
    OutputOf("wmctrl -r ' - Albumist' -b add,maximized_vert,maximized_horz");
    WaitFor("the window to fill the screen",
            [&] { return Find(" - Albumist").place.width() >= screen.width; });
}

void Desk::Signal(int signal) {
    kill(program_->id(), signal);
}

// ---- Looking

std::vector<Sight> Desk::Look() const {
    std::istringstream records(ReadSocket(SpySocket()));
    std::vector<Sight> sights;
    for (std::string record; std::getline(records, record, '\0');)
        sights.push_back(ReadSight(record));
    return sights;
}

bool Desk::Sees(const Wanted& wanted) const {
    return std::ranges::any_of(Look(), [&](const Sight& sight) { return Is(sight, wanted); });
}

std::optional<Sight> Desk::FindUsable(const Wanted& wanted) const {
    bool window_is_enabled = false;
    for (const Sight& sight : Look()) {
        if (sight.depth == 0)
            window_is_enabled = sight.enabled;
        if (window_is_enabled && sight.enabled && Is(sight, wanted))
            return sight;
    }
    return {};
}

Sight Desk::Find(const Wanted& wanted) const {
    // The window manager takes a moment to show a new window, and may move it.
    std::optional<Sight> found;
    WaitFor(NameOf(wanted), [&] {
        const std::optional<Sight> before = FindUsable(wanted);
        std::this_thread::sleep_for(100ms);
        found = FindUsable(wanted);
        return before && found && before->place == found->place;
    });
    return *found;
}

std::string Desk::TextOf(unsigned control) const {
    const std::vector<Sight> sights = Look();
    const auto found = std::ranges::find(sights, control, &Sight::id);
    return found == sights.end() ? "?" : found->text;
}

std::vector<std::string> Desk::Opened() const {
    std::ifstream notes(home() + "/.opened");
    std::vector<std::string> opened;
    for (std::string line; std::getline(notes, line);)
        opened.push_back(line);
    return opened;
}

void Desk::WaitUntilGone(const Wanted& wanted) const {
    WaitFor(NameOf(wanted) + " to go", [&] { return !Sees(wanted); });
}

void Desk::WaitFor(const std::string& what, const std::function<bool()>& holds) const {
    if (Soon(holds))
        return;
    std::string report = "Waited in vain for " + what + ". In sight:\n";
    for (const Sight& sight : Look())
        report += std::string(static_cast<size_t>(sight.depth), ' ') + std::to_string(sight.id) +
                  " " + sight.kind + " " + Quoted(sight.text) + (sight.enabled ? "\n" : " off\n");
    throw std::runtime_error(report);
}

// A caret blinks, so the screen may also be what it was a moment before.
void Desk::WaitForStillness() const {
    constexpr size_t equal_looks = 3;
    std::vector<std::string> looks;
    WaitFor("the screen to be still", [&] {
        std::this_thread::sleep_for(200ms);
        looks.push_back(OutputOf("import -silent -window root rgb:- | cksum"));
        return static_cast<size_t>(std::ranges::count(looks, looks.back())) >= equal_looks;
    });
}

void Desk::TakePicture(const std::string& file, const Rect& part) const {
    WaitForStillness();
    OutputOf("import -silent -window root -quality 85 -crop " + std::to_string(part.width()) + "x" +
             std::to_string(part.height()) + "+" + std::to_string(part.left) + "+" +
             std::to_string(part.top) + " +repage " + Quoted(file));
}

// ---- Doing

void Desk::PointAtNothing() {
    OutputOf("xdotool" + MoveTo({screen.width / 2, screen.height - 10}));
}

void Desk::Click(Point point, int times) {
    OutputOf("xdotool" + MoveTo(point) + " sleep 0.05 click --delay 40 --repeat " +
             std::to_string(times) + " 1");
}

void Desk::Drag(Point from, Point to) {
    const Point half_way = {(from.x + to.x) / 2, (from.y + to.y) / 2};
    OutputOf("xdotool" + MoveTo(from) + " sleep 0.1 mousedown 1 sleep 0.1" + MoveTo(half_way) +
             " sleep 0.1" + MoveTo(to) + " sleep 0.1 mouseup 1");
}

void Desk::Choose(unsigned combo, const std::string& entry) {
    Click(combo);
    Find(entry);
    for (const Sight& sight : Look())
        if (sight.kind == "row" && Is(sight, entry)) {
            Click(sight.At());
            break;
        }
    WaitFor(Quoted(entry) + " to be chosen", [&] { return Is(Find(combo), entry); });
}

// When a dialog has come or gone, the window manager takes a moment to hand it on.
void Desk::WaitForTheKeyboard() const {
    WaitFor("a window to have the keyboard", [&] {
        const std::string title = TitleOfFocus();
        return std::ranges::any_of(Look(), [&](const Sight& sight) {
            return sight.depth == 0 && sight.enabled && sight.text + "\n" == title;
        });
    });
}

void Desk::Press(const std::string& keys) {
    WaitForTheKeyboard();
    OutputOf("xdotool key " + keys);
}

void Desk::Type(const std::string& text) {
    if (text.empty())
        return;
    const size_t end = text.find('\n');
    WaitForTheKeyboard();
    OutputOf("LC_ALL=C.UTF-8 xdotool type -- " + Quoted(text.substr(0, end)));
    if (end != text.npos) {
        Press("Return");
        Type(text.substr(end + 1));
    }
}

void Desk::Enter(const Wanted& field, const std::string& text) {
    Click(field);
    Press("ctrl+Home ctrl+shift+End");
    Type(text);
}

void Desk::LookAwayAndBack() {
    {
        const Companion other("xev -name Elsewhere >/dev/null");
        WaitFor("another program", [&] { return TitleOfFocus() == "Elsewhere\n"; });
        WaitForStillness();
    }
    WaitForTheKeyboard();
}
