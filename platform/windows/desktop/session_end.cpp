#include "platform/windows/desktop/session_end.h"

#include <QAbstractEventDispatcher>
#include <QGuiApplication>
#include <QSessionManager>
#include <QTimer>
#include <atomic>
#include <memory>

#include "platform/windows/host.h"

namespace platform {
namespace {

// Serves the display until the program has answered. One that is too busy for that may well have
// something to save.
bool MayEndNow() {
    constexpr int patience = 3000;
    enum Answer { none, yes, no };
    const auto answer = std::make_shared<std::atomic<Answer>>(none);
    QAbstractEventDispatcher* const dispatcher = QAbstractEventDispatcher::instance();
    host_event::AskToEnd([answer, dispatcher](bool may_end) {
        *answer = may_end ? yes : no;
        dispatcher->wakeUp();
    });
    QTimer limit;
    limit.setSingleShot(true);
    limit.start(patience);
    while (*answer == none && limit.isActive())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return *answer == yes;
}

} // namespace

void AnswerSessionManager(QGuiApplication& display) {
    const auto answer = [](QSessionManager& session) {
        if (MayEndNow() || !session.allowsInteraction())
            return;
        session.cancel();
        host_event::EndRequested();
    };
    // The manager waits for as long as this runs.
    QObject::connect(&display, &QGuiApplication::commitDataRequest, &display, answer,
                     Qt::DirectConnection);
}

} // namespace platform
