// The printers of this computer: those of the print service (CUPS), the described ones, and last
// "PDF file", which is always there. Listing and opening ask no printer anything; the first
// question to a printer fetches all its answers, and later ones cost microseconds.
//
// All functions may be called from any thread, those that show a dialog from a thread with windows.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/print/printer.h"
#include "platform/windows/types.h"

namespace platform {

// The printer that writes `JOB NAME.pdf` into the person's documents folder. Its driver has the
// same name.
constexpr std::string_view pdf_printer_name = "PDF file";

// The first call waits at most 0.2 s for the print service. From then on the list is watched, and
// each change, a late first answer too, sends WM_SETTINGCHANGE "devices" to all top-level windows.
std::vector<PrinterInfo> EnumPrinters();

// For a name that an album or the preferences hold: when it is not listed and the print service has
// not answered yet, waits for it, on a thread with windows up to 5 s. Answers whether
// `EnumPrinters` lists the printer now. An empty name stands for the default printer.
bool WaitForPrinter(std::string_view name);

// The person's default printer, else the first of the list. A thread with windows waits for the
// service no longer than for the list.
std::string GetDefaultPrinter();

// False while the print service has not answered and may still name another one. Never waits.
bool IsDefaultPrinterKnown();

// Null when there is no printer of this name.
PrinterHandle OpenPrinter(std::string_view name);

inline const PrinterInfo& GetPrinter(const Printer& printer) {
    return printer.info();
}

struct DriverInfo {
    std::string name;
    std::string driver_path;
    std::string config_file; // The module with the extension (extension.h); empty without one.
};
std::optional<DriverInfo> GetPrinterDriver(Printer& printer);

// The printer's own defaults; nothing when it does not answer.
std::optional<DEVMODE> DocumentProperties(Printer& printer);

// Turns a mode into the nearest that the printer can do: a value that it refuses comes back as
// another. Paper width and length are always filled in. False, with the mode untouched, when the
// printer does not answer.
bool DocumentProperties(Printer& printer, DEVMODE& mode);

// The same after the person has seen the printer's options in a dialog. Answers IDOK, IDCANCEL with
// the mode untouched, or -1.
int PromptDocumentProperties(WindowHandle owner, Printer& printer, DEVMODE& mode);

struct PrinterCapabilities {
    // DC_PAPERS, DC_PAPERSIZE, DC_PAPERNAMES; while the mode prints to the edge, only those that
    // can. Sizes are whole tenths of a millimetre.
    std::vector<PrinterPaper> papers;
    std::vector<int> resolutions; // DC_ENUMRESOLUTIONS, the same across and down.
    PaperExtent min_extent;       // DC_MINEXTENT
    PaperExtent max_extent;       // DC_MAXEXTENT
    int most_copies = 1;          // DC_COPIES
    int orientation = 90;         // DC_ORIENTATION: a landscape page's top is at the right edge.
};
std::optional<PrinterCapabilities> DeviceCapabilities(Printer& printer, const DEVMODE& mode);

// A value that the driver keeps of its printer. There is one: "MkqSLM_DeviceID".
std::optional<std::string> GetPrinterData(Printer& printer, std::string_view name);

// The file that this thread's last job became, told once. Empty when it went to a real printer.
std::string TakePrintedFile();

// Whose the jobs are that this thread sends from now on. Without it they are this process's.
void PrintForProcess(int process);
// Whether the print service still has pages of this process's that went to a printer. The end of
// the last one is known some seconds later, and sends WM_SETTINGCHANGE "jobs" to all top-level
// windows.
bool HasSentJobs();
void NoteSentJob(); // The service has just got one, perhaps from another process.
void CancelSentJobs();

// A job in the printer's own code (the data type "RAW").
std::unique_ptr<SpoolJob> StartDocPrinter(Printer& printer, std::string_view document_name);

} // namespace platform
