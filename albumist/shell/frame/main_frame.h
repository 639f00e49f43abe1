// The program's main window: the album in two views, one above the other, and the status line. The
// frame with the control panel derives from it.
#pragma once

#include "albumist/gob/render/manager.h"
#include "albumist/shell/frame/splitter.h"
#include "albumist/toolkit/program_frame.h"
#include "albumist/toolkit/status_bar.h"

class AB_AlbumDoc;
class AB_AlbumView;
class AB_MainView;

class AB_MainFrame : public AB_FrameWnd, public GOD_BusyIndicator {
public:
    static constexpr std::string_view class_name = "AB_MainFrame";
    const platform::RuntimeClass& GetRuntimeClass() const override;

    ~AB_MainFrame() override;

    // The large view; null only while the window is being made or destroyed.
    AB_AlbumView* GetAlbumView() const;
    AB_SplitterWnd& GetSplitter() { return splitter_; }
    AB_AlbumDoc& GetActiveAlbumDoc() const; // Throws when there is none.
    // The window of the album's photo editor, while one is open.
    platform::CFrameWnd* GetPhotoEditFrame() const;

    void RefreshAlbumViews(); // And the control panel.
    void RepaintAll();
    bool ShowPageRow(bool show); // Whether it is shown: it may find no room.

    // ---- The status line and the title

    void AlbumStatusChanged();
    void SetStatusOverride(std::string_view text); // Stands until an empty one comes.
    void SetBackgroundBusy(bool busy) override;
    bool IsBusy() const { return busy_; }
    void OnUpdateFrameTitle(bool add_to_title) override;

    // ---- What a control panel has to follow

    virtual void RefreshSettings() {}     // Another album came, or a step was undone.
    virtual void UpdateControls() {}      // The album or its print jobs changed.
    virtual void RefreshLayoutsPopup() {} // Photos were dropped.
    virtual void OfferPrinters() {}       // The album's printer is away.
    virtual void CommitPendingText() {} // Which waits for a moment, also after its field was left.
    // The album is about to be saved or left, perhaps without a command: by closing the window, by
    // a dropped album or by another program. Whatever was typed and not left yet is taken over.
    // False when it cannot be, which the person has been told: then nothing goes on.
    virtual bool CommitTyping() { return true; }

    void InitialUpdateFrame(platform::CDocument& document, bool visible) override;
    bool PreTranslateMessage(platform::Message& message) override;

protected:
    void PreCreateWindow(platform::WindowCreation& creation) override;
    bool OnCreateClient(platform::CreateStruct& creation,
                        platform::CCreateContext* context) override;

    const platform::MessageMap& GetMessageMap() const override;
    int OnCreate(platform::CreateStruct& creation);
    void OnClose();
    bool OnQueryEndSession();
    void OnEndSession();
    void OnDestroy();
    void OnSize(uint32_t kind, int width, int height);
    void OnExitSizeMove();

private:
    static constexpr int usual_page_row = 105;

    void OnGetMinMaxInfo(platform::MinMaxInfo& limits);
    void OnActivateApp(bool active);
    void OnTimer(uintptr_t id);
    bool OnSetCursor();
    platform::LResult OnSetMessageString(platform::WParam id, platform::LParam text);
    void OnPageRow();
    void OnUpdatePageRow(platform::CCmdUI& state);
    void OnColumns(uint32_t command);
    void OnUpdateColumns(platform::CCmdUI& state);

    AB_AlbumDoc* FindAlbumDoc() const;
    AB_MainView* GetMainView() const;
    int PageRowHeight() const;

    VQK_StatusBar status_bar_;
    AB_SplitterWnd splitter_;
    std::string status_text_;
    std::string status_override_;
    bool busy_ = false;
    int saved_page_row_ = usual_page_row;
};

AB_MainFrame* GetMainFrame(); // Null while the program has none.
