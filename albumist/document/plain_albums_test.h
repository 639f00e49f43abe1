// For tests that count pages and what is on them.
#pragma once

#include "albumist/foundation/preferences.h"
#include "platform/base/registry.h"

// A fixture's member that stands before its program: new albums have no covers and no page numbers.
struct PlainAlbumsPreferred {
    PlainAlbumsPreferred() {
        // Among the states of a setting, 1 is "off".
        constexpr const char* preferences = "[struct album_settings = [struct front_cover = 1, "
                                            "back_cover = 1, Page_Numbering = 1]]";
        std::error_code error;
        platform::UserRegistry().Write(APP_Prefs::RegistryKey(2, 0), "preferences", preferences,
                                       error);
    }
};
