#include "platform/print/spooler.h"

#include <algorithm>

#include "platform/base/module.h"
#include "platform/print/described_printer.h"
#include "platform/print/printer_watch.h"

namespace platform {
namespace {

constexpr std::string_view extension_module = "PrinterExtension.dll";

void Widen(PrinterCapabilities& capabilities, const PaperExtent& size) {
    PaperExtent& least = capabilities.min_extent;
    PaperExtent& most = capabilities.max_extent;
    least = {std::min(least.width, size.width), std::min(least.length, size.length)};
    most = {std::max(most.width, size.width), std::max(most.length, size.length)};
}

// Empty without one.
std::string DescribedDefault() {
    for (const DescriptionFile& file : ListDescribedPrinters(GetDescriptionsFolder()))
        if (file.is_default)
            return file.info.name;
    return {};
}

} // namespace

std::vector<PrinterInfo> EnumPrinters() {
    std::vector<PrinterInfo> printers = PrinterWatch::Get()->Printers();
    for (DescriptionFile& file : ListDescribedPrinters(GetDescriptionsFolder())) {
        // As for OpenPrinter, a description hides a queue of its name.
        std::erase_if(printers, [&](const PrinterInfo& p) { return p.name == file.info.name; });
        printers.push_back(std::move(file.info));
    }
    return printers;
}

bool WaitForPrinter(std::string_view name) {
    if (name.empty())
        return !DescribedDefault().empty() || PrinterWatch::Get()->WaitForAnswer();
    return OpenPrinter(name) != nullptr;
}

std::string GetDefaultPrinter() {
    std::string chosen = DescribedDefault();
    if (chosen.empty())
        chosen = PrinterWatch::Get()->DefaultPrinter();
    return chosen.empty() ? EnumPrinters().front().name : chosen;
}

bool IsDefaultPrinterKnown() {
    return !DescribedDefault().empty() || PrinterWatch::Get()->HasAnswer();
}

PrinterHandle OpenPrinter(std::string_view name) {
    if (name.empty())
        return nullptr;
    PrinterHandle described = OpenDescribedPrinter(GetDescriptionsFolder(), name);
    return described ? described : PrinterWatch::Get()->Open(name);
}

std::optional<DriverInfo> GetPrinterDriver(Printer& printer) {
    const PrinterDescription* description = printer.description();
    if (!description)
        return std::nullopt;
    const std::string module = FindModule(extension_module);
    return DriverInfo{printer.info().driver, module, description->has_extension ? module : ""};
}

std::optional<DEVMODE> DocumentProperties(Printer& printer) {
    const PrinterDescription* description = printer.description();
    return description ? std::optional(description->defaults) : std::nullopt;
}

bool DocumentProperties(Printer& printer, DEVMODE& mode) {
    const PrinterDescription* description = printer.description();
    if (description)
        mode = description->Accepted(mode);
    return description != nullptr;
}

std::optional<PrinterCapabilities> DeviceCapabilities(Printer& printer, const DEVMODE& mode) {
    const PrinterDescription* description = printer.description();
    if (!description)
        return std::nullopt;
    PrinterCapabilities capabilities;
    capabilities.resolutions = description->resolutions;
    capabilities.most_copies = description->max_copies;
    capabilities.min_extent = capabilities.max_extent = description->papers.front().size;
    const bool to_the_edge = description->Accepted(mode).driver.borderless;
    for (const PrinterPaper& paper : description->papers) {
        Widen(capabilities, paper.size);
        if (paper.borderless || !to_the_edge)
            capabilities.papers.push_back(paper);
    }
    if (const auto& range = description->custom_papers) {
        Widen(capabilities, range->smallest);
        Widen(capabilities, range->largest);
    }
    return capabilities;
}

std::optional<std::string> GetPrinterData(Printer& printer, std::string_view name) {
    const PrinterDescription* description = printer.description();
    if (!description || name != "MkqSLM_DeviceID" || description->device_id.empty())
        return std::nullopt;
    return description->device_id;
}

bool HasSentJobs() {
    return PrinterWatch::Get()->HasSentJobs();
}

void NoteSentJob() {
    PrinterWatch::Get()->NoteSentJob();
}

void CancelSentJobs() {
    PrinterWatch::Get()->CancelSentJobs();
}

std::unique_ptr<SpoolJob> StartDocPrinter(Printer& printer, std::string_view document_name) {
    return printer.StartJob({.name = std::string(document_name), .raw = true});
}

} // namespace platform
