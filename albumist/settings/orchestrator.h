// The settings of one album: its printer, paper, type, binding, margins and photo sizes, 141 values
// that follow from each other. This is the only way to read or change them.
//
//     settings.SetPageOrientation(PP_Orientation::landscape); // The control sets are told.
//     settings.GetPageSize();                                 // Computed now, if it has to be.
//     if (settings.CommitSettings())                          // Into album and preferences.
//         document.Checkpoint();
//
// A getter computes what is out of date and nothing else. It may throw the two exceptions of
// `exceptions.h`; a control set lets them pass, since it is asked again when the cause is mended.
// A setter ignores a value that is out of range. Lists stay valid until the next change.
//
// A dialog works between `Checkpoint` and `DiscardCheckpoint` (OK) or `RestoreCheckpoint` (Cancel).
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "albumist/settings/control_set.h"
#include "albumist/settings/printer/fixed_layout.h"
#include "albumist/settings/printer/values.h"
#include "albumist/settings/render_map.h"
#include "albumist/settings/settings_table.h"
#include "platform/windows/window.h"

class AB_SpecialPrinterPixie;
class APP_Prefs;
class ASG_Album;
struct AB_SpecialPrinterInfo;
struct ASG_BindingOptions;
struct ASG_Computers;
struct ASG_PhotoSizeEntry;

// Says where the settings that follow from no other are read: from the preferences, from the album
// or from the printer as it stands.
enum class ASG_LoadMode {
    NewAtStartUp,
    NewLater,
    OpenAtStartUp,
    OpenLater,
    PreferencesChanged,
    Interactive,
};

struct ASG_AlbumTypeName {
    ASG_AlbumType type;
    std::string name;
};

// At the program's start: false when the language module lacks a text. And at its end, before the
// scripts stop.
bool ASG_InitDependencyGraph();
void ASG_FreeStaticData();

class ASG_Orchestrator : public STG_Orchestrator {
public:
    ASG_Orchestrator();
    ~ASG_Orchestrator() override;
    ASG_Orchestrator(const ASG_Orchestrator&) = delete;
    ASG_Orchestrator& operator=(const ASG_Orchestrator&) = delete;

    // The printer and the preferences are the application's. All three outlive their use here.
    void Init(ASG_Album& album, AB_SpecialPrinterPixie& printer, APP_Prefs& preferences);

    // ---- Loading. Each computes all settings anew and commits them; false when that fails. The
    // reloads tell the person what had to be adjusted.
    bool Reset(bool at_start_up); // For a new album.
    bool ReloadFromAlbum(bool at_start_up);
    bool ReloadAfterPreferences();

    // ---- Storing and showing
    bool CommitSettings(); // When it fails for a reason that has a text, the person has read it.
    void ApplyChanges();   // Tells the control sets.

    void Checkpoint(); // Also sets the control sets aside.
    void DiscardCheckpoint();
    void RestoreCheckpoint();

    // ---- The printer. Like the setters, these leave it to the caller to commit.
    void OnPrintersChanged();
    void ResetPrinter(); // Closes this one and takes the default printer.
    // The album keeps a printer that is away, with all settings as they were when it was there.
    bool IsPrinterAway();
    // Whether the printer that the album was saved for is back, after another had to stand in when
    // the album was opened. Reloading from the album takes it up.
    bool IsOwnPrinterBack() const;
    bool HasStandIn() const; // Whether another printer stands in now.
    void ShowPrinterProperties(platform::WindowHandle owner);

    const ASG_Names& GetPrinterNames();
    int GetPrinterIndex();
    void SetPrinterIndex(int index);
    const AB_SpecialPrinterInfo* GetSpecialPrinterInfo(); // Null for an ordinary printer.
    const ASG_Margins& GetPrinterMargins();               // Negative where it prints over the edge.
    ASG_Margins GetNormalMargins();                       // When it does not print to the edge.

    const ASG_Names& GetCartridgeNames();
    int GetCartridgeChoice();
    void SetCartridgeChoice(int index);
    const ASG_Names& GetMediaTypeNames();
    int GetMediaTypeChoice();
    void SetMediaTypeChoice(int index);
    bool IsPaperSourceSupported();
    const ASG_Names& GetPaperSourceNames();
    int GetPaperSourceIndex();
    void SetPaperSourceIndex(int index);

    int GetQuality();
    void SetQuality(int level);
    int GetCopies();
    int GetMostCopies();
    void SetCopies(int copies);

    bool IsBorderlessCapable();
    bool IsBorderlessAllowed();
    bool IsBorderlessOn();
    void SetBorderlessRequested(bool requested);
    PP_Overprint GetBorderlessOverprint();
    void SetBorderlessOverprint(PP_Overprint overprint);

    // Without `apply` the control sets are not told yet, since another change follows.
    bool IsDuplexAvailable();
    bool IsDuplexOn();
    void SetDuplex(bool requested, bool apply = true);
    bool HasDuplexUnit();
    bool IsDuplexUnitUsable();
    bool IsDuplexUnitOn();
    void SetDuplexUnit(bool requested, bool apply = true);
    void SetDriverOption(int value, bool apply = true);

    // ---- Paper and page
    const ASG_Names& GetPhysSizeNames();
    int GetPhysSizeIndex(); // -1 while a fixed layout has a paper that is not listed.
    void SetPhysSizeIndex(int index);
    const PP_PhysPaperSize& GetPhysPaperSize();
    ASG_Size GetPaperDimensions(); // Length and width.
    void RestorePaperSize();       // The paper from before a fixed layout brought its own.
    PP_Orientation GetOrientation();
    PP_Orientation GetDerivedOrientation();
    void SetPageOrientation(PP_Orientation orientation);
    ASG_Size GetPrinterPageSize(); // One side of a sheet.
    ASG_Size GetPageSize();        // One page of the album.

    // ---- Margins
    const ASG_Margins& GetMargins();
    const ASG_Margins& GetMaxMargins();
    const ASG_Margins& GetLowestMargins();
    const ASG_Margins& GetPageLimits(); // What the printer cannot print of a page.
    ASG_SwapMode GetSwapMode();
    void SetMargin(ASG_Side side, double value);
    void SetTopMargin(double value) { SetMargin(ASG_top, value); }
    void SetBottomMargin(double value) { SetMargin(ASG_bottom, value); }
    void SetLeftMargin(double value) { SetMargin(ASG_left, value); }
    void SetRightMargin(double value) { SetMargin(ASG_right, value); }
    void SetHorizontalSymmetry(bool on);
    void SetVerticalSymmetry(bool on);
    void SetAllAutomatic();
    void UseTopHalf();
    void UseBottomHalf();
    void UseLeftHalf();
    void UseRightHalf();
    void UseMinimumMargins();

    // ---- Album type
    const std::vector<ASG_AlbumTypeName>& GetAlbumTypeNames();
    int GetAlbumTypeIndex();
    void SetAlbumTypeIndex(int index);
    const ASG_AlbumMode& GetAlbumMode();
    ASG_AlbumType GetAlbumType() { return GetAlbumMode().type; }
    void SetAlbumType(ASG_AlbumType type);

    bool HasFrontCover();
    void SetFrontCover(bool on);
    bool HasBackCover();
    void SetBackCover(bool on);
    bool GetPageNumbering();
    void SetPageNumbering(bool on);

    // ---- Booklets
    const std::vector<int>& GetPagesPerSideList();
    int GetPagesPerSideIndex();
    void SetPagesPerSideIndex(int index);
    int GetPagesPerSide();
    const std::vector<ASG_Binding>& GetBindingList();
    void SetBindingIndex(int index);
    ASG_Binding GetBookletBinding();
    double GetBindingDistance();
    const PRT_RenderMap* GetRenderMap();             // Null for one page a side.
    const ASG_BindingOptions* GetAlbumTypeOptions(); // Null when the printer does not limit them.

    // ---- Contact sheets
    static constexpr int GetMinContactCount() { return 1; }
    static constexpr int GetMaxContactCount() { return 50; }
    int GetContactRows();
    void SetContactRows(int rows);
    int GetContactColumns();
    void SetContactColumns(int columns);
    const ASG_Names& GetContactInfoNames();
    int GetContactInfoLevel(); // The place in that list.
    void SetContactInfoIndex(int index);

    // ---- Prints of one size, and rows and columns
    const ASG_Names& GetPhotoSizeNames(); // The last is the person's own size.
    int GetPhotoSizeIndex();
    void SetPhotoSizeIndex(int index);
    ASG_Size GetPhotoSize();
    void SetPhotoWidth(double width);
    void SetPhotoHeight(double height);
    static constexpr ASG_Size GetMinimumPhotoSize() { return {10, 10}; }
    ASG_Size GetMaxPhotoSize();
    const ASG_Names& GetRowsColumnsNames();
    int GetRowsColumnsIndex();
    void SetRowsColumnsIndex(int index);
    bool IsAutoclipOn();
    void SetAutoclip(bool on);
    ASG_Size GetPhotoCellSize();
    const std::vector<UT_Point>& GetPhotoCentres();
    ici::Value GetPhotoSettingsStruct();
    const std::vector<ASG_PhotoSizeEntry>& GetPhotoSizes(); // Also those that do not fit.

    // ---- Fixed layouts
    const ASG_LayoutGroup& GetPerforatedPapers();          // All there are.
    const std::vector<ASG_LayoutGroup>& GetLayoutGroups(); // Those that this printer can print.
    const ASG_Names& GetLayoutNames();
    int GetLayoutIndex();
    void SetLayout(int index);
    const ASG_FixedLayout* GetFixedLayout(); // Null in the other album types.
    bool IsOverprintAdjustable();
    const ASG_Names& GetOverprintNames();
    int GetOverprintIndex();
    void SetOverprintIndex(int index);
    double GetPerfOverprint();
    ici::Value GetAlbumFixedSettings(); // As they were when the album was loaded.

    // ---- For the computers, and for whoever tests them
    void Ensure(ASG_SettingsEnum setting); // Computes it unless it is valid.
    ASG_DepGraph& graph() { return graph_; }
    // Computes nothing, since whether the printer goes to the edge follows from it.
    bool DoesPhotoFillBorderlessPaper() const;
    ASG_LoadMode load_mode() const { return load_mode_; }
    ASG_Album& album() const { return *album_; }
    AB_SpecialPrinterPixie& application_printer() const { return *printer_; }
    APP_Prefs& preferences() const { return *preferences_; }

private:
    using Setting = ASG_SettingsEnum;
    struct SavedSettings;

    template <class T>
    const T& Get(ASG_SettingsEnum setting, const T& value) {
        Ensure(setting);
        return value;
    }
    void Change(const std::function<void()>& change, bool apply = true);
    void ForgetAll();
    bool Reload(ASG_LoadMode mode);
    bool SaveAllSettings();
    void WithRetries(const std::function<void()>& work);
    bool Attempt(const std::function<void()>& work);
    bool Succeeds(const std::function<void()>& work);
    void TellAboutPrinter();
    void SayNoPrinter();

    ASG_LoadMode load_mode_ = ASG_LoadMode::Interactive;
    ASG_DepGraph graph_;
    ASG_Album* album_ = nullptr;
    AB_SpecialPrinterPixie* printer_ = nullptr;
    APP_Prefs* preferences_ = nullptr;
    std::unique_ptr<ASG_Computers> computers_;
    std::vector<SavedSettings> checkpoints_;
    bool said_no_printer_ = false;
};
