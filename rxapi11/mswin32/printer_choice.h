// Which printer a job means, and how that printer is to print. A job can say it with a dialog, a
// file with a device mode, a print-dialog record or plain names, which count in this order; what it
// leaves open is the default printer's.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/rxapi11.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// The bytes of a device mode, of which the device knows a few. A field beyond their end is 0.
class gdi_device_mode {
public:
    // Each is 16 bits at this offset.
    enum class field : size_t {
        size = 36,
        driver_extra = 38,
        fields = 40,
        orientation = 44,
        paper_length = 48,
        paper_width = 50,
        copies = 54,
        print_quality = 58,
    };
    // The bits of `fields`.
    enum flag { has_orientation = 0x1, has_copies = 0x100, has_print_quality = 0x400 };
    static constexpr int16_t portrait = 1;
    static constexpr int16_t landscape = 2;
    static constexpr size_t least_size = 40;

    int16_t get(field which) const;
    void set(field which, int16_t value);
    bool has(flag which) const { return get(field::fields) & which; }
    std::string device_name() const;

    std::vector<uint8_t> bytes; // none without a mode
};

struct gdi_printer_choice {
    std::string device;
    std::string driver;
    std::string port;
    gdi_device_mode mode;
    int copies = 1;

    // Valid while this stays as it is.
    RX_PrinterChoice for_host() const;
};

// Reads the device parameters. `printers` may be null. Nothing with an error pending.
std::optional<gdi_printer_choice> gdi_choose_printer(Core& core, const RX_Printers* printers,
                                                     const void* dialog_record);
