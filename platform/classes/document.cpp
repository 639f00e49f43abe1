#include "platform/classes/document.h"

#include <algorithm>

#include "platform/base/path.h"
#include "platform/classes/application.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/document_template.h"
#include "platform/classes/frame_window.h"
#include "platform/classes/view.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"

namespace platform {

const MessageMap& CDocument::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&CDocument::OnFileClose>(ID_FILE_CLOSE),
        OnCommand<&CDocument::OnFileSave>(ID_FILE_SAVE),
        OnCommand<&CDocument::OnFileSaveAs>(ID_FILE_SAVE_AS),
    };
    static const MessageMap map = {entries, &CCmdTarget::GetMessageMap()};
    return map;
}

CDocument::~CDocument() {
    for (CView* view : views_)
        view->document_ = nullptr;
}

void CDocument::SetTitle(std::string_view title) {
    title_ = title;
    for (const CView* view : views_)
        if (CFrameWnd* frame = CFrameWnd::Around(*view))
            frame->OnUpdateFrameTitle(true);
}

void CDocument::SetPathName(std::string_view path, bool add_to_recent_files) {
    path_name_ = path;
    SetTitle(DisplayPath(PathStripPath(path)));
    if (CWinApp* application = CWinApp::Get(); application && add_to_recent_files)
        application->AddToRecentFileList(path);
}

void CDocument::AddView(CView& view) {
    views_.push_back(&view);
    view.document_ = this;
}

void CDocument::RemoveView(CView& view) {
    std::erase(views_, &view);
    view.document_ = nullptr;
}

void CDocument::UpdateAllViews(CView* sender, LParam hint, CObject* hint_object) {
    for (CView* view : std::vector(views_))
        if (view != sender)
            view->OnUpdate(sender, hint, hint_object);
}

bool CDocument::OnNewDocument() {
    DeleteContents();
    path_name_.clear();
    SetModifiedFlag(false);
    return true;
}

bool CDocument::OnOpenDocument(std::string_view) {
    DeleteContents();
    SetModifiedFlag(false);
    return true;
}

bool CDocument::OnSaveDocument(std::string_view) {
    SetModifiedFlag(false);
    return true;
}

void CDocument::OnCloseDocument() {
    for (const CView* view : std::vector(views_))
        if (std::find(views_.begin(), views_.end(), view) != views_.end())
            if (const CFrameWnd* frame = CFrameWnd::Around(*view))
                DestroyWindow(*frame);
    DeleteContents();
    if (template_)
        template_->EndDocument(*this);
}

bool CDocument::SaveModified() {
    if (!IsModified())
        return true;
    const std::string shown = path_name_.empty() ? title_ : DisplayPath(path_name_);
    const MessageValue values[] = {std::string_view(shown)};
    switch (AfxMessageBox(FormatStandardText(text_save_changes, values), MB_YESNOCANCEL)) {
    case IDYES:
        return DoFileSave();
    case IDNO:
        return true;
    default:
        return false;
    }
}

bool CDocument::CanCloseFrame(CFrameWnd& frame) {
    // Only the last frame takes the document with it.
    for (const CView* view : views_)
        if (CFrameWnd::Around(*view) != &frame)
            return true;
    return SaveModified();
}

bool CDocument::DoFileSave() {
    return DoSave(path_name_);
}

bool CDocument::DoSave(std::string_view path, bool replace) {
    std::string chosen(path);
    if (chosen.empty()) {
        chosen = path_name_;
        if (chosen.empty() && replace)
            chosen = title_.substr(0, title_.find_first_of(" #%;/\\"));
        CWinApp* application = CWinApp::Get();
        if (!application || !application->PromptFileName(chosen, false, template_))
            return false;
    }
    const CWaitCursor wait;
    if (!OnSaveDocument(chosen))
        return false;
    if (replace)
        SetPathName(chosen);
    return true;
}

void CDocument::OnFileClose() {
    if (SaveModified())
        OnCloseDocument();
}

bool CDocument::OnCmdMsg(const CommandMessage& command) {
    return CCmdTarget::OnCmdMsg(command) || (template_ && template_->OnCmdMsg(command));
}

} // namespace platform
