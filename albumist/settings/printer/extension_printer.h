// A printer whose driver has the extension of `platform/print/extension.h`, which knows what a
// device mode cannot say: cartridge, media type, tray, quality, printing to the edge and on both
// sides. Without the extension this is an `AB_PrinterPixie`: lists are empty, questions are
// answered with no, and nothing can be set.
//
// What was set is set again on the next printer, as far as that one takes it.
#pragma once

#include <map>
#include <memory>

#include "albumist/settings/printer/fixed_layout.h"
#include "albumist/settings/printer/printer.h"
#include "platform/print/extension.h"

namespace platform {
class Module;
}

// A cartridge, a media type or a tray.
struct PP_Choice {
    int id = 0;
    std::string name;

    bool operator==(const PP_Choice&) const = default;
};
using PP_Choices = std::vector<PP_Choice>;

class AB_ExtDDIPixie : public AB_PrinterPixie {
public:
    bool HasExtension() const { return entry_point_ != nullptr; }

    // ---- Choices. A list is missing when the driver fails.
    std::optional<PP_Choices> GetCartridgeList() const { return List(Item::cartridge); }
    int GetCartridge() const { return Get(Item::cartridge).value_or(PP_no_cartridge); }
    bool SetCartridge(int id) { return id == PP_no_cartridge || Choose(Item::cartridge, id); }

    std::optional<PP_Choices> GetMediaTypeList() const { return List(Item::media_type); }
    std::optional<PP_Choices> GetBorderlessMediaTypeList() const;
    int GetExtMediaType() const { return Get(Item::media_type).value_or(PP_no_media); }
    bool SetExtMediaType(int id) { return id == PP_no_media || Choose(Item::media_type, id); }

    bool HasPaperSource() const { return Count(Item::paper_source) != 0; }
    std::optional<PP_Choices> GetPaperSourceList() const { return List(Item::paper_source); }
    int GetPaperSource() const { return Get(Item::paper_source).value_or(0); }
    bool SetPaperSource(int id) { return Choose(Item::paper_source, id); }

    // The driver's code for a paper that a layout names.
    std::optional<int> TranslatePaperCode(int code) const;

    // ---- To the edge
    bool CanBorderless() const { return IsAvailable(Item::borderless); }
    bool GetBorderless() const { return CanBorderless() && Get(Item::borderless) == 1; }
    bool SetBorderless(bool on) { return SetAndKeep(Item::borderless, on); }
    PP_Overprint GetOverprint() const;
    bool SetOverprint(PP_Overprint level) { return Set(Item::overprint, static_cast<int>(level)); }

    std::optional<ASG_Margins> GetMargins() override;
    std::optional<UT_Rect> GetPrintableArea() override;
    UT_Matrix GetPrintMatrix() override { return EdgeMatrix({}); }

    // ---- Both sides
    bool CanPrintDuplex() const override { return Count(Item::duplex) != 0; }
    bool HasDuplexChoice() const { return Count(Item::duplex) == 2; } // On and off.
    bool SetDuplex(PP_Duplex mode) override;
    PP_Duplex GetDuplex(bool from_device = false) const override;
    bool HasDuplexUnitOption() const { return Count(Item::duplex_unit) != 0; }
    bool HasDuplexUnit() const { return Count(Item::duplex_unit) == 2; }
    bool GetDuplexUnit() const { return Get(Item::duplex_unit).value_or(0) != 0; }
    bool SetDuplexUnit(bool on) { return Set(Item::duplex_unit, on); }
    bool HasDuplexEdgeOption() const { return CanPrintDuplex() && Count(Item::duplex_edge) != 0; }
    std::optional<PP_Duplex> GetDuplexEdge() const;
    bool SetDuplexEdge(PP_Duplex mode);

    // ---- Quality
    int GetQuality() const override;
    bool SetQuality(int level) override;
    double GetResolution() override;

    // ---- Options whose meaning is the driver's
    bool SetOption6(bool on) { return IsOption6Available() && SetAndKeep(Item::option_6, on); }
    bool SetOption8(bool on) { return SetAndKeep(Item::option_8, on); }
    bool SetOption9(int value) { return SetAndKeep(Item::option_9, value); }
    bool IsOption26Available() const { return IsAvailable(Item::option_26); }
    bool GetOption26() const { return Get(Item::option_26) == 1; }
    bool SetOption26(bool on) { return IsOption26Available() && SetAndKeep(Item::option_26, on); }
    bool HasOption43() const { return Count(Item::option_43) != 0; }
    bool SetOption43(int value) { return Set(Item::option_43, value); }
    bool HasOption62() const { return Count(Item::option_62) != 0; }
    bool SetOption62(int value) { return Set(Item::option_62, value); }
    bool RunOperation10();

protected:
    bool OpenPrinter(const platform::PrinterHandle& printer, bool with_driver_mode) override;
    void ClosePrinter() override;
    void ApplyToDevMode() override;

    UT_Matrix EdgeMatrix(const PP_EdgeCorrection& correction);
    // By which angle the driver turns a landscape page, if it is a quarter turn.
    enum class QuarterTurn { by_90, by_270 };
    std::optional<QuarterTurn> LandscapeTurn() const;

private:
    using Item = platform::extension::Item;
    using Operation = platform::extension::Operation;

    bool BindEntryPoint();
    int GetExtensionVersion() const;
    bool FetchDriverDevMode();
    bool ExtensionCall(Operation operation, Item item, platform::DEVMODE* mode, void* value) const;

    bool Read(Operation operation, Item item, void* value) const;
    std::optional<int> Ask(Operation operation, Item item) const;
    std::optional<int> Get(Item item) const { return Ask(Operation::get, item); }
    int Count(Item item) const { return Ask(Operation::count, item).value_or(0); }
    bool IsAvailable(Item item) const { return Ask(Operation::available, item).value_or(0) != 0; }
    std::optional<PP_Choices> List(Item item) const;
    std::optional<UT_Rect> ReadArea(Item item) const;
    std::optional<platform::PrinterQuality> DriverQuality(int level) const;
    bool IsOption6Available() const;

    bool Set(Item item, int32_t value);
    bool SetAndKeep(Item item, int value);
    bool Choose(Item item, int id);

    std::shared_ptr<platform::Module> library_;
    platform::ExtensionEntryPoint entry_point_ = nullptr;
    std::map<Item, int> kept_; // For the next printer.
};
