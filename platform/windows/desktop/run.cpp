#include <QGuiApplication>
#include <clocale>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <optional>
#include <thread>

#include "platform/base/file.h"
#include "platform/base/last_resort.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/temporary.h"
#include "platform/base/text.h"
#include "platform/windows/desktop/desktop.h"
#include "platform/windows/desktop/desktop_host.h"
#include "platform/windows/desktop/session_end.h"
#include "platform/windows/desktop/signals.h"
#include "platform/windows/desktop/start_notice.h"

namespace platform {
namespace {

QtMessageHandler usual_handler = nullptr;

// Whether the program still runs, for the display's thread to wait for.
struct ProgramState {
    std::mutex mutex;
    std::condition_variable ended_now;
    bool running = false;

    bool WaitForEnd(std::chrono::seconds patience) {
        std::unique_lock lock(mutex);
        return ended_now.wait_for(lock, patience, [this] { return !running; });
    }
    void Set(bool runs) {
        const std::lock_guard lock(mutex);
        running = runs;
        ended_now.notify_all();
    }
};
ProgramState& TheProgram() {
    static ProgramState& state = *new ProgramState;
    return state;
}

// A display that goes away makes Qt end the process from the display's thread. The program gets
// some time to close its documents before that.
void EndWithoutDisplay() {
    constexpr std::chrono::seconds patience(10);
    host_event::DisplayLost();
    TheProgram().WaitForEnd(patience);
    std::fflush(nullptr);
    std::_Exit(1);
}

// Qt says what happened and then ends the process; this is the only place to come before it.
void HandleMessage(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (type == QtFatalMsg) {
        std::fprintf(stderr, "%s\n", text.toLocal8Bit().constData());
        std::_Exit(1); // There is no display; a core dump would help nobody.
    }
    usual_handler(type, context, text);
    if (type == QtWarningMsg && (text.contains(QLatin1String("connection broke")) ||
                                 text.contains(QLatin1String("connection experienced a fatal"))))
        EndWithoutDisplay();
}

// While it opens a display, Qt tells of each kind that it tries. A person needs only the outcome.
void HandleMessageOfOpening(QtMsgType type, const QMessageLogContext&, const QString&) {
    if (type != QtFatalMsg)
        return;
    const std::string program = DisplayPath(PathStripPath(GetModuleFileName()));
    std::fprintf(stderr, "%s needs a display, and could not open one.\n", program.c_str());
    std::_Exit(1);
}

bool IsSet(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value;
}

// The person's rules for letters that are composed of several keys.
std::string ReadKeyRules() {
    const char* home = std::getenv("HOME");
    const char* settings = std::getenv("XDG_CONFIG_HOME");
    const std::string of_home = home ? home : "";
    for (const std::string& path :
         {(settings ? settings : of_home + "/.config") + "/XCompose", of_home + "/.XCompose"})
        if (std::error_code error; const auto rules = ReadFile(ProgramPath(path), error))
            return *rules;
    return "include \"%L\"\n"; // Those of the language.
}

// Qt reads them on the display's thread when the first key is pressed, and that would last for ever
// once the home folder no longer answers. So they are read now, and Qt finds them in memory.
File KeepKeyRules() {
    constexpr const char* place = "XCOMPOSEFILE";
    constexpr int high_number = 600; // Programs that a library starts have no file there.
    if (IsSet(place))
        return {};
    SetDiskPatience(std::chrono::seconds(2));
    const std::string rules = ReadKeyRules();
    SetDiskPatience(DiskPatience(0));
    std::string path;
    std::error_code error;
    File written = CreateFileInMemory(path, error);
    File file(fcntl(written.handle(), F_DUPFD_CLOEXEC, high_number), true);
    if (file && file.Write(rules.data(), rules.size(), error))
        setenv(place, ("/proc/self/fd/" + std::to_string(file.handle())).c_str(), true);
    return file;
}

std::unique_ptr<QGuiApplication> OpenDisplay(int& argc, char** argv) {
    // The desktop finds the program's name and icon by this.
    const std::string name = LowerCase(DisplayPath(PathStripPath(GetModuleFileName())));
    std::unique_ptr<QGuiApplication> display;
    const auto open = [&] {
        display.reset();
        QGuiApplication::setDesktopFileName(QString::fromStdString(name));
        display = std::make_unique<QGuiApplication>(argc, argv);
        return display->devicePixelRatio();
    };
    constexpr const char* choice = "QT_QPA_PLATFORM";
    const bool chosen = std::getenv(choice);
    const bool has_both = IsSet("WAYLAND_DISPLAY") && IsSet("DISPLAY");
    setenv(choice, IsSet("WAYLAND_DISPLAY") ? "wayland;xcb" : "xcb", false);
    double scale = open();
    if (!chosen && has_both && scale <= 1) {
        // The program places its own windows, which only X11 allows. On dense screens Wayland may
        // enlarge what X11 programs show, and sharp pictures count for more.
        setenv(choice, "xcb;wayland", true);
        scale = open();
    }
    if (scale > 1 && DensityOfScale(scale) == 1) {
        // So little enlargement would only blur. Qt takes the rule for that before it starts.
        QGuiApplication::setHighDpiScaleFactorRoundingPolicy(
            Qt::HighDpiScaleFactorRoundingPolicy::Floor);
        open();
    }
    SetDensity(DensityOfScale(scale));
    if (!chosen)
        unsetenv(choice); // Programs that this one starts choose for themselves.
    return display;
}

} // namespace

bool HasDisplay() {
    return IsSet("DISPLAY") || IsSet("WAYLAND_DISPLAY");
}

int RunOnDesktop(int& argc, char** argv, const std::function<int()>& program) {
    const std::string start_notice = GetStartNotice();
    const File key_rules = KeepKeyRules();
    usual_handler = qInstallMessageHandler(HandleMessageOfOpening);
    std::optional<LastResort> last_resort; // Qt looks into the home folder once more when it ends.
    const std::unique_ptr<QGuiApplication> display = OpenDisplay(argc, argv);
    qInstallMessageHandler(HandleMessage);
    // Qt took the user's locale; numbers in files and scripts have a decimal point everywhere.
    std::setlocale(LC_NUMERIC, "C");
    display->setQuitOnLastWindowClosed(false);
    SetHost(std::make_shared<DesktopHost>());
    CloseOnSignals();
    AnswerSessionManager(*display);

    int result = 1;
    TheProgram().Set(true);
    std::thread thread([&] {
        result = program();
        TheProgram().Set(false);
        // Unlike `quit`, this does not ask the windows that may be left.
        QMetaObject::invokeMethod(
            display.get(), [] { QCoreApplication::exit(); }, Qt::QueuedConnection);
    });
    display->exec();
    thread.join();
    last_resort.emplace(result);
    SetHost(nullptr);
    // On Wayland the notice ends when the other program's window comes to the front.
    if (!DesktopPlacesWindows())
        EndStartNotice(start_notice);
    return result;
}

} // namespace platform
