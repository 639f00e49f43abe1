// Jobs in a printer's own code.
#include <cstdio>

#include "platform/dialogs/message_box.h"
#include "platform/print/devices/printer_devices.h"
#include "platform/print/spooler.h"

struct RX_RawJob {
    platform::PrinterHandle printer;
    std::unique_ptr<platform::SpoolJob> job;
};

namespace platform {
namespace {

int DescribeLocalPrinter(int index, RX_LocalPrinter* described) {
    thread_local PrinterInfo info;
    thread_local std::string device_id;
    const std::vector<PrinterInfo> printers = EnumPrinters();
    if (index < 0 || index >= std::ssize(printers))
        return 0;
    info = printers[static_cast<size_t>(index)];
    // Only those on a cable are asked: a printer far away may take long to answer.
    const bool on_cable = info.port.starts_with("USB") || info.port.starts_with("LPT");
    const PrinterHandle printer = on_cable ? OpenPrinter(info.name) : nullptr;
    device_id = printer ? GetPrinterData(*printer, "MkqSLM_DeviceID").value_or("") : "";
    *described = {info.name.c_str(), info.port.c_str(), device_id.c_str(),
                  (info.attributes & PRINTER_ATTRIBUTE_WORK_OFFLINE) != 0};
    return 1;
}

RX_RawJob* StartRawJob(const char* printer_name, const char* document_name) {
    auto raw = std::make_unique<RX_RawJob>();
    raw->printer = OpenPrinter(printer_name);
    if (raw->printer)
        raw->job = StartDocPrinter(*raw->printer, document_name);
    return raw->job && !raw->job->failure() ? raw.release() : nullptr;
}

constexpr RX_RawPrinters MakeRawTable(void (*show_message)(const char*, const char*)) {
    return {
        .describe = DescribeLocalPrinter,
        .start_job = StartRawJob,
        .write = [](RX_RawJob* raw, const void* bytes, int count) -> int {
            return raw->job->Write({static_cast<const char*>(bytes), static_cast<size_t>(count)});
        },
        .end_job = [](RX_RawJob* raw) -> int { return raw->job->End(); },
        .delete_job = [](RX_RawJob* raw) { delete raw; },
        .show_message = show_message,
    };
}

} // namespace

const RX_RawPrinters* RawPrintersForDevices(PrintDialogs dialogs) {
    static constexpr RX_RawPrinters in_a_box =
        MakeRawTable([](const char* text, const char* caption) { MessageBox(0, text, caption); });
    static constexpr RX_RawPrinters in_a_line =
        MakeRawTable([](const char* text, const char* caption) {
            std::fprintf(stderr, "%s: %s\n", caption, text);
        });
    return dialogs == PrintDialogs::shown ? &in_a_box : &in_a_line;
}

} // namespace platform
