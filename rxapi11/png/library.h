// The PNG library over the streams and errors of this one.
//
// The library reports errors by not returning from its function. So its functions are called inside
// `attempt`, which answers false then; between it and the library there must be nothing that has to
// be destroyed.
#pragma once

#include <csetjmp>
#include <png.h>
#include <string>

class png_errors {
public:
    template <typename Call>
    [[gnu::noinline]] bool attempt(Call call) {
        if (setjmp(way_out))
            return false;
        call();
        return true;
    }
    const char* text() const { return message; }

    // For the library, with an object of this class as its value.
    static void leave(png_structp png, const char* reason) {
        auto& errors = *static_cast<png_errors*>(png_get_error_ptr(png));
        std::snprintf(errors.message, sizeof(errors.message), "%s", reason);
        std::longjmp(errors.way_out, 1);
    }
    static void ignore(png_structp, const char*) {}

private:
    jmp_buf way_out;
    char message[200] = "";
};
