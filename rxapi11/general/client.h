// What a client sets once for the whole process: new cores copy it, so that threads that start
// later agree with the one that set it.
#pragma once

#include "rxapi11/general/core.h"

#include <string>

// Is asked before a file on disk is opened: answers the name to open, which it may write into the
// buffer of 260 bytes, or nullptr to refuse.
using FileAccessHook = const char* (*)(const char* name, const char* mode, char* buffer);

struct ClientSettings {
    std::string language = "en"; // of error texts
    std::string country = "US";
    FileAccessHook file_access = nullptr;

    ClientSettings() = default;
    explicit ClientSettings(Core&); // what the process has set
};

// Sets them for this core and for those that are made from now on.
void set_client_settings(Core& core, const ClientSettings& settings);
