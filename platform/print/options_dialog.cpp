// The dialog of a printer's options. Each row is a list of modes, one for each choice.

#include <algorithm>
#include <functional>

#include "platform/controls/combo_box.h"
#include "platform/dialogs/dialog.h"
#include "platform/print/rows_dialog.h"
#include "platform/print/spooler.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

struct OptionRow : FieldRow {
    std::vector<std::string> names = {};
    std::vector<DEVMODE> modes = {}; // What the mode becomes by each choice.

    // One of the choices leaves the mode as it is.
    size_t Chosen(const DEVMODE& mode) const {
        return static_cast<size_t>(std::ranges::find(modes, mode) - modes.begin());
    }
};

// The rows that a printer has. Their choices depend on the mode, but the rows do not.
class OptionRows {
public:
    OptionRows(const PrinterDescription& printer, const DEVMODE& mode)
        : printer_(printer), mode_(mode) {
        AddPapers();
        Begin(print_field_orientation, "Orientation");
        Add("Portrait", &DEVMODE::dmOrientation, DMORIENT_PORTRAIT);
        Add("Landscape", &DEVMODE::dmOrientation, DMORIENT_LANDSCAPE);
        if (printer.has_extension)
            AddDriverOptions();
        if (printer.duplex) {
            // A book turns over the edge that stands upright.
            const bool is_lying = mode.dmOrientation == DMORIENT_LANDSCAPE;
            Begin(print_field_sides, "Print on both sides");
            Add("No", &DEVMODE::dmDuplex, DMDUP_SIMPLEX);
            Add("Yes, turned like a book", &DEVMODE::dmDuplex,
                is_lying ? DMDUP_HORIZONTAL : DMDUP_VERTICAL);
            Add("Yes, turned like a calendar", &DEVMODE::dmDuplex,
                is_lying ? DMDUP_VERTICAL : DMDUP_HORIZONTAL);
        }
    }

    std::vector<OptionRow> rows;

private:
    void Begin(PrintField field, const char* label) { rows.push_back({{field, label}}); }

    void Add(std::string name, const DEVMODE& mode) {
        rows.back().names.push_back(std::move(name));
        rows.back().modes.push_back(printer_.Accepted(mode));
    }
    void Add(std::string name, int16_t DEVMODE::*field, int16_t value) {
        DEVMODE mode = mode_;
        mode.*field = value;
        Add(std::move(name), mode);
    }
    void Add(std::string name, int32_t DriverOptions::*field, int32_t value) {
        DEVMODE mode = mode_;
        mode.driver.*field = value;
        Add(std::move(name), mode);
    }

    void AddPapers() {
        Begin(print_field_paper, "Paper size");
        for (const PrinterPaper& paper : printer_.papers)
            Add(paper.name, &DEVMODE::dmPaperSize, paper.code);
        if (mode_.dmPaperSize == DMPAPER_USER)
            Add("Custom size", mode_);
    }

    void AddChoices(PrintField field, const char* label, const std::vector<PrinterChoice>& choices,
                    int32_t DriverOptions::*option) {
        if (choices.size() < 2)
            return;
        Begin(field, label);
        for (const PrinterChoice& choice : choices)
            Add(choice.name, option, choice.id);
    }

    void AddDriverOptions() {
        AddChoices(print_field_media_type, "Paper type", printer_.media_types,
                   &DriverOptions::media_type);
        AddChoices(print_field_cartridge, "Ink", printer_.cartridges, &DriverOptions::cartridge);
        AddChoices(print_field_tray, "Tray", printer_.paper_sources, &DriverOptions::paper_source);
        std::vector<PrinterChoice> qualities;
        for (const PrinterQuality& quality : printer_.qualities)
            qualities.push_back({quality.kind, quality.kind == quality_high    ? "Best"
                                               : quality.kind == quality_draft ? "Draft"
                                                                               : "Normal"});
        AddChoices(print_field_quality, "Quality", qualities, &DriverOptions::quality);
        if (printer_.CanPrintBorderless())
            AddChoices(print_field_edge, "Print to the edge", {{0, "No"}, {1, "Yes"}},
                       &DriverOptions::borderless);
    }

    const PrinterDescription& printer_;
    const DEVMODE mode_;
};

class OptionsDialog {
public:
    OptionsDialog(const PrinterDescription& printer, const DEVMODE& start)
        : mode(printer.Accepted(start)), printer_(printer), rows_(OptionRows(printer, mode).rows) {}

    DialogTemplate Template(const std::string& printer_name) const {
        std::vector<FieldRow> rows(rows_.begin(), rows_.end());
        if (printer_.max_copies > 1)
            rows.push_back({print_field_copies, "Copies"});
        return MakeRowsDialog(printer_name, rows, false);
    }

    LResult Handle(WindowHandle dialog, uint32_t message, WParam wparam, LParam lparam) {
        if (message == WM_INITDIALOG) {
            ShowRows(dialog);
            SetDlgItemText(dialog, print_field_copies, std::to_string(mode.dmCopies));
            return 1;
        }
        if (message != WM_COMMAND)
            return CallNextProcedure(dialog, message, wparam, lparam);
        const uint32_t id = LowWord(wparam);
        if (id == IDOK || id == IDCANCEL) {
            mode.dmCopies = ReadCopies(dialog);
            EndDialog(dialog, id);
        } else if (HighWord(wparam) == CBN_SELCHANGE) {
            Choose(dialog, id);
        }
        return 0;
    }

    DEVMODE mode;

private:
    void ShowRows(WindowHandle dialog) const {
        for (const OptionRow& row : rows_)
            FillList(dialog, row.field, row.names, row.Chosen(mode));
    }

    void Choose(WindowHandle dialog, uint32_t field) {
        const auto row = std::ranges::find(rows_, field, &OptionRow::field);
        const auto chosen = static_cast<size_t>(SendDlgItemMessage(dialog, field, CB_GETCURSEL));
        if (row == rows_.end() || chosen >= row->modes.size())
            return;
        mode = row->modes[chosen];
        rows_ = OptionRows(printer_, mode).rows;
        ShowRows(dialog);
    }

    const PrinterDescription& printer_;
    std::vector<OptionRow> rows_;
};

} // namespace

int PromptDocumentProperties(WindowHandle owner, Printer& printer, DEVMODE& mode) {
    const PrinterDescription* description = printer.description();
    if (!description)
        return -1;
    OptionsDialog dialog(*description, mode);
    const intptr_t answer = DialogBox(dialog.Template(printer.info().name),
                                      {owner, std::bind_front(&OptionsDialog::Handle, &dialog)});
    if (answer == IDOK)
        mode = description->Accepted(dialog.mode);
    return static_cast<int>(answer);
}

} // namespace platform
