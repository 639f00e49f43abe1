// The album as the rest of the program sees it.
//
// The album itself is a structure in the script interpreter, built and changed by the scripts in
// albumist/ici. The document holds it, lets albums come and go, and offers each thing that a person
// can do to an album as a function that calls the script of that name. Pages, photos, texts and
// clip art are script values too; whoever keeps one takes an ici::Root.
//
// One step of a person ends with one Checkpoint: pages are laid out, views are told, and the step
// can be undone. Functions marked "checkpoints" do that themselves, after the others the caller
// does. A script that fails throws an ICI_Exception, after which Undo(true) repairs the album.
//
// Lengths are millimetres from the page's lower left corner, angles radians to the left, colours
// packed RGB. A page or parent that may be left out is the script's NULL, `{}`.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "albumist/document/album_records.h"
#include "albumist/document/kept_copy.h"
#include "albumist/foundation/geometry.h"
#include "albumist/foundation/reference.h"
#include "albumist/settings/album.h"
#include "platform/classes/document.h"

class ASG_Orchestrator;
class AlbumPrintQueue;
class O_Gob;
class PRT_RenderMap;
class UT_ProgressClient;
namespace platform {
class ApplicationLock;
class Object;
struct DataObject;
} // namespace platform

class AB_AlbumDoc : public platform::CDocument, public ASG_Album {
public:
    using Item = const ici::Value&;
    using Items = std::span<const ici::Root>;

    static constexpr std::string_view class_name = "AB_AlbumDoc";
    static constexpr std::string_view file_ending = ".album";
    const platform::RuntimeClass& GetRuntimeClass() const override;

    AB_AlbumDoc(); // Needs the shell of album_shell.h.
    ~AB_AlbumDoc() override;

    // The document of an album's key `ad_`. Anything else throws.
    static AB_AlbumDoc& FromHandle(const ici::Value& handle);

    // NULL before the first album. New, open and Undo(true) put another structure here.
    const ici::Value& album() const { return album_.get(); }
    // There while an album is, and replaced with it.
    ASG_Orchestrator* settings() const { return settings_.get(); }
    std::shared_ptr<platform::Object> GetAutomationObject() const; // An IAlbumist.

    // ---- Albums come and go. One that cannot be made or read leaves the open one as it is.

    bool OnNewDocument() override;
    bool OnOpenDocument(std::string_view path) override;
    void DeleteContents() override;
    bool CanCloseFrame(platform::CFrameWnd& frame) override;
    // Places photos whose size has arrived, a page or two at a time. True asks for another call.
    virtual bool OnIdle();
    void ApplicationActivated(); // Looks for photo files that have changed.

    // ---- The file. It is replaced whole or not at all; a failure has been told.

    bool CanSave();
    bool OnSaveDocument(std::string_view path) override;
    bool DoSave(std::string_view path, bool replace = true) override;
    bool BrowseAlbumFile(std::string& path, bool open);
    bool GetTitleWithoutExtension(std::string& name) const; // False without a title.
    void Export();                                          // Through the wizard.

    // The program may be ended from outside at any moment. True when nothing would be lost;
    // otherwise a copy is kept until the person has decided.
    bool PrepareForEnd();
    void GiveUpQuestions() { nobody_answers_ = true; } // The copy then stays for the next start.

    // ---- Steps and their undoing

    void Checkpoint();
    void RefreshViews();
    // Something was changed and no checkpoint has followed yet.
    bool HasPendingChange() const { return pending_change_; }
    void SetPendingChange() { pending_change_ = true; }

    bool IsUndoAvailable();
    bool IsRedoAvailable();
    // After an exception the album is built anew from the last checkpoint.
    void Undo(bool after_exception = false);
    void Redo();
    int GetUndoIndex();
    bool IsUndoAvailableAfterIndex(int index);
    void DiscardUndosAfterIndex(int index); // What was done since becomes one step.
    void ResetAfterUndo(Item restored_album, bool complete);

    // ---- Adding photos. Their sizes are read by a worker, so they appear a little later.

    // The page counts only for a single photo. Checkpoints.
    void AddPhoto(std::span<const AB_PhotoToAdd> photos, Item page = {}, double x = no_position,
                  double y = no_position);
    void CopyPhoto(Items photos, int count); // Checkpoints.
    bool WaitForImports();                   // False when the person gave up.
    void ReportImportProgress(int total, int done);
    void PhotoFullyDisplayed(Item photo);
    std::string GetStatusMessage(); // Empty when nothing is being added.

    // ---- The clipboard, and dragging

    static bool LogDragAndDrop(const platform::DataObject& data); // Whether it brings photos.
    static bool IsDropAcceptable();                               // The same of the clipboard.
    // An album among the files is opened first. Both checkpoint.
    void DropPhotos(const platform::DataObject& data, Item page = {}, double x = no_position,
                    double y = no_position);
    void OnDropData(Item page = {}); // From the clipboard.
    platform::DataObject BeginPhotoDrag(Items photos);

    // ---- The album as a whole

    bool HasPhotos();
    bool IsModeLayout();
    bool IsModeFixed();
    void RenderError(int gob_identity, std::string_view text);
    void SetCurrentTheme(std::string_view localised_name, bool affects_layout,
                         bool keep_manual_changes); // Checkpoints.
    std::string GetCurrentThemeName();
    std::string GetThemeTextFramePath();

    // ---- Settings. Their scripts never throw: the answer is NULL or false then.

    ici::Root GetPrinterSettings() override;
    ici::Root GetMarginSettings() override;
    ici::Root GetFixedSettings() override;
    ici::Root GetBookletSettings() override;
    ici::Root GetContactSheetSettings() override;
    bool SetPrinterSettings(Item settings) override;
    bool SetMarginSettings(Item settings) override;
    bool SetFixedSettings(Item settings) override;
    bool SetBookletSettings(Item settings) override;
    bool SetContactSheetSettings(Item settings) override;

    ASG_ItemState GetFrontCoverState() override;
    ASG_ItemState GetBackCoverState() override;
    ASG_ItemState GetPageNumberingState() override;
    void SetCovers(ASG_ItemState front, ASG_ItemState back) override;
    void SetPageNumbering(ASG_ItemState state) override;
    void SetBindingChanged(bool changed);
    void UpdateToNewSettings() override;
    void NotePrinterMedia() override;
    void AtcDataHasChanged();
    void CorrectionsHaveArrived(); // Some photos may look different now.
    // Before printing or exporting: waits for the automatic corrections of all photos. False when
    // the person gave up.
    bool PrepareCorrections();
    // Makes a contact sheet of the album, or none, as the program's mode wants it. False when it is
    // of the other kind and somebody has worked at it: then it stays what it is.
    bool SyncIndexPrintMode();

    // ---- Printing

    void PrintersChanged(); // Some have come or gone.
    bool CanPrint();        // There is a page.
    bool CanPrintNow();
    // Before printing or exporting: names the files that cannot be read, if there are any, and
    // asks whether to go on with grey boxes in their places.
    bool ConfirmMissingPhotos();
    // True when all jobs were handed over; a failure has been told.
    bool Print();
    bool IsPrinting();
    void SetPrinting(bool queued) { printing_ = queued; }
    struct PrintResult {
        std::string file;    // What the last job became; empty when it went to a printer.
        bool failed = false; // Of any job. The person has been told.
    };
    PrintResult& print_result() { return print_result_; } // Of the last print, as far as it is.
    AlbumPrintQueue& print_client() const { return *print_client_; }
    int GetNumPrintablePages();
    ici::Root GetPrintScriptGobForPageIndex(int index);
    ici::Root GetFixedPerforations();
    RC_Ptr<PRT_RenderMap> GetRenderMap();
    void ApplyPerforationOffset(UT_Matrix& matrix);

    // ---- Pages

    ici::Root GetPages();
    ici::Root PagePhotos(Item page); // Those that have their place, the front one first.
    ici::Root PageGetTextAndArt(Item page);
    std::string PageName(Item page, bool short_name);
    int PageGetLayoutNumber(Item page);
    int PageGetUseAssisted(Item page);
    bool PageIsAssisted(Item page);
    double PageGetPhotoSizeFactor(Item page);
    bool PageIsFrontOrBackCover(Item page);
    bool PageIsFrontCover(Item page);
    bool PageIsBackCover(Item page);
    ici::Root PageGetBackgroundScriptGob(Item page);
    RC_Ptr<O_Gob> PageGetBackgroundGob(Item page);

    void InsertPage(Item before = {});
    void PageRemove(Item page);
    void MovePage(Item page, Item before);
    // The layout that the first page has already gives its next variation. Both checkpoint.
    void SetPagesLayout(Items pages, int layout);
    void SetPageLayout(Item page, int layout);
    void SetPagesPhotoSizeFactor(Items pages, double factor); // Checkpoints.
    void SetPageAssisted(Item page, bool assisted);
    // Asks how many photos each page from this one on shall have. Checkpoints.
    void CascadeFixedNumber(Item first_page = {});

    // ---- Photos

    std::string PhotoGetImagePath(Item photo);
    int PhotoGetAreaInPixels(Item photo);
    ici::Root PhotoGetInfo(Item photo);
    ici::Root PhotoGetPhotoViewInfo(Item photo);
    ici::Root PhotoGetTextAndArt(Item photo);
    ici::Root PhotoGetScriptGob(Item photo);
    RC_Ptr<O_Gob> PhotoGetGob(Item photo);
    UT_Rect GetMaximumSize(Item item); // Of a photo, a text or clip art.

    void PhotoRemove(Item photo);
    void RaisePhoto(Item photo); // When another one lies over it.
    // `in_place` mirrors it where it lies on the page, turned or not.
    void PhotoFlipTopBottom(Item photo, bool in_place);
    void PhotoFlipLeftRight(Item photo, bool in_place);
    void PhotoFixRotation(Item photo, double angle);
    void PhotoUnlockPosition(Item photo); // Leaves a pending change.
    void PhotoUserTransform(Item photo, const UT_Matrix& matrix, bool translated, bool scaled,
                            bool rotated, Item to_page = {});
    // Both checkpoint.
    void PhotoSetCropBounds(Item photo, double xmin, double ymin, double xmax, double ymax);
    void PhotoRemoveCropBounds(Item photo);

    double PhotoGetColour(Item photo);
    double PhotoGetBrightness(Item photo);
    double PhotoGetContrast(Item photo);
    bool PhotoGetAutoCorrect(Item photo);
    void PhotoSetColour(Item photo, double value, bool checkpoint);
    void PhotoSetBrightness(Item photo, double value, bool checkpoint);
    void PhotoSetContrast(Item photo, double value, bool checkpoint);
    void PhotoSetAutoCorrect(Item photo, bool on, bool checkpoint);
    // Both checkpoint.
    void PhotoSetAdjustmentsOnPage(Item photo, const PhotoAdjustments& adjustments);
    void PhotoSetAdjustmentsInAlbum(Item photo, const PhotoAdjustments& adjustments);

    // A photo that is on no page, for the artwork tools.
    ici::Root NewPhotoStruct(std::string_view path, double width_pixels, double height_pixels,
                             double width_mm, double height_mm);
    void EditPhotoExternally(Item photo);

    // ---- Texts and clip art. Their parent is a page or a photo; none is the first page.

    ici::Root CreateTextObject(Item parent, double x = no_position, double y = no_position);
    // Both checkpoint. The second answers an array.
    ici::Root CreateClipartObject(Item parent, double x, double y, const ArtChoice& art);
    ici::Root AddClipartToItems(Items parents, const ArtChoice& art);

    double TextArtGetRotation(Item item);
    ici::Root TextArtGetScriptGob(Item item);
    RC_Ptr<O_Gob> TextArtGetGob(Item item);
    ici::Root TextArtGetUnitSquareMatrix(Item item);
    ici::Root TextArtGetHotspot(Item item);
    void TextArtRemove(Item item);
    void TextArtUnrotate(Item item);
    void TextArtUserTransform(Item item, const UT_Matrix& matrix, bool translated, bool scaled,
                              bool rotated, Item to_parent = {});
    void ClipartFlipTopBottom(Item item);
    void ClipartFlipLeftRight(Item item);
    AlbumTextInfo TextGetTextInfo(Item text);
    void TextSetText(Item text, const AlbumTextEdit& edit); // Leaves a pending change.

    // ---- Artwork. `effects` are the parameters of its decorative effects.

    void SetPageBorders(const ArtChoice& art, Items pages, Item effects = {});
    void SetPhotoFrames(const ArtChoice& art, Items photos, Item effects = {});
    void SetTextFrames(const ArtChoice& art, Items texts, Item effects = {});
    void SetClipartArt(const ArtChoice& art, Items clipart, Item effects = {});
    RC_Ptr<O_Gob> GetTextFrameGob(std::string_view art_path);

    // ---- Page descriptions for the composition library

    // [xmin, ymin, xmax, ymax, text]; none after a failure, which has been told.
    std::optional<ici::Root> GetUnreshapedArtScript(const ArtChoice& art, ArtKind kind,
                                                    Item effects = {});
    ici::Root ClipartToImageScript(const ArtChoice& art, std::string_view image_path,
                                   double resolution);
    std::string GetAlbumScriptForRender(double resolution, std::string_view file_name,
                                        Item only_page = {});
    std::string GetPhotoScriptForRender(double pixel_budget, std::string_view file_name,
                                        Item photo);
    UT_Rect GetAlbumRenderBounds();

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnFileOpen();
    void OnSave(uint32_t command);
    void OnUndo() { Undo(); }
    void OnPaste() { OnDropData(); }
    void OnAddPhotos();
    void OnStopAdding();
    void OnPhotosPerPage() { CascadeFixedNumber(); }
    void OnStopPrinting();
    void OnArtworkCommand(uint32_t command);
    void OnUpdateCommandState(platform::CCmdUI& state);
    bool CanDo(uint32_t command);

    struct Arrival;
    bool ReplaceAlbum(const Arrival& arrival);
    bool AskBeforeClosing(platform::CFrameWnd& frame);
    bool PrepareAlbum(const Arrival& arrival, ici::Root& album,
                      std::unique_ptr<ASG_Orchestrator>& settings);
    std::unique_ptr<ASG_Orchestrator> MakeSettings();
    bool IsOfWantedKind() const;
    void TakeWantedKind();
    std::string ProposeFileName(bool replace) const;
    ici::Value ParentOrFirstPage(Item parent);

    ici::Root handle_;
    ici::Root album_;
    // What was chosen last. The album takes it together with its pages, in UpdateToNewSettings.
    ASG_ItemState front_cover_ = ASG_ItemState::none;
    ASG_ItemState back_cover_ = ASG_ItemState::none;
    ASG_ItemState page_numbering_ = ASG_ItemState::none;
    std::unique_ptr<ASG_Orchestrator> settings_;
    std::unique_ptr<AlbumPrintQueue> print_client_;
    std::unique_ptr<platform::ApplicationLock> application_lock_;
    RC_Ptr<UT_ProgressClient> import_progress_; // While WaitForImports shows its dialog.
    bool printing_ = false;                     // Jobs were left in the print server's queue.
    PrintResult print_result_;
    bool pending_change_ = false;
    AB_KeptCopy kept_copy_;
    bool nobody_answers_ = false;
};

// The document in the main window; null when there is none.
AB_AlbumDoc* GetActiveAlbumDoc();
