#include "platform/print/devices/printer_devices.h"

#include <algorithm>

#include "platform/print/print_dialog.h"
#include "platform/print/printer_context.h"
#include "platform/print/spooler.h"

struct RX_PrinterContext {
    std::unique_ptr<platform::PrinterContext> printer;
};

namespace platform {
namespace {

std::optional<DEVMODE> ModeOf(const RX_PrinterChoice& choice) {
    return ReadDeviceMode(
        {static_cast<const char*>(choice.mode), static_cast<size_t>(choice.mode_size)});
}

void AnswerNames(DEVNAMES names, RX_PrinterChoice& choice) {
    thread_local DEVNAMES answered;
    answered = std::move(names);
    choice.device = answered.device.c_str();
    choice.driver = answered.driver.c_str();
    choice.port = answered.output.c_str();
}

void AnswerRecord(const PRINTDLG& record, RX_PrinterChoice& choice) {
    thread_local DEVMODE answered;
    answered = record.hDevMode.value_or(DEVMODE{});
    AnswerNames(record.hDevNames.value_or(DEVNAMES{}), choice);
    choice.mode = &answered;
    choice.mode_size = record.hDevMode ? static_cast<int>(DeviceModeBytes(answered).size()) : 0;
    choice.copies = record.nCopies;
}

void CompleteChoice(RX_PrinterChoice* choice) {
    DEVNAMES names = {choice->driver, choice->device, choice->port};
    if (names.device.empty())
        names.device = GetDefaultPrinter();
    if (const PrinterHandle printer = OpenPrinter(names.device)) {
        if (names.driver.empty())
            names.driver = printer->info().driver;
        if (names.output.empty())
            names.output = printer->info().port;
    }
    AnswerNames(std::move(names), *choice);
}

int ReadDialog(const void* address, int named_by_job, RX_PrinterChoice* choice) {
    const std::optional<PRINTDLG> record =
        named_by_job ? FindAnnouncedPrintDialog(reinterpret_cast<uintptr_t>(address))
                     : *static_cast<const PRINTDLG*>(address);
    if (record)
        AnswerRecord(*record, *choice);
    return record.has_value();
}

int ShowDialog(RX_PrinterChoice* choice) {
    thread_local PRINTDLG record; // The next job starts from what the person chose for the last.
    if (const auto mode = ModeOf(*choice))
        record = {mode, std::nullopt};
    record.nCopies = static_cast<uint16_t>(std::min(choice->copies, INT16_MAX));
    if (!PrintDlg(0, record))
        return false;
    AnswerRecord(record, *choice);
    return true;
}

RX_PrinterContext* CreateContext(const RX_PrinterChoice* choice, RX_PrinterCaps* caps) {
    std::optional<DEVMODE> mode = ModeOf(*choice);
    auto printer = CreateDC(choice->device, mode ? &*mode : nullptr);
    if (!printer)
        return nullptr;
    const PrinterCaps& own = printer->GetDeviceCaps();
    *caps = {own.dots_per_inch_x, own.dots_per_inch_y,  own.physical.width,
             own.physical.height, own.offset.x,         own.offset.y,
             own.printable.width, own.printable.height, PrinterContext::technology.data()};
    return new RX_PrinterContext{std::move(printer)};
}

int Draw(RX_PrinterContext* context, int x, int y, int width, int height, const void* pixels,
         int pixels_per_row, int rows) {
    const PixelRows from = {static_cast<const uint8_t*>(pixels),
                            static_cast<size_t>(pixels_per_row) * sizeof(uint32_t),
                            {pixels_per_row, rows}};
    return context->printer->StretchDIBits(MakeRect({x, y}, {width, height}), from);
}

const char* Failure(RX_PrinterContext* context, int* cancelled) {
    *cancelled = context->printer->failure().cancelled;
    return context->printer->failure().reason.c_str();
}

constexpr RX_Printers MakeTable(int (*show_dialog)(RX_PrinterChoice*)) {
    using Context = RX_PrinterContext*;
    return {
        .complete_choice = CompleteChoice,
        .read_dialog = ReadDialog,
        .show_dialog = show_dialog,
        .create_context = CreateContext,
        .start_document = [](Context c, const char* name) -> int {
            return c->printer->StartDoc(name);
        },
        .start_page = [](Context c, int quarters) -> int {
            return c->printer->StartPage(quarters);
        },
        .draw = Draw,
        .end_page = [](Context c) -> int { return c->printer->EndPage(); },
        .end_document = [](Context c) -> int { return c->printer->EndDoc(); },
        .abort_document = [](Context c) { c->printer->AbortDoc(); },
        .failure = Failure,
        .delete_context = [](Context c) { delete c; },
    };
}

} // namespace

const RX_Host* HostForDevices(PrintDialogs dialogs) {
    static constexpr RX_Printers with_dialog = MakeTable(ShowDialog);
    static constexpr RX_Printers without_dialog = MakeTable([](RX_PrinterChoice*) { return 0; });
    static const RX_Host shown = {&with_dialog, RawPrintersForDevices(PrintDialogs::shown),
                                  WindowsForDevices()};
    static const RX_Host refused = {&without_dialog, RawPrintersForDevices(PrintDialogs::refused),
                                    WindowsForDevices()};
    return dialogs == PrintDialogs::shown ? &shown : &refused;
}

} // namespace platform
