// A second start gives its album and photos to the instance that runs already.
#pragma once

#include <span>
#include <string>

enum class HandOver {
    done,
    dialog_open, // The other instance cannot open an album until that is closed.
    failed       // This start has to do the work itself.
};

// The paths are absolute; that of the album may be empty.
HandOver ForwardToRunningInstance(const std::string& album, std::span<const std::string> photos);
