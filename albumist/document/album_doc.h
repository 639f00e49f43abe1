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
#include "platform/classes/document.h"

class AB_AlbumItems;
class AB_AlbumPages;
class AB_AlbumPhotos;
class AB_AlbumPrinting;
class AB_AlbumSettings;
class ASG_Orchestrator;
class UT_ProgressClient;
namespace platform {
class ApplicationLock;
class Object;
struct DataObject;
} // namespace platform

// Comes with an update of the views when some photos look different, and nothing else has changed.
struct AB_NewLooks : platform::CObject {
    ici::Root photos;
};

class AB_AlbumDoc : public platform::CDocument {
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
    // Places photos whose size has arrived, a few pages at a time. True asks for another call.
    virtual bool OnIdle();
    void ApplicationActivated(); // Looks for photo files that have changed.
    void LookForMissingPhotos();

    // ---- The file. It is replaced whole or not at all; a failure has been told.

    bool CanSave();
    // Whether this is the album's own file, and somebody else has saved it meanwhile.
    bool IsOutdatedCopyOf(std::string_view path) const;
    bool OnSaveDocument(std::string_view path) override;
    bool DoSave(std::string_view path, bool replace = true) override;
    bool BrowseAlbumFile(std::string& path, bool open);
    bool GetTitleWithoutExtension(std::string& name) const; // False without a title.
    void Export();                                          // Through the wizard.

    // The program may be ended from outside at any moment. True when nothing would be lost;
    // otherwise a copy is kept until the person has decided.
    bool PrepareForEnd();
    void GiveUpQuestions() { nobody_answers_ = true; } // The copy then stays for the next start.

    // ---- By subject, each with a header of its own

    AB_AlbumSettings& stored_settings() const { return *stored_settings_; }
    AB_AlbumPages& pages() const { return *pages_; }
    AB_AlbumPhotos& photos() const { return *photos_; }
    AB_AlbumItems& items() const { return *items_; } // Texts, clip art and artwork.
    AB_AlbumPrinting& printing() const { return *printing_; }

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
    void ShowOneOf(std::span<const ici::Value> objects); // In each view.

    // ---- Adding photos. Their sizes are read by a worker, so they appear a little later.

    // The page on which so many photos go that are meant for this one; none when there are too many
    // for it, and they go wherever there is room.
    static ici::Root PageForPhotos(Item page, size_t count);
    // The position counts only for a single photo. Checkpoints.
    std::vector<ici::Root> AddPhoto(std::span<const AB_PhotoToAdd> photos, Item page = {},
                                    double x = no_position, double y = no_position);
    void CopyPhoto(Items photos, int count); // Checkpoints.
    bool WaitForImports();                   // False when the person gave up.
    void ReportImportProgress(int total, int done);
    void PhotoFullyDisplayed(Item photo);
    std::string GetStatusMessage(); // Empty when nothing is being added.
    // What there is to say about the step that has just ended, in place of what was said before,
    // also about a printed file. The next step ends it, and so does undoing, saving or another
    // album.
    void SetStepNotice(std::string text);
    const std::string& step_notice() const { return step_notice_; }

    // ---- The clipboard, and dragging

    static bool LogDragAndDrop(const platform::DataObject& data); // Whether it brings photos.
    static bool IsDropAcceptable();                               // The same of the clipboard.
    // An album among the files is opened first. Both checkpoint, and the views go to what is new.
    void DropPhotos(const platform::DataObject& data, Item page = {}, double x = no_position,
                    double y = no_position);
    void OnDropData(Item page = {}); // From the clipboard.
    platform::DataObject BeginPhotoDrag(Items photos);

    // ---- The album as a whole

    bool HasPhotos();
    bool IsModeLayout();
    bool IsModeFixed();
    bool IsArrangedByHand(); // Another kind of album would arrange its photos anew.
    void RenderError(int gob_identity, std::string_view text);
    void PrintersChanged(); // Some have come or gone.
    void AtcDataHasChanged();
    void CorrectionsHaveArrived(); // Some photos may look different now.
    // Before printing or exporting: waits for the automatic corrections of all photos. False when
    // the person gave up.
    bool PrepareCorrections();
    // Makes a contact sheet of the album, or none, as the program's mode wants it. False when it is
    // of the other kind and somebody has worked at it: then it stays what it is.
    bool SyncIndexPrintMode();
    void SetCurrentTheme(std::string_view localised_name, bool affects_layout,
                         bool keep_manual_changes); // Checkpoints.
    std::string GetCurrentThemeName();
    std::string GetThemeTextFramePath();

    // ---- Page descriptions for the composition library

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
    void ShowWhenPlaced(std::vector<ici::Root> photos); // For those that the person adds.
    void ShowNewPhoto();
    void OnPhotosPerPage();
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
    bool IsOwnFile(std::string_view path) const;
    std::optional<bool> ReadWhetherFileHasNews(unsigned title, unsigned text) const;
    bool ConfirmReplacingNews(const std::string& path) const;

    ici::Root handle_;
    ici::Root album_;
    const std::unique_ptr<AB_AlbumSettings> stored_settings_;
    const std::unique_ptr<AB_AlbumPages> pages_;
    const std::unique_ptr<AB_AlbumPhotos> photos_;
    const std::unique_ptr<AB_AlbumItems> items_;
    const std::unique_ptr<AB_AlbumPrinting> printing_;
    std::unique_ptr<ASG_Orchestrator> settings_;
    std::unique_ptr<platform::ApplicationLock> application_lock_;
    RC_Ptr<UT_ProgressClient> import_progress_; // While WaitForImports shows its dialog.
    std::vector<ici::Root> photos_to_show_;     // The views go to the first that gets its place.
    std::string step_notice_;
    bool pending_change_ = false;
    AB_KeptCopy kept_copy_;
    size_t known_contents_ = 0; // Of the album's file, when it was last read or written here.
    size_t saved_contents_ = 0; // Of the file that was written last, which may be another one.
    bool nobody_answers_ = false;
    bool is_asking_ = false; // Before it closes.
};

// The document in the main window; null when there is none.
AB_AlbumDoc* GetActiveAlbumDoc();
