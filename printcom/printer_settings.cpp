#include "printcom/printer_settings.h"

#include "platform/base/file.h"
#include "platform/base/registry.h"

std::string RXPC_PrinterSettings::ReadText(std::string_view subkey, std::string_view name,
                                           std::string otherwise) {
    const auto text =
        platform::ReadRegistryText(std::string(key) + "\\" + std::string(subkey), name);
    return text && !text->empty() ? *text : otherwise;
}

std::string RXPC_PrinterSettings::ReadPrinterText(std::string_view name,
                                                  std::string otherwise) const {
    return ReadText(model_, name, ReadText("All", name, std::move(otherwise)));
}

bool RXPC_PrinterSettings::ReadFlag(std::string_view name) const {
    return platform::EqualNoCase(ReadPrinterText(name, ""), "True");
}

std::string RXPC_PrinterSettings::FindCalibrationFile(RXPC_ColourModeEnum colour) const {
    constexpr const char* ink_names[] = {"Colour", "Photo Colour", "Fluorescent"};
    const char* ink = colour >= 0 && colour < std::ssize(ink_names) ? ink_names[colour] : "";
    const std::string path = ReadText("Rendrix Colour Calibration Files", model_ + " : " + ink, "");
    return !model_.empty() && !path.empty() && platform::PathFileExists(path) ? path : "";
}
