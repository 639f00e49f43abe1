// A second start gives its album and photos to the instance that runs already.
#pragma once

#include <future>
#include <span>
#include <string>

#include "albumist/shell/application/dialog_thread.h"

// While a start waits for another instance, a window says so after three seconds.
class WaitingSign {
public:
    WaitingSign();
    ~WaitingSign();

private:
    std::promise<void> ended_;
    DialogThread dialog_;
};

enum class HandOver {
    done,
    dialog_open, // The other instance cannot open an album until that is closed.
    failed       // This start has to do the work itself.
};

// The paths are absolute; that of the album may be empty. An instance that does not answer is given
// up after half a minute, and the person is told meanwhile.
HandOver ForwardToRunningInstance(const std::string& album, std::span<const std::string> photos);
