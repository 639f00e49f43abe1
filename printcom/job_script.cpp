#include "printcom/job_script.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "platform/base/number.h"
#include "platform/base/text.h"

namespace {

constexpr std::string_view document_mark = "#[document";

struct Rendering {
    double dots_per_inch;
    int32_t antialias;
};

// By RXPC_PrintQualityEnum.
constexpr Rendering rendering_of_quality[] = {{100, 1}, {200, 1}, {360, 0}, {800, 0}};

std::string_view TakeLine(std::string_view& text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}

// Whatever a text holds, it stays one string on one line.
std::string Literal(const std::string& text) {
    std::string literal = "\"";
    for (const char c : text) {
        if (static_cast<unsigned char>(c) < ' ' || c == 0x7F) {
            char octal[8];
            std::snprintf(octal, sizeof octal, "\\%03o", c);
            literal += octal;
            continue;
        }
        if (c == '\\' || c == '"')
            literal += '\\';
        literal += c;
    }
    return literal + '"';
}
std::string Literal(int32_t number) {
    return std::to_string(number);
}
std::string Literal(double number) {
    return platform::NumberF(number, 3);
}

std::string Parameter(const std::string& name, const auto& value) {
    return "set_dev_param(" + Literal(name) + ", " + Literal(value) + ");\n";
}

std::string TextUnlessEmpty(const std::string& name, const std::string& text) {
    return text.empty() ? "" : Parameter(name, text);
}

std::string ClientLines(const RXPC_Job& job) {
    std::string lines;
    for (const RXPC_DevParam& parameter : job.parameters)
        lines += std::visit([&](const auto& value) { return Parameter(parameter.name, value); },
                            parameter.value);
    for (const std::string& line : job.header_lines)
        lines += line.empty() || line.ends_with('\n') ? line : line + '\n';
    return lines;
}

std::string DeviceModeLines(const platform::DEVMODE& mode) {
    constexpr size_t bytes_per_line = 16;
    const std::string_view bytes = DeviceModeBytes(mode);
    std::string lines = "load_local_file(\"devmode\", read_data, read_data_init());\n#hex " +
                        std::to_string(bytes.size()) + "\n";
    for (size_t i = 0; i < bytes.size(); i++) {
        char digits[4];
        std::snprintf(digits, sizeof digits, "%02X ", static_cast<unsigned char>(bytes[i]));
        lines += digits;
        if ((i + 1) % bytes_per_line == 0 || i + 1 == bytes.size())
            lines += '\n';
    }
    return lines + "#end_data\n" + Parameter("dev_mode_file", "devmode");
}

std::optional<Rendering> RenderingOf(const RXPC_Job& job) {
    if (job.quality >= 0 && job.quality < std::ssize(rendering_of_quality))
        return rendering_of_quality[job.quality];
    if (job.quality == RXPC_PrintQualityEnumUnspecified && job.dots_per_inch > 0)
        return Rendering{job.dots_per_inch, 1};
    return std::nullopt;
}

std::string ResolutionLines(const Rendering& rendering) {
    constexpr float inches_per_millimetre = 0.03937008f;
    const double dots = rendering.dots_per_inch * inches_per_millimetre;
    return Parameter("render_resolution_x", dots) + Parameter("render_resolution_y", dots) +
           Parameter("device_replicate", 1) + Parameter("antialias", rendering.antialias);
}

std::string DeviceSection(const RXPC_Job& job) {
    std::string section = "#[device gdi_print\n" + ClientLines(job);
    section += TextUnlessEmpty("document_name", job.document_name);
    section += TextUnlessEmpty("device_name", job.names.device);
    section += TextUnlessEmpty("device_driver", job.names.driver);
    section += TextUnlessEmpty("device_port", job.names.output);
    section += TextUnlessEmpty("output_color_map", job.calibration_file);
    if (job.mode)
        section += DeviceModeLines(*job.mode);
    section += "set_render_color_space(\"RGB\");\n";
    if (const auto rendering = RenderingOf(job))
        section += ResolutionLines(*rendering);
    section += Parameter("banding", job.banding);
    if (job.destination == PrintToPrintProcessor)
        section += Parameter("print_direct", 1);
    return section + Parameter("num_copies", int32_t{job.copies}) + "#]device\n";
}

std::string PageSection(const RXPC_Job& job) {
    if (!job.IsSplit() && job.only_pages.empty())
        return {};
    std::string pages;
    if (!job.IsSplit()) {
        for (const int32_t page : job.only_pages)
            pages += Literal(std::to_string(page)) + ",";
    } else if (job.current_page > 0) {
        pages = Literal(std::to_string(job.current_page));
    }
    return "#[device_class printer\n" +
           (pages.empty() ? "" : "only_render([set " + pages + "]);\n") + "#]device_class\n";
}

// Leaves `value` as it is unless the line sets this parameter.
void ReadParameter(std::string_view line, std::string_view name, double& value) {
    constexpr size_t quote_and_comma = 2;
    if (const size_t at = line.find(name); at != std::string_view::npos) {
        line.remove_prefix(std::min(at + name.size() + quote_and_comma, line.size()));
        value = platform::ReadNumber(line).value_or(0);
    }
}

// In whole square millimetres.
double ReadPageArea(std::string_view corners) {
    double numbers[4] = {};
    for (double& number : numbers) {
        size_t used = 0;
        number = platform::ReadNumber(corners, &used).value_or(0);
        corners.remove_prefix(used);
    }
    const double width = std::trunc(numbers[2] - numbers[0]);
    const double height = std::trunc(numbers[3] - numbers[1]);
    return width > 0 && height > 0 ? width * height : 0;
}

} // namespace

std::optional<std::string_view> RXPC_FindDocument(std::string_view client_script) {
    constexpr size_t longest_line = 4095;
    while (!client_script.empty()) {
        if (platform::StartsWithNoCase(client_script.substr(0, document_mark.size()),
                                       document_mark))
            return client_script;
        if (TakeLine(client_script).size() > longest_line)
            break;
    }
    return std::nullopt;
}

RXPC_JobScriptParts RXPC_MakeJobScriptParts(const RXPC_Job& job, std::string_view document) {
    std::string head = "#!Rendrix\n" + DeviceSection(job) + PageSection(job);
    head += TakeLine(document);
    return {head + '\n', document};
}

std::string RXPC_MakeJobScript(const RXPC_Job& job, std::string_view document) {
    RXPC_JobScriptParts parts = RXPC_MakeJobScriptParts(job, document);
    return std::move(parts.head += parts.rest);
}

double RXPC_EstimateSpoolBytes(std::string_view job_script, std::string_view rest) {
    constexpr double bytes_per_pixel = 3.15;
    double across = 0, down = 0, area = 0, pages = 0;
    for (bool in_device = false; !job_script.empty() || !rest.empty();) {
        const std::string_view line = TakeLine(job_script.empty() ? rest : job_script);
        if (line.starts_with("#[device") || line.starts_with("#]device")) {
            in_device = line[1] == '[';
        } else if (in_device) {
            ReadParameter(line, "render_resolution_x", across);
            ReadParameter(line, "render_resolution_y", down);
        } else if (line.starts_with(document_mark)) {
            area = ReadPageArea(line.substr(document_mark.size()));
        } else if (line.starts_with("#[page")) {
            pages++;
        }
    }
    return across > 0 && down > 0 ? std::trunc(area * pages * across * down * bytes_per_pixel) : 0;
}
