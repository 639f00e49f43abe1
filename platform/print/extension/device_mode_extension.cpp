// The entry point that platform/print/extension.h describes.

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/base/text.h"
#include "platform/print/extension.h"

namespace platform::extension {
namespace {

// The items that only hold a number.
struct PlainOption {
    Item item;
    int32_t DriverOptions::*field;
    bool on_every_printer; // Otherwise the description names it.
};
constexpr PlainOption plain_options[] = {
    {option_6, &DriverOptions::option_6, false},
    {option_8, &DriverOptions::option_8, true},
    {option_9, &DriverOptions::option_9, true},
    {option_26, &DriverOptions::option_26, false},
    {option_43, &DriverOptions::option_43, false},
    {option_62, &DriverOptions::option_62, false},
    {duplex_unit, &DriverOptions::duplex_unit, false},
};

// The count of an item that is on or off, and can be either.
constexpr int32_t both_ways = 2;

// One call. Every function answers whether it succeeded.
class Call {
public:
    Call(const PrinterDescription& printer, int operation, DEVMODE& mode, void* value)
        : printer_(printer), operation_(operation), mode_(mode), value_(value) {}

    bool About(int item) {
        if (operation_ == set && printer_.faults.items.contains(item))
            return false;
        DriverOptions& options = mode_.driver;
        switch (item) {
        case version:
            return operation_ == get && Answer(0x10000);
        case device_mode:
            return DeviceMode();
        case cartridge:
            return Choice(printer_.cartridges, options.cartridge);
        case media_type:
            return Choice(printer_.media_types, options.media_type);
        case borderless_media_type:
            return Choice(BorderlessMedia(), options.media_type);
        case paper_source:
            return Choice(printer_.paper_sources, options.paper_source);
        case quality:
            return Quality();
        case option_6_available:
            return operation_ == available && Answer(printer_.options.contains(option_6));
        case operation_10:
            return operation_ == run;
        case paper_code:
            return operation_ == translate && PaperCode();
        case borderless:
            return Number(options.borderless, printer_.CanPrintBorderless(), 1);
        case overprint:
            return Number(options.overprint, printer_.CanPrintBorderless(), 3);
        case borderless_margin_area:
        case borderless_printable_area:
            return operation_ == get && PrintedArea();
        case duplex:
            return Sides();
        case duplex_edge:
            return Edge();
        }
        const auto* plain = std::ranges::find(plain_options, item, &PlainOption::item);
        return plain != std::end(plain_options) &&
               Number(options.*plain->field,
                      plain->on_every_printer || printer_.options.contains(item), INT32_MAX);
    }

private:
    int32_t Given() const {
        int32_t number = 0;
        std::memcpy(&number, value_, sizeof number);
        return number;
    }

    template <typename Value>
    bool AnswerAt(size_t index, const Value& value) {
        std::memcpy(static_cast<char*>(value_) + index * sizeof value, &value, sizeof value);
        return true;
    }
    bool Answer(size_t number) { return AnswerAt(0, static_cast<int32_t>(number)); }

    // A printer without the item has it at 0 for good.
    bool Number(int32_t& field, bool has_it, int32_t most) {
        if (operation_ == available || operation_ == count)
            return Answer(!has_it ? 0 : operation_ == count ? both_ways : 1);
        if (operation_ == get)
            return AnswerAt(0, field);
        if (operation_ != set || Given() < 0 || Given() > (has_it ? most : 0))
            return false;
        field = Given();
        return true;
    }

    bool DeviceMode() {
        const std::string_view bytes = DeviceModeBytes(mode_);
        if (operation_ == data)
            std::memcpy(value_, bytes.data(), bytes.size());
        return operation_ == data || (operation_ == available && Answer(bytes.size()));
    }

    std::vector<PrinterChoice> BorderlessMedia() const {
        std::vector<PrinterChoice> media = printer_.media_types;
        std::erase_if(media, [](const PrinterChoice& medium) { return !medium.borderless; });
        return media;
    }

    bool Choice(const std::vector<PrinterChoice>& choices, int32_t& chosen) {
        switch (operation_) {
        case available:
        case count:
            return Answer(choices.size());
        case get:
            return !choices.empty() && AnswerAt(0, chosen);
        case set:
            if (FindChoice(choices, Given()))
                chosen = Given();
            return FindChoice(choices, Given()) != nullptr;
        case identifiers:
            for (size_t i = 0; i < choices.size(); i++)
                AnswerAt(i, choices[i].id);
            return true;
        case names:
            for (size_t i = 0; i < choices.size(); i++) {
                ChoiceName name = {};
                CopyText(name.text, choices[i].name);
                AnswerAt(i, name);
            }
            return true;
        }
        return false;
    }

    bool Quality() {
        const std::vector<PrinterQuality>& qualities = printer_.qualities;
        std::vector<PrinterChoice> kinds;
        for (size_t i = 0; i < qualities.size(); i++) {
            kinds.push_back({qualities[i].kind, ""});
            if (operation_ == identifiers)
                AnswerAt(i, qualities[i]);
        }
        return operation_ == identifiers || Choice(kinds, mode_.driver.quality);
    }

    // The codes of papers are the same inside the driver.
    bool PaperCode() const {
        return std::ranges::count(printer_.papers, Given(), &PrinterPaper::code) != 0;
    }

    bool PrintedArea() {
        const PrinterPaper paper = printer_.PaperOf(mode_).value();
        const PaperMargins& margins = paper.margins;
        const double beyond = printer_.OverprintOf(mode_);
        const auto hundredths = [](double length) {
            return static_cast<int32_t>(std::lround(length * 100));
        };
        return AnswerAt(
            0, Area{hundredths(margins.left - beyond), hundredths(margins.top - beyond),
                    hundredths(paper.size.width - margins.left - margins.right + 2 * beyond),
                    hundredths(paper.size.length - margins.top - margins.bottom + 2 * beyond)});
    }

    // Both sides and their edge are one field of the mode's public part. The edge is also kept
    // apart, for the time in which one side is printed.
    bool Sides() {
        int32_t both = mode_.dmDuplex != DMDUP_SIMPLEX;
        RememberEdge();
        return Number(both, printer_.duplex, 1) && PutSides(both);
    }

    bool Edge() {
        RememberEdge();
        return Number(mode_.driver.duplex_edge, printer_.duplex, 3) &&
               PutSides(mode_.dmDuplex != DMDUP_SIMPLEX);
    }

    void RememberEdge() {
        if (mode_.dmDuplex != DMDUP_SIMPLEX)
            mode_.driver.duplex_edge = mode_.dmDuplex == DMDUP_HORIZONTAL ? 2 : 0;
    }

    bool PutSides(bool both) {
        const int16_t turned = mode_.driver.duplex_edge >= 2 ? DMDUP_HORIZONTAL : DMDUP_VERTICAL;
        mode_.dmDuplex = both ? turned : DMDUP_SIMPLEX;
        return true;
    }

    const PrinterDescription& printer_;
    const int operation_;
    DEVMODE& mode_;
    void* const value_;
};

} // namespace

extern "C" [[gnu::visibility("default")]] int INKVODeviceMode(Printer* printer, const char*,
                                                              const char*, int operation, int item,
                                                              DEVMODE* mode, void* value) {
    constexpr int failed = -1;
    const PrinterDescription* description = printer ? printer->description() : nullptr;
    if (!description || !description->has_extension)
        return failed;
    DEVMODE accepted = mode ? description->Accepted(*mode) : description->defaults;
    if (!Call(*description, operation, accepted, value).About(item))
        return failed;
    if (mode && operation == set)
        *mode = accepted;
    return 0;
}

} // namespace platform::extension
