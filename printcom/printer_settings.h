// What the user's registry says about printing on one model of printer, or on "All". The component
// only reads it.
#pragma once

#include <string>
#include <string_view>

#include "printcom/job.h"

class RXPC_PrinterSettings {
public:
    static constexpr std::string_view key =
        "HKEY_CURRENT_USER\\Software\\ORVANE\\Rendrix Print Component";

    explicit RXPC_PrinterSettings(std::string driver_model) : model_(std::move(driver_model)) {}

    bool UsesPrintProcessor() const { return ReadFlag("Use RxdPrint Processor"); }
    bool PrintsOnePagePerJob() const { return ReadFlag("Print One Page Per Job"); }
    std::string Banding() const { return ReadPrinterText("Use Banding", "auto"); }
    // The colour map for this ink; empty when none is named or its file is missing.
    std::string FindCalibrationFile(RXPC_ColourModeEnum colour) const;

private:
    static std::string ReadText(std::string_view subkey, std::string_view name,
                                std::string otherwise);
    std::string ReadPrinterText(std::string_view name, std::string otherwise) const;
    bool ReadFlag(std::string_view name) const;

    std::string model_;
};
