// The end of the person's session. The desktops on X11 ask each program whether it has anything to
// say before they end; on Wayland they just go.
#pragma once

class QGuiApplication;

namespace platform {

// From now on a program that has something to ask keeps the session from ending, and is closed as
// by its close button. A session that ends all the same finds everything kept.
void AnswerSessionManager(QGuiApplication& display);

} // namespace platform
