#include "rxapi11/printer/kvx/output.h"

#include "rxapi11/general/stream.h"
#include "rxapi11/pri/host.h"
#include "rxapi11/printer/kvx/failure.h"

#include <charconv>

namespace {

constexpr std::string_view usb_output = "/dev/usblp";
constexpr std::string_view parallel_output = "/dev/lp";

struct local_printer {
    std::string name, port, device_id;
    bool offline;
};

std::vector<local_printer> local_printers() {
    std::vector<local_printer> printers;
    const RX_RawPrinters* host = pri_host().raw_printers;
    RX_LocalPrinter one;
    while (host && host->describe(int(printers.size()), &one))
        printers.push_back({one.name, one.port, one.device_id, one.offline != 0});
    return printers;
}

unsigned number_behind(std::string_view text, std::string_view start) {
    unsigned number = 0;
    std::from_chars(text.data() + start.size(), text.data() + text.size(), number);
    return number;
}

std::string port_of(const std::string& output) {
    if (output.starts_with(usb_output)) {
        const std::string digits = std::to_string(number_behind(output, usb_output) + 1);
        return "USB" + std::string(3 - std::min<size_t>(digits.size(), 3), '0') + digits;
    }
    if (output.starts_with(parallel_output))
        return "LPT" + std::to_string(number_behind(output, parallel_output) + 1) + ":";
    return output;
}

local_printer printer_at(const std::string& output) {
    for (const local_printer& printer : local_printers())
        if (printer.port == port_of(output))
            return printer;
    return {};
}

class file_output final : public kvx_output {
public:
    explicit file_output(std::unique_ptr<stream> opened) : file(std::move(opened)) {}

    void write(std::string_view bytes) override {
        if (file->write(bytes.data(), bytes.size()) != bytes.size())
            throw kvx_failure(kvx_code::cannot_write);
    }
    void close() override {
        if (!file->close())
            throw kvx_failure(kvx_code::cannot_close);
    }

private:
    std::unique_ptr<stream> file;
};

class spooled_output final : public kvx_output {
public:
    spooled_output(const RX_RawPrinters& host, RX_RawJob* job)
        : host(host), job(job, host.delete_job) {}

    void write(std::string_view bytes) override {
        if (!host.write(job.get(), bytes.data(), int(bytes.size())))
            throw kvx_failure(kvx_code::cannot_write);
    }
    void close() override {
        if (!host.end_job(job.get()))
            throw kvx_failure(kvx_code::cannot_close);
    }

private:
    const RX_RawPrinters& host;
    std::unique_ptr<RX_RawJob, void (*)(RX_RawJob*)> job;
};

} // namespace

std::unique_ptr<kvx_output> kvx_output::open(Core& core, const std::string& name) {
    const RX_RawPrinters* host = pri_host().raw_printers;
    if (name.starts_with(usb_output)) {
        const std::string printer = printer_at(name).name;
        if (RX_RawJob* job =
                printer.empty() ? nullptr : host->start_job(printer.c_str(), "KVX Document"))
            return std::make_unique<spooled_output>(*host, job);
    } else if (name.starts_with(parallel_output)) {
        if (host)
            host->show_message(
                "LPT Device functions not implemented yet! Just open LPT? itself for now",
                "Warning");
    } else {
        const ErrorsAside aside(core);
        if (std::unique_ptr<stream> file = stream_open(core, name, "wb"))
            return std::make_unique<file_output>(std::move(file));
    }
    throw kvx_failure(kvx_code::cannot_open, name);
}

bool kvx_is_port(std::string_view output) {
    return output.starts_with(usb_output) || output.starts_with(parallel_output);
}

std::string kvx_identify_printer(const std::string& output) {
    const std::string id = printer_at(output).device_id;
    if (id.empty())
        throw kvx_failure(kvx_code::no_printer_id, port_of(output));
    for (const std::string_view key : {"MDL:", "MODEL:"})
        if (size_t at = id.find(key); at != id.npos) {
            at += key.size();
            return id.substr(at, id.find(';', at) - at);
        }
    throw kvx_failure(kvx_code::cannot_communicate);
}

std::vector<std::string> kvx_usb_outputs() {
    std::vector<std::string> outputs;
    for (const local_printer& printer : local_printers())
        if (printer.port.starts_with("USB") && !printer.offline)
            if (const unsigned number = number_behind(printer.port, "USB"))
                outputs.push_back(std::string(usb_output) + std::to_string(number - 1));
    return outputs;
}
