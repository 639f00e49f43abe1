// The driver extension reads and sets what a device mode's public part cannot say: cartridge, media
// type, tray, quality, printing to the edge, both sides. It is a module of its own, named by
// `GetPrinterDriver` (spooler.h), with one entry point:
//
//     auto module = Module::Load(driver->config_file, error);
//     auto call = reinterpret_cast<ExtensionEntryPoint>(module->Symbol("INKVODeviceMode"));
//     int32_t count = 0;
//     call(printer.get(), name, port, extension::count, extension::media_type, &mode, &count);
//
// It keeps nothing itself: what is set is set in the mode.
#pragma once

#include <cstdint>

#include "platform/print/printer.h"

namespace platform {

// Answers 0 for success. `value` is one int32_t unless the operation or item says otherwise.
using ExtensionEntryPoint = int (*)(Printer* printer, const char* printer_name, const char* port,
                                    int operation, int item, DEVMODE* mode, void* value);

namespace extension {

constexpr const char* entry_point_name = "INKVODeviceMode";
constexpr const char* second_entry_point_name = "TRELMDeviceMode"; // Of other drivers.

enum Operation : int {
    available = 0, // Not 0 when the item can be used now.
    count = 1,     // Of its choices; 0 when the printer has none.
    get = 2,
    set = 3,
    identifiers = 4, // `count` times int32_t.
    run = 5,
    data = 6,
    names = 7, // `count` times ChoiceName.
    translate = 8,
};

enum Item : int {
    version = 1,     // 1 in the high 16 bits.
    device_mode = 2, // `available` gives its size in bytes, `data` the bytes (see ReadDeviceMode).
    cartridge = 3,
    media_type = 4,
    quality = 5, // A QualityKind; its `identifiers` are PrinterQuality records.
    option_6 = 6,
    option_6_available = 7,
    option_8 = 8,
    option_9 = 9,
    operation_10 = 10,
    paper_code = 11, // `translate`; fails for a paper that the printer does not have.
    borderless = 21,
    borderless_margin_area = 22,    // An Area.
    borderless_printable_area = 23, // An Area.
    borderless_media_type = 24,
    option_26 = 26,
    overprint = 28, // 0 to 3.
    duplex = 41,
    duplex_unit = 42,
    option_43 = 43,
    duplex_edge = 44, // 0 or 1 the long edge, 2 or 3 the short one.
    paper_source = 50,
    option_62 = 62,
};

struct ChoiceName {
    char text[128];
};

// Hundredths of a millimetre from the upper left corner of the upright sheet.
struct Area {
    int32_t x, y, width, height;
};

} // namespace extension
} // namespace platform
