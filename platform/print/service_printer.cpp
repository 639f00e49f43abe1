#include "platform/print/service_printer.h"

#include <cstdio>
#include <span>

#include "platform/base/patience.h"
#include "platform/print/service_attributes.h"
#include "platform/print/service_job.h"

namespace platform {
namespace {

using namespace std::chrono_literals;

constexpr const char* service_port = "CUPS:";

// Reads one printer's attributes from an answer, up to the next printer's. Printers on a USB cable
// get the ports "USB001", "USB002" and so on.
PrinterInfo ReadListedPrinter(ipp_t* answer, ipp_attribute_t*& attribute, int& usb_printers) {
    PrinterInfo printer = {"", service_port, ""};
    for (; ippGetGroupTag(attribute) == IPP_TAG_PRINTER; attribute = ippNextAttribute(answer)) {
        const std::string_view name = ippGetName(attribute);
        if (name == "printer-name") {
            printer.name = IppText(attribute);
        } else if (name == "printer-make-and-model") {
            printer.driver = IppText(attribute);
        } else if (name == "device-uri" && IppText(attribute).starts_with("usb:")) {
            char port[16];
            std::snprintf(port, sizeof port, "USB%03d", ++usb_printers);
            printer.port = port;
        } else if (name == "printer-type" && ippGetInteger(attribute, 0) & CUPS_PRINTER_REMOTE) {
            printer.attributes |= PRINTER_ATTRIBUTE_NETWORK;
        } else if (name == "printer-state-reasons" &&
                   ippContainsString(attribute, "offline-report")) {
            printer.attributes |= PRINTER_ATTRIBUTE_WORK_OFFLINE;
        }
    }
    return printer;
}

} // namespace

std::optional<ServiceListing> ListServicePrinters(std::stop_token stop) {
    ServiceConnection connection(30s, std::move(stop));
    const char* const wanted[] = {"printer-name", "printer-make-and-model", "device-uri",
                                  "printer-type", "printer-state-reasons"};
    IppMessage request(ippNewRequest(IPP_OP_CUPS_GET_PRINTERS));
    ippAddStrings(request.get(), IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes",
                  std::size(wanted), nullptr, wanted);
    const IppMessage answer = connection.Ask(std::move(request));
    // A service without printers calls that an error too.
    const ipp_status_t status = answer ? ippGetStatusCode(answer.get()) : IPP_STATUS_ERROR_INTERNAL;
    if (status >= IPP_STATUS_ERROR_BAD_REQUEST && status != IPP_STATUS_ERROR_NOT_FOUND)
        return std::nullopt;

    ServiceListing listing;
    int usb_printers = 0;
    for (auto* attribute = ippFirstAttribute(answer.get()); attribute;) {
        if (ippGetGroupTag(attribute) != IPP_TAG_PRINTER)
            attribute = ippNextAttribute(answer.get());
        else if (auto printer = ReadListedPrinter(answer.get(), attribute, usb_printers);
                 !printer.name.empty())
            listing.printers.push_back(std::move(printer));
    }
    if (!listing.printers.empty())
        if (const DestinationRecord chosen = connection.FindDestination(nullptr))
            listing.default_printer = chosen->name;
    return connection.timed_out() ? std::nullopt : std::optional(std::move(listing));
}

std::optional<std::vector<PrinterInfo>> DiscoverPrinters(std::stop_token stop) {
    ServiceConnection connection(30s, std::move(stop));
    if (!connection)
        return std::nullopt;
    cups_dest_t* dests = nullptr;
    const int count = cupsGetDests2(connection.http(), &dests);
    std::vector<PrinterInfo> printers;
    for (const cups_dest_t& dest : std::span(dests, static_cast<size_t>(count))) {
        const auto option = [&](const char* name) {
            return cupsGetOption(name, dest.num_options, dest.options);
        };
        if (dest.instance || option("printer-uri-supported"))
            continue;
        const char* model = option("printer-make-and-model");
        printers.push_back(
            {dest.name, service_port, model ? model : "", PRINTER_ATTRIBUTE_NETWORK});
    }
    cupsFreeDests(count, dests);
    return connection.timed_out() ? std::nullopt : std::optional(std::move(printers));
}

ServiceDestination::ServiceDestination(ServiceConnection& connection, const std::string& name)
    : dest_(connection.FindDestination(name.c_str())), info_(connection.AskTwice([&] {
          return decltype(info_)(dest_ ? cupsCopyDestInfo(connection.http(), dest_.get())
                                       : nullptr);
      })) {}

ServicePrinter::ServicePrinter(PrinterInfo info)
    : Printer(std::move(info)), patience_(WaitsForDisksForEver() ? 60s : 5s) {}

const PrinterDescription* ServicePrinter::description() {
    const std::lock_guard lock(mutex_);
    if (!description_ && listed_ && Clock::now() > silent_until_) {
        ServiceConnection connection(patience_);
        if (const ServiceDestination destination(connection, info().name); destination)
            description_ = ReadAttributes(connection, destination);
        else if (connection.timed_out())
            silent_until_ = Clock::now() + 2s;
    }
    return description_ ? &*description_ : nullptr;
}

std::unique_ptr<SpoolJob> ServicePrinter::StartJob(const JobTicket& ticket) {
    const PrinterDescription* printer = ticket.raw ? nullptr : description();
    return StartServiceJob(info().name, ticket,
                           printer ? JobOptions(*printer, ticket.mode) : ServiceOptions());
}

} // namespace platform
