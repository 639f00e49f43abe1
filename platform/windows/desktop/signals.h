// Being asked to end from outside: at log-out, by `kill`, by Ctrl+C or by a terminal that closes.
#pragma once

namespace platform {

// From now on SIGTERM, SIGINT and SIGHUP close the program as its close button does. It may ask
// whether to save; when nobody touches a key or a button for some time, it ends without.
void CloseOnSignals();

} // namespace platform
