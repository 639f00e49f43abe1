// What can go wrong in the driver. It has codes and texts of its own; the device passes the text
// on.
#pragma once

#include <exception>
#include <string>
#include <string_view>

enum class kvx_code {
    page_not_set_up = -32766,
    no_band_memory = -32763,
    bad_band_height = -32762,
    bands_complete = -32761,
    bad_pixel_size = -32760,
    cannot_open = -32756,
    cannot_read = -32755,
    cannot_write = -32754,
    cannot_close = -32753,
    bad_halftone = -32750,
    bad_parameter = -32747,
    unsupported = -32745,
    band_height_not_set = -32744,
    bad_definition = -32743,
    no_printers = -32742,
    negative_area = -32739,
    cannot_communicate = -32732,
    no_printer_id = -32726,
    unknown_model = -32725,
    no_bands = -32723,
    page_started = -32722,
    band_queued = -32721,
    band_not_rendered = -32720,
    zero_width = -32719,
    bad_grid = -32716,
};

class kvx_failure : public std::exception {
public:
    explicit kvx_failure(kvx_code code, std::string_view argument = {},
                         const char* file = __builtin_FILE(), int line = __builtin_LINE());

    kvx_code code() const { return code_; }
    const std::string& message() const { return message_; } // "driver.cpp:12: Can't read file."
    const char* what() const noexcept override { return message_.c_str(); }

private:
    kvx_code code_;
    std::string message_;
};
