#include "printcom/print_processor.h"

#include "platform/base/text.h"
#include "platform/print/spooler.h"

using namespace platform;

namespace {

constexpr std::string_view processor_name = "rxdppnt";
constexpr const char* processor_file = "RXDPPNT.DLL";
constexpr std::string_view processor_data_type = "RENDRIXM";

// The processor reads text: lines end with a line feed alone, and Ctrl+Z ends it all.
std::string AsText(std::string_view bytes) {
    bytes = bytes.substr(0, bytes.find('\x1A'));
    std::string text;
    for (size_t i = 0; i < bytes.size(); i++)
        if (bytes.substr(i, 2) != "\r\n")
            text += bytes[i];
    return text;
}

} // namespace

RXPC_PrintProcessor& RXPC_PrintProcessor::OfProcess() {
    static RXPC_ProcessorTable table;
    static RXPC_PrintProcessor processor(table);
    return processor;
}

RXPC_PrintProcessor::RXPC_PrintProcessor(RXPC_ProcessorTable& table) : table_(table) {
    if (!IsInstalled())
        Install();
}

bool RXPC_PrintProcessor::IsInstalled() {
    if (!installed_)
        for (const std::string& name : table_.EnumPrintProcessors())
            if (EqualNoCase(name, processor_name))
                installed_ = true;
    return installed_;
}

bool RXPC_PrintProcessor::Install() {
    const std::string folder = table_.GetPrintProcessorDirectory();
    return !folder.empty() &&
           table_.AddPrintProcessor(folder + "\\" + processor_file, processor_name);
}

bool RXPC_PrintProcessor::IsUsableFor(std::string_view printer_name) {
    const PrinterHandle printer = IsInstalled() ? OpenPrinter(printer_name) : nullptr;
    return printer && !(GetPrinter(*printer).attributes &
                        (PRINTER_ATTRIBUTE_NETWORK | PRINTER_ATTRIBUTE_DIRECT));
}

bool RXPC_PrintProcessor::Spool(std::string_view document_name, std::string_view printer_name,
                                std::string_view job_script) {
    constexpr size_t block = 10000;
    const PrinterHandle printer = OpenPrinter(printer_name);
    const auto job = printer ? StartDocPrinter(*printer, document_name) : nullptr;
    if (!job || !table_.SetJob(*job, processor_data_type, processor_name))
        return false;
    const std::string text = AsText(job_script);
    for (size_t at = 0; at < text.size(); at += block)
        if (!job->Write(std::string_view(text).substr(at, block)))
            return false;
    return job->EndPage() && job->End();
}
