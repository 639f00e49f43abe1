#include "platform/print/described_printer.h"

#include <cstdlib>
#include <utility>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/temporary.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"
#include "platform/print/new_file.h"
#include "platform/print/spooler.h"
#include "platform/shell/execute.h"
#include "platform/shell/special_folder.h"

namespace platform {
namespace {

constexpr std::string_view description_ending = ".printer";

// Part of the code, so that it is there whatever becomes of the program's files.
constexpr std::string_view pdf_printer_text = R"(
resolutions = 600
paper = 9 210 297 A4
paper = 8 297 420 A3
paper = 11 148 210 A5
paper = 1 215.9 279.4 Letter
paper = 257 210 210 210 × 210 mm
paper = 258 100 150 100 × 150 mm
default_paper = 9 1
copies = 1
duplex = yes
extension = yes
quality = 3 150
quality = 2 300
quality = 1 600
lossless = no
turns_pages_upright = yes
opens_files = yes
)";

DescriptionFile PdfPrinter() {
    return *ReadDescriptionFile(pdf_printer_name, pdf_printer_text);
}

std::string DescriptionPath(std::string_view folder, std::string_view name) {
    return PathAppend(folder, std::string(name) + std::string(description_ending));
}

std::optional<DescriptionFile> LoadDescription(std::string_view folder, std::string_view name) {
    std::error_code error;
    const auto text = ReadFile(DescriptionPath(folder, name), error);
    auto file = text ? ReadDescriptionFile(name, *text) : std::nullopt;
    if (file && !file->folder.empty())
        file->folder = PathCombine(folder, ProgramPath(file->folder));
    return file;
}

thread_local std::string printed_file;

// The job's name as the name of a file.
std::string FileNameOfJob(std::string_view job_name) {
    constexpr size_t most_bytes = 230; // With number and ending it fits every file system.
    std::string name(CutText(SoundText(std::string(job_name)), most_bytes));
    for (char& c : name)
        if (c == '/' || c == '\\' || c == 0x7F || static_cast<unsigned char>(c) < ' ')
            c = '_';
    return name.empty() ? "Untitled" : name;
}

class FileJob : public SpoolJob {
public:
    FileJob(const DescriptionFile& printer, std::string description_path, const JobTicket& ticket)
        : printer_(printer), description_path_(std::move(description_path)),
          name_(FileNameOfJob(ticket.name)), raw_(ticket.raw),
          folder_(printer.folder.empty() ? SHGetSpecialFolderPath(SpecialFolder::documents)
                                         : printer.folder),
          file_(folder_, error_) {
        if (printer.description.faults.jobs)
            Fail("The printer \"" + printer.info.name + "\" does not accept jobs.");
        if (IsPrinterThere())
            Check();
    }

    bool Write(std::string_view bytes) override {
        if (!failure())
            file_.file().Write(bytes.data(), bytes.size(), error_);
        return Check();
    }

    bool EndPage() override {
        pages_++;
        return IsPrinterThere() && Check();
    }

    bool End() override {
        if (!IsPrinterThere() || !Check())
            return false;
        const std::string path = file_.Keep(name_, raw_ ? ".prn" : ".pdf", error_);
        if (!Check())
            return false;
        printed_file = path;
        if (printer_.opens_files && !raw_)
            ShellExecute(path);
        return true;
    }

private:
    bool IsPrinterThere() {
        const auto& last_page = printer_.description.faults.vanishes_after_pages;
        const bool gone = (last_page && pages_ > *last_page) ||
                          (!description_path_.empty() && !PathFileExists(description_path_));
        return !gone || Fail("The printer \"" + printer_.info.name + "\" is no longer there.");
    }

    bool Check() {
        if (error_)
            Fail("The file cannot be written into " + DisplayPath(folder_) + ". " +
                 DescribeWriteReason(error_));
        return !failure();
    }

    const DescriptionFile printer_;
    const std::string description_path_;
    const std::string name_;
    const bool raw_;
    const std::string folder_;
    std::error_code error_;
    NewFile file_;
    int pages_ = 0;
};

class DescribedPrinter : public Printer {
public:
    // `path` is that of its description; without one the printer cannot vanish.
    DescribedPrinter(DescriptionFile file, std::string path)
        : Printer(file.info), file_(std::move(file)), path_(std::move(path)) {}

    bool IsListed() const override { return path_.empty() || PathFileExists(path_); }

    const PrinterDescription* description() override {
        return file_.description.faults.vanishes_when_used ? nullptr : &file_.description;
    }

    std::unique_ptr<SpoolJob> StartJob(const JobTicket& ticket) override {
        return std::make_unique<FileJob>(file_, path_, ticket);
    }

private:
    const DescriptionFile file_;
    const std::string path_;
};

} // namespace

std::string TakePrintedFile() {
    return std::exchange(printed_file, {});
}

std::string GetDescriptionsFolder() {
    const char* named = getenv("ALBUMIST_PRINTERS");
    return named && *named ? ProgramPath(named) : GetSettingsPath() + "printers";
}

std::vector<DescriptionFile> ListDescribedPrinters(std::string_view folder) {
    std::vector<DescriptionFile> printers;
    std::error_code error;
    const std::string pattern = "*" + std::string(description_ending);
    for (const FolderEntry& entry : ListFolder(folder, pattern, error)) {
        const std::string name = entry.name.substr(0, entry.name.rfind('.'));
        if (auto file = LoadDescription(folder, name); file && name != pdf_printer_name)
            printers.push_back(std::move(*file));
    }
    printers.push_back(PdfPrinter());
    return printers;
}

PrinterHandle OpenDescribedPrinter(std::string_view folder, std::string_view name) {
    if (name == pdf_printer_name)
        return std::make_shared<DescribedPrinter>(PdfPrinter(), "");
    // The name may come from an album or a job, and must not lead out of the folder.
    auto file = PathIsFileSpec(name) ? LoadDescription(folder, name) : std::nullopt;
    if (!file)
        return nullptr;
    return std::make_shared<DescribedPrinter>(std::move(*file), DescriptionPath(folder, name));
}

} // namespace platform
