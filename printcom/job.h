// A print job as the component has set it up: all that goes into its script.
#pragma once

#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "printcom/printcom.h"

struct RXPC_DevParam {
    std::string name;
    std::variant<std::string, int32_t, double> value;
};

struct RXPC_Job {
    std::string document_name;

    platform::DEVNAMES names;
    std::optional<platform::DEVMODE> mode;
    std::string driver_model; // Under this name the printer's settings are kept.
    std::string driver_file;
    RXPC_PrintDestinationEnum destination = InvalidPrintDestination;

    uint16_t copies = 1;
    std::string calibration_file; // Empty when none applies.
    std::string banding = "auto";
    RXPC_PrintQualityEnum quality = RXPC_PrintQualityEnumUnspecified;
    double dots_per_inch = 0; // Counts without a quality.

    std::vector<RXPC_DevParam> parameters;
    std::vector<std::string> header_lines;
    std::vector<std::string> dependent_files;

    std::vector<int32_t> only_pages;
    int32_t page_count = -1;
    bool one_page_per_job = true;
    int32_t current_page = -1; // While pages go out one by one.

    bool IsSplit() const { return one_page_per_job && page_count > 1; }
};
