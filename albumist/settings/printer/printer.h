// One printer as the album program sees it: papers, page, margins, quality and copies, in
// millimetres. It keeps a device mode of its own, and takes a change over only when the driver has
// confirmed it; a refused one leaves all as it was. Nothing here throws.
//
// With no printer open it stands in for an ordinary one, with A4 and Letter and margins of 5 mm, so
// that albums can be made on any computer.
//
// `AB_ExtDDIPixie` adds what only a driver's extension can say, `AB_SpecialPrinterPixie` what only
// our rules can. The application has one object, of that last class.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "albumist/settings/printer/paper_size.h"
#include "platform/print/print_dialog.h"
#include "platform/print/spooler.h"

enum class PP_PrintRange { all = 0, from_to = 1, page_list = 2 };

// The page as it is turned, and the strips of it that cannot be printed.
struct PP_PageGeometry {
    ASG_Size size;
    ASG_Margins margins;
    PP_Orientation orientation;
};

class AB_PrinterPixie {
public:
    AB_PrinterPixie();
    AB_PrinterPixie(const AB_PrinterPixie&) = default;
    AB_PrinterPixie& operator=(const AB_PrinterPixie&) = default;
    virtual ~AB_PrinterPixie() = default;

    // ---- Which printer
    static bool CanOpenPrinter(std::string_view name);
    static std::string GetDefaultPrinterName();
    virtual std::vector<std::string> GetPrinterList() const;

    // The empty name, and the text that lists show for it, select none. When a printer cannot be
    // opened the one before stays. `refusal` is for `AB_SpecialPrinterPixie`.
    virtual bool SelectPrinter(const std::string& name, bool with_driver_mode,
                               std::string* refusal = nullptr);
    bool HasNoPrinter() const { return no_printer_; }
    std::string GetPrinterName() const { return info().name; } // All empty when none is open.
    std::string GetPortName() const { return info().port; }
    std::string GetDriverName() const { return info().driver; }
    // The computer does not have the printer at the moment. All questions are answered as before.
    bool IsAway() const { return printer_ && !printer_->IsListed(); }
    virtual bool ShowPropertiesDialog(platform::WindowHandle owner); // True also for Cancel.

    // ---- Paper
    PP_PaperList GetPaperList() const;
    std::optional<ASG_Size> LookUpPaper(int code) const;
    const PP_PhysPaperSize& GetDefaultPaper() const { return default_paper_; }
    std::optional<ASG_Size> GetMinPaperExtent() const;
    std::optional<ASG_Size> GetMaxPaperExtent() const;
    std::optional<PP_PhysPaperSize> ReadPaperFromDevMode();
    std::optional<PP_PhysPaperSize> GetOrientedPaper(); // Width and length exchanged for landscape.
    bool SetPaper(int code, double width, double length); // The size counts for a custom paper.
    bool ApplyPaper(const PP_PhysPaperSize& paper);

    // ---- Page
    PP_Orientation GetOrientation();
    bool SetOrientation(PP_Orientation orientation);
    virtual std::optional<ASG_Size> GetPaperSize();
    virtual std::optional<ASG_Margins> GetMargins();
    std::optional<PP_PageGeometry> GetPageGeometry();
    virtual std::optional<UT_Rect> GetPrintableArea(); // From the page's upper left corner.
    std::optional<UT_Rect> GetGuaranteedArea(); // The same from its lower left, as albums measure.
    // What moves and stretches a page so that its print reaches the paper's edges.
    virtual UT_Matrix GetPrintMatrix() { return {}; }
    UT_Matrix GetInversePrintMatrix() { return GetPrintMatrix().Inverse(); }

    // ---- Sides, quality, copies
    virtual bool CanPrintDuplex() const { return false; }
    virtual bool SetDuplex(PP_Duplex) { return true; }
    virtual PP_Duplex GetDuplex(bool from_device = false) const;
    virtual std::vector<int> GetQualityLevels() const;
    int NearestQuality(int level) const;
    virtual int GetQuality() const { return quality_; }
    virtual bool SetQuality(int level);
    virtual double GetResolution(); // In which pages are rendered, in dots per inch.
    int GetCopies() const;
    int GetMostCopies() const;
    bool SetCopies(int copies);

    // ---- What to print
    PP_PrintRange GetPrintRange() const { return range_; }
    void SetPrintRange(PP_PrintRange range) { range_ = range; }
    bool SetPageCount(int count);
    const std::vector<int>& GetSelectedPages() const { return selected_pages_; }
    void SetSelectedPages(std::vector<int> pages) { selected_pages_ = std::move(pages); }
    std::optional<platform::PRINTDLG> MakePrintDialogData(); // Nothing without a printer.

protected:
    virtual bool OpenPrinter(const platform::PrinterHandle& printer, bool with_driver_mode);
    virtual void ClosePrinter();
    virtual void ApplyToDevMode(); // Tells a newly opened printer what the one before was told.
    // The page that a sheet gives, before it is turned.
    virtual ASG_Size PageOfSheet(const ASG_Size& sheet) const { return sheet; }

    std::optional<platform::PrinterCapabilities> Capabilities() const;
    ASG_Size DevModeSheet() const {
        return {mode_.dmPaperLength / 10.0, mode_.dmPaperWidth / 10.0};
    }
    bool IsDevModeLandscape() const { return mode_.dmOrientation == platform::DMORIENT_LANDSCAPE; }
    void ApplyCustomPaperSize();
    static UT_Rect AreaInside(const ASG_Size& page, const ASG_Margins& margins);

    platform::PrinterHandle printer_;
    platform::DEVMODE mode_; // Counts only while a printer is open.
    PP_Orientation orientation_ = PP_Orientation::portrait;
    bool spells_out_papers_ = false; // The driver wants the size beside a code of its own.

private:
    const platform::PrinterInfo& info() const;
    bool CopyFrom(const AB_PrinterPixie& other);
    bool ReadDefaultPaper();
    PP_Orientation OrientationFromDevMode(int16_t device_orientation) const;
    int16_t DevModeOrientation(PP_Orientation orientation) const;
    bool IsSamePaper(const platform::DEVMODE& answer, const PP_PhysPaperSize& asked) const;

    PP_PhysPaperSize paper_;
    PP_PhysPaperSize default_paper_;
    int copies_ = 1;
    int quality_ = PP_normal_quality;
    bool no_printer_ = false;

    PP_PrintRange range_ = PP_PrintRange::all;
    int from_page_ = 1;
    int to_page_ = 1;
    int page_count_ = 1;
    std::vector<int> selected_pages_;
};
