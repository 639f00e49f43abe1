// The PNG library over the streams and errors of this one.
#pragma once

#include "rxapi11/general/c_library.h"

#include <png.h>
#include <string>

class png_errors : public c_library_errors {
public:
    const char* text() const { return message; }

    // For the library, with an object of this class as its value.
    static void leave(png_structp png, const char* reason) {
        auto& errors = *static_cast<png_errors*>(png_get_error_ptr(png));
        std::snprintf(errors.message, sizeof(errors.message), "%s", reason);
        std::longjmp(errors.way_out, 1);
    }
    static void ignore(png_structp, const char*) {}

private:
    char message[200] = "";
};
