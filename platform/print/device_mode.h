// A device mode says how a printer is to print: paper, orientation, copies, sides. It is a flat
// block whose fields lie at fixed offsets, since job scripts carry its bytes to another process.
// Copy it to keep a state, change the copy, and let `DocumentProperties` (spooler.h) make of it
// what the printer can do.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

namespace platform {

// The bits of `dmFields`: which fields count.
constexpr uint32_t DM_ORIENTATION = 0x0001;
constexpr uint32_t DM_PAPERSIZE = 0x0002;
constexpr uint32_t DM_PAPERLENGTH = 0x0004;
constexpr uint32_t DM_PAPERWIDTH = 0x0008;
constexpr uint32_t DM_COPIES = 0x0100;
constexpr uint32_t DM_PRINTQUALITY = 0x0400;
constexpr uint32_t DM_DUPLEX = 0x1000;

constexpr int16_t DMORIENT_PORTRAIT = 1;
constexpr int16_t DMORIENT_LANDSCAPE = 2;

constexpr int16_t DMPAPER_LETTER = 1;
constexpr int16_t DMPAPER_A4 = 9;
constexpr int16_t DMPAPER_USER = 256; // A size given in the mode; higher codes are a printer's own.

constexpr int16_t DMDUP_SIMPLEX = 1;
constexpr int16_t DMDUP_VERTICAL = 2;   // Both sides, turned over the long edge,
constexpr int16_t DMDUP_HORIZONTAL = 3; // or over the short one.

// What the driver extension keeps in a device mode; others reach it through extension.h.
struct DriverOptions {
    int32_t cartridge = 0;
    int32_t media_type = 0;
    int32_t paper_source = 0;
    int32_t quality = 0;
    int32_t borderless = 0;
    int32_t overprint = 0;
    int32_t duplex_unit = 0;
    int32_t duplex_edge = 0;
    int32_t option_6 = 0;
    int32_t option_8 = 0;
    int32_t option_9 = 0;
    int32_t option_26 = 0;
    int32_t option_43 = 0;
    int32_t option_62 = 0;
    bool operator==(const DriverOptions&) const = default;
};

struct DEVMODE {
    static constexpr uint16_t public_size = 156;

    char dmDeviceName[32] = {};
    uint16_t dmSpecVersion = 0x0401;
    uint16_t dmDriverVersion = 1;
    uint16_t dmSize = public_size;
    uint16_t dmDriverExtra = 0; // The size of `driver` for printers with the extension.
    uint32_t dmFields = 0;
    int16_t dmOrientation = DMORIENT_PORTRAIT;
    int16_t dmPaperSize = 0;
    int16_t dmPaperLength = 0; // Tenths of a millimetre, whatever the orientation.
    int16_t dmPaperWidth = 0;
    int16_t dmScale = 100;
    int16_t dmCopies = 1;
    int16_t dmDefaultSource = 0;
    int16_t dmPrintQuality = 0;
    int16_t dmColor = 0;
    int16_t dmDuplex = DMDUP_SIMPLEX;
    uint8_t unused[92] = {};
    DriverOptions driver;

    bool operator==(const DEVMODE&) const = default;
};
static_assert(offsetof(DEVMODE, dmSize) == 36 && offsetof(DEVMODE, dmDuplex) == 62 &&
              offsetof(DEVMODE, driver) == DEVMODE::public_size);

// The `dmSize` + `dmDriverExtra` bytes that stand for a mode in a file.
inline std::string_view DeviceModeBytes(const DEVMODE& mode) {
    const size_t stated = size_t{mode.dmSize} + mode.dmDriverExtra;
    return {reinterpret_cast<const char*>(&mode), stated < sizeof mode ? stated : sizeof mode};
}

// The mode of such bytes, which may come from anywhere; nothing when their sizes do not add up.
// Fields that a shorter mode lacks have their defaults, and another driver's part is left out.
std::optional<DEVMODE> ReadDeviceMode(std::string_view bytes);

} // namespace platform
