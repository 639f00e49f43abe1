// A printer's description, and behind a zero byte a device mode from a job. Whatever the mode asks
// for, what the printer makes of it must be a mode it has paper for, with options that it keeps.
#include <cstdlib>

#include "platform/print/description_file.h"

using namespace platform;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view input(reinterpret_cast<const char*>(data), size);
    const std::string_view text = input.substr(0, input.find('\0'));
    const auto file = ReadDescriptionFile("Printer", text);
    if (!file)
        return 0;
    const PrinterDescription& printer = file->description;
    const auto wanted = ReadDeviceMode(input.substr(std::min(text.size() + 1, size)));
    const DEVMODE mode = printer.Accepted(wanted.value_or(printer.defaults));
    if (!printer.PaperOf(mode) || printer.Accepted(mode).driver != mode.driver)
        std::abort();
    return 0;
}
