// What a printer can do, as plain data. A printer of the print service tells it in its attributes;
// a described printer has it in a text file (the README gives the form). The spooler, printer
// contexts and the driver extension all answer from this one record.
//
// Lengths are millimetres on the upright sheet.
#pragma once

#include <array>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/print/device_mode.h"

namespace platform {

struct PaperMargins {
    double top = 0;
    double bottom = 0;
    double left = 0;
    double right = 0;
    bool operator==(const PaperMargins&) const = default;
};

struct PaperExtent {
    double width = 0;
    double length = 0;
    bool operator==(const PaperExtent&) const = default;
};

struct PrinterPaper {
    int16_t code = DMPAPER_USER;
    std::string name;
    PaperExtent size;
    PaperMargins margins;    // What cannot be printed on,
    bool borderless = false; // unless the paper can be printed to the edge and that is asked for.
};

// A cartridge, a media type or a tray.
struct PrinterChoice {
    int32_t id = 0;
    std::string name;
    std::string keyword = {}; // What the print service calls it.
    bool borderless = false;  // Of a media type: it can be printed to the edge.
};

enum QualityKind : int32_t { quality_high = 1, quality_standard = 2, quality_draft = 3 };

struct PrinterQuality {
    int32_t kind = quality_standard;
    int32_t dots_per_inch = 0;
};

struct PaperRange {
    PaperExtent smallest;
    PaperExtent largest;
    PaperMargins margins;
};

// How a described printer lets its users down, for those who must be ready for it.
struct PrinterFaults {
    std::set<int> papers; // Codes that are listed but not accepted.
    std::set<int> items;  // Items of the extension that cannot be set.
    bool landscape = false;
    bool copies = false;
    bool jobs = false;
    bool vanishes_when_used = false;
    std::optional<int> vanishes_after_pages;
};

struct PrinterDescription {
    std::vector<PrinterPaper> papers; // Never empty.
    std::optional<PaperRange> custom_papers;
    std::vector<int> resolutions; // Dots per inch, rising; never empty.
    int max_copies = 999;
    bool makes_copies = false; // Otherwise its document holds them all.
    bool duplex = false;
    bool lossless = true; // Otherwise pages are JPEG.
    bool turns_pages_upright = false;
    std::string device_id; // As the printer tells it over its cable.

    bool has_extension = false;
    std::vector<PrinterChoice> cartridges;
    std::vector<PrinterChoice> media_types;
    std::vector<PrinterChoice> paper_sources;
    std::vector<PrinterQuality> qualities; // Never empty.
    std::array<double, 4> overprint = {};  // How far each level prints beyond the edge.
    std::set<int> options;                 // The further items of the extension that it has.

    DEVMODE defaults;
    PrinterFaults faults;

    // Makes the record whole once papers and resolutions stand: puts the lists in order, derives
    // what was left open, and turns `defaults` into a mode of this printer.
    void Complete(std::string_view printer_name);

    bool CanPrintBorderless() const;
    // The paper of a mode, with the margins that the mode leaves; nothing when it has no such one.
    std::optional<PrinterPaper> PaperOf(const DEVMODE& mode) const;
    // How far a mode prints beyond each edge of the paper.
    double OverprintOf(const DEVMODE& mode) const;
    // The nearest to a mode that the printer can do.
    DEVMODE Accepted(const DEVMODE& wanted) const;
};

// A length as a device mode holds it.
int16_t Tenths(double millimetres);

const PrinterChoice* FindChoice(const std::vector<PrinterChoice>& choices, int32_t id);

} // namespace platform
