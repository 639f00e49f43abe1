#include <QGuiApplication>
#include <clocale>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "platform/windows/desktop/desktop.h"
#include "platform/windows/desktop/desktop_host.h"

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

} // namespace

int RunOnDesktop(int& argc, char** argv, const std::function<int()>& program) {
    usual_handler = qInstallMessageHandler(HandleMessage);
    QGuiApplication application(argc, argv);
    // Qt took the user's locale; numbers in files and scripts have a decimal point everywhere.
    std::setlocale(LC_NUMERIC, "C");
    application.setQuitOnLastWindowClosed(false);
    SetHost(std::make_shared<DesktopHost>());

    int result = 1;
    TheProgram().Set(true);
    std::thread thread([&] {
        result = program();
        TheProgram().Set(false);
        QMetaObject::invokeMethod(&application, &QCoreApplication::quit, Qt::QueuedConnection);
    });
    application.exec();
    thread.join();
    SetHost(nullptr);
    return result;
}

} // namespace platform
