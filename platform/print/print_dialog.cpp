#include "platform/print/print_dialog.h"

#include <algorithm>
#include <functional>
#include <mutex>
#include <set>

#include "platform/controls/combo_box.h"
#include "platform/dialogs/dialog.h"
#include "platform/print/rows_dialog.h"
#include "platform/print/spooler.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

class PrinterChoiceDialog {
public:
    explicit PrinterChoiceDialog(const PRINTDLG& start) : record(start) {
        for (const PrinterInfo& printer : EnumPrinters())
            names_.push_back(printer.name);
    }

    LResult Handle(WindowHandle dialog, uint32_t message, WParam wparam, LParam lparam) {
        if (message == WM_INITDIALOG) {
            FillList(dialog, print_field_printer, names_, FirstChoice());
            SetDlgItemText(dialog, print_field_copies, std::to_string(record.nCopies));
            SetForegroundWindow(dialog);
            return 1;
        }
        if (message != WM_COMMAND)
            return CallNextProcedure(dialog, message, wparam, lparam);
        const uint32_t id = LowWord(wparam);
        if (id == print_button_options)
            ShowOptions(dialog);
        else if (id == IDCANCEL || (id == IDOK && TakeFields(dialog)))
            EndDialog(dialog, id);
        return 0;
    }

    PRINTDLG record;

private:
    size_t FirstChoice() const {
        auto found = names_.end();
        if (record.hDevNames)
            found = std::ranges::find(names_, record.hDevNames->device);
        else if (record.hDevMode)
            found = std::ranges::find(names_, record.hDevMode->dmDeviceName);
        if (found == names_.end())
            found = std::ranges::find(names_, GetDefaultPrinter());
        return found == names_.end() ? 0 : static_cast<size_t>(found - names_.begin());
    }

    // Fills the record from the fields. Null, with a beep, when the chosen printer has gone.
    PrinterHandle TakeFields(WindowHandle dialog) {
        const auto chosen =
            static_cast<size_t>(SendDlgItemMessage(dialog, print_field_printer, CB_GETCURSEL));
        PrinterHandle printer = chosen < names_.size() ? OpenPrinter(names_[chosen]) : nullptr;
        const PrinterDescription* description = printer ? printer->description() : nullptr;
        if (!description) {
            MessageBeep();
            return nullptr;
        }
        DEVMODE mode = description->Accepted(record.hDevMode.value_or(description->defaults));
        mode.dmCopies = ReadCopies(dialog);
        record.hDevMode = description->Accepted(mode);
        record.nCopies = static_cast<uint16_t>(record.hDevMode->dmCopies);
        record.hDevNames = {printer->info().driver, printer->info().name, printer->info().port};
        return printer;
    }

    void ShowOptions(WindowHandle dialog) {
        const PrinterHandle printer = TakeFields(dialog);
        if (printer && PromptDocumentProperties(dialog, *printer, *record.hDevMode) == IDOK)
            SetDlgItemText(dialog, print_field_copies, std::to_string(record.hDevMode->dmCopies));
    }

    std::vector<std::string> names_;
};

struct Announcements {
    std::mutex mutex;
    std::multiset<const PRINTDLG*> records;
};

Announcements& TheAnnouncements() {
    static Announcements announcements;
    return announcements;
}

} // namespace

bool PrintDlg(WindowHandle owner, PRINTDLG& record) {
    PrinterChoiceDialog dialog(record);
    const DialogTemplate form = MakeRowsDialog(
        "Print", {{print_field_printer, "Printer"}, {print_field_copies, "Copies"}}, true);
    if (DialogBox(form, {owner, std::bind_front(&PrinterChoiceDialog::Handle, &dialog)}) != IDOK)
        return false;
    record = dialog.record;
    return true;
}

PrintDialogAnnouncement::PrintDialogAnnouncement(const PRINTDLG& record) : record_(record) {
    const std::lock_guard lock(TheAnnouncements().mutex);
    TheAnnouncements().records.insert(&record);
}

PrintDialogAnnouncement::~PrintDialogAnnouncement() {
    Announcements& announced = TheAnnouncements();
    const std::lock_guard lock(announced.mutex);
    announced.records.erase(announced.records.find(&record_));
}

std::optional<PRINTDLG> FindAnnouncedPrintDialog(uintptr_t address) {
    const std::lock_guard lock(TheAnnouncements().mutex);
    for (const PRINTDLG* record : TheAnnouncements().records)
        if (reinterpret_cast<uintptr_t>(record) == address)
            return *record;
    return std::nullopt;
}

} // namespace platform
