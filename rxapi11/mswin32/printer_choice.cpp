#include "rxapi11/mswin32/printer_choice.h"

#include "platform/base/text.h"
#include "rxapi11/general/stream.h"
#include "rxapi11/pri/parameters.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <unistd.h>

using field = gdi_device_mode::field;

int16_t gdi_device_mode::get(field which) const {
    int16_t value = 0;
    if (size_t(which) + sizeof value <= bytes.size())
        std::memcpy(&value, &bytes[size_t(which)], sizeof value);
    return value;
}

void gdi_device_mode::set(field which, int16_t value) {
    if (size_t(which) + sizeof value <= bytes.size())
        std::memcpy(&bytes[size_t(which)], &value, sizeof value);
}

std::string gdi_device_mode::device_name() const {
    const auto end = bytes.begin() + ptrdiff_t(std::min<size_t>(bytes.size(), 32));
    return {bytes.begin(), std::find(bytes.begin(), end, 0)};
}

RX_PrinterChoice gdi_printer_choice::for_host() const {
    return {device.c_str(),    driver.c_str(),         port.c_str(),
            mode.bytes.data(), int(mode.bytes.size()), copies};
}

namespace {

std::string text_param(Core& core, const char* name) {
    const char* text = nullptr;
    return pri_get_param(core, name, &text, nullptr) ? text : "";
}

gdi_printer_choice from_host(const RX_PrinterChoice& choice) {
    const auto* mode = static_cast<const uint8_t*>(choice.mode);
    return {choice.device,
            choice.driver,
            choice.port,
            {{mode, mode + choice.mode_size}},
            std::max(choice.copies, 1)};
}

// The record that the job names, else the caller's; `record` stays empty without one.
bool read_dialog_record(Core& core, const RX_Printers* printers, const void* argument,
                        std::optional<gdi_printer_choice>& record) {
    RX_PrinterChoice choice = {};
    const char* text = nullptr;
    if (pri_get_param(core, "print_dialog", &text, nullptr)) {
        const char* end = text + std::strlen(text);
        uintptr_t address = 0;
        if (!std::string_view(text).starts_with("0x") ||
            std::from_chars(text + 2, end, address, 16).ptr != end || !printers ||
            !printers->read_dialog(reinterpret_cast<const void*>(address), true, &choice))
            return error_issue(core, 702068, "print_dialog", text);
        record = from_host(choice);
    } else if (argument && printers && printers->read_dialog(argument, false, &choice)) {
        record = from_host(choice);
    }
    return true;
}

bool read_mode_file(Core& core, const char* name, gdi_device_mode& mode) {
    std::unique_ptr<stream> file;
    {
        const ErrorsAside plain_reason(core);
        file = stream_open(core, name, "rb");
    }
    if (!file)
        return error_issue(core, 601030, name);
    const int64_t size = file->seek(0, SEEK_END) ? file->tell() : -1;
    if (size < 0 || !file->seek(0, SEEK_SET))
        return error_issue(core, 604040, name);
    if (size_t(size) < gdi_device_mode::least_size)
        return error_issue(core, 605199, name, size, gdi_device_mode::least_size);
    // Its two sizes cannot add up to more.
    mode.bytes.resize(std::min<size_t>(size_t(size), 2 * UINT16_MAX));
    if (file->read(mode.bytes.data(), mode.bytes.size()) != mode.bytes.size())
        return error_issue(core, 604040, name);
    const int own = uint16_t(mode.get(field::size));
    const int extra = uint16_t(mode.get(field::driver_extra));
    return size == own + extra || error_issue(core, 605200, name, size, own, extra);
}

// A mode holds only the start of a long name.
void take_name_of_mode(gdi_printer_choice& choice) {
    const std::string name = choice.mode.device_name();
    if (choice.device.size() < 31 || choice.device.find(name) == std::string::npos)
        choice.device = name;
}

bool is_share_of_this_computer(const std::string& port) {
    char computer[256] = {};
    gethostname(computer, sizeof computer - 1);
    return platform::StartsWithNoCase(port, "\\\\" + std::string(computer) + "\\");
}

} // namespace

std::optional<gdi_printer_choice> gdi_choose_printer(Core& core, const RX_Printers* printers,
                                                     const void* dialog_record) {
    std::optional<gdi_printer_choice> record;
    if (!read_dialog_record(core, printers, dialog_record, record))
        return {};
    gdi_printer_choice choice =
        record.value_or(gdi_printer_choice{text_param(core, "device_name"),
                                           text_param(core, "device_driver"),
                                           text_param(core, "device_port"),
                                           {}});
    const double copies = pri_number_param(core, "num_copies", 1);
    if (!record && copies >= 1 && copies < INT32_MAX)
        choice.copies = int(std::min(copies + 0.5, INT32_MAX - 1.0));

    if (const char* name = nullptr; pri_get_param(core, "dev_mode_file", &name, nullptr)) {
        if (!read_mode_file(core, name, choice.mode))
            return {};
        if (choice.mode.has(gdi_device_mode::has_copies))
            choice.copies = std::max<int>(choice.mode.get(field::copies), 1);
        take_name_of_mode(choice);
    }

    RX_PrinterChoice asked = choice.for_host();
    if (pri_number_param(core, "use_print_dialog", 0) != 0 &&
        !(printers && printers->show_dialog(&asked))) {
        error_issue(core, 400002, Hex{0});
        return {};
    }
    if (printers)
        printers->complete_choice(&asked);
    choice = from_host(asked);
    if (is_share_of_this_computer(choice.port))
        choice.port.clear();
    return choice;
}
