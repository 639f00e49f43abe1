// The application's printer object. Where `printer_rules.h` has rules for the printer's driver,
// every answer takes them into account; otherwise it is an `AB_ExtDDIPixie`.
//
// It is a value: a copy is the same printer with the same device mode, and can be tried out or kept
// for going back.
#pragma once

#include "albumist/settings/printer/extension_printer.h"
#include "albumist/settings/printer/printer_rules.h"

class AB_SpecialPrinterPixie : public AB_ExtDDIPixie {
public:
    // Reads the rules now, so that a damaged file shows at the program's start, and lets them go.
    bool Initialise();
    void Release();

    void AssignFrom(const AB_SpecialPrinterPixie& other) { *this = other; }
    RC_Ptr<const AB_SpecialPrinterInfo> FindRules() const; // Null for an ordinary printer.

    // False for a printer that has to be set by hand to print to the edge, and is not.
    bool CheckBorderless() const;
    // Such a printer is refused with a message. When `refusal` is given, that takes the text, and
    // the printer stays selected.
    bool SelectPrinter(const std::string& name, bool with_driver_mode,
                       std::string* refusal = nullptr) override;
    bool WasRefused() const { return refused_; } // The last selection, by this rule.
    bool ShowPropertiesDialog(platform::WindowHandle owner) override;

    std::optional<ASG_Margins> GetMargins() override;
    std::optional<UT_Rect> GetPrintableArea() override;
    // Of the paper that the album is printed on; it goes into the print matrix.
    void SetEdgeCorrection(const PP_EdgeCorrection& correction) { correction_ = correction; }
    UT_Matrix GetPrintMatrix() override;

    std::vector<int> GetQualityLevels() const override;
    int GetQuality() const override { return NearestQuality(AB_ExtDDIPixie::GetQuality()); }
    bool SetQuality(int level) override;

protected:
    ASG_Size PageOfSheet(const ASG_Size& sheet) const override;

private:
    std::optional<UT_Rect> LogicalPaper(const ASG_Size& sheet) const;
    std::optional<ASG_Margins> StripsAround(const UT_Rect& page) const;

    PP_EdgeCorrection correction_;
    bool refused_ = false;
};
