#include "platform/classes/document_template.h"

#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/exception.h"
#include "platform/classes/frame_window.h"
#include "platform/classes/thread.h"
#include "platform/classes/view.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"

namespace platform {

std::string CDocTemplate::GetDocString(DocString which) const {
    std::string texts = LoadText(id_);
    for (int i = 0; i < static_cast<int>(which); i++) {
        const size_t end = texts.find('\n');
        texts.erase(0, end == std::string::npos ? end : end + 1);
    }
    return texts.substr(0, texts.find('\n'));
}

bool CDocTemplate::MatchesName(std::string_view path) const {
    const std::string extension = GetDocString(DocString::filter_extension);
    return !extension.empty() && EqualNoCase(PathFindExtension(path), extension);
}

std::unique_ptr<CDocument> CDocTemplate::CreateNewDocument() {
    std::unique_ptr<CDocument> document = CreateObject<CDocument>(document_class_);
    if (document)
        document->template_ = this;
    return document;
}

CFrameWnd* CDocTemplate::CreateNewFrame(CDocument& document) {
    CCreateContext context = {.new_view_class = &view_class_, .current_document = &document};
    std::unique_ptr<CFrameWnd> frame = CreateObject<CFrameWnd>(frame_class_);
    if (!frame || !frame->LoadFrame(id_, default_frame_style, 0, &context))
        return nullptr;
    CFrameWnd* made = frame.get();
    CWnd::GiveToWindow(std::move(frame));
    return made;
}

void CDocTemplate::InitialUpdateFrame(CFrameWnd& frame, CDocument* document, bool visible) {
    frame.InitialUpdateFrame(document, visible);
}

void CDocTemplate::SetDefaultTitle(CDocument& document) const {
    const std::string name = GetDocString(DocString::document_name);
    document.SetTitle(name.empty() ? LoadStandardText(text_untitled) : name);
}

// ---- One document

CSingleDocTemplate::~CSingleDocTemplate() = default;

std::vector<CDocument*> CSingleDocTemplate::documents() const {
    return document_ ? std::vector{document_.get()} : std::vector<CDocument*>();
}

CDocument* CSingleDocTemplate::FindOpen(std::string_view path) const {
    return document_ && document_->path_name() == path ? document_.get() : nullptr;
}

void CSingleDocTemplate::EndDocument(CDocument& document) {
    if (document_.get() == &document)
        document_.reset();
}

// When a file cannot be read and the old contents are gone, an empty document takes their place.
bool CSingleDocTemplate::FillDocument(CDocument& document, std::string_view path, bool is_new) {
    if (path.empty()) {
        SetDefaultTitle(document);
        return document.OnNewDocument();
    }
    const CWaitCursor wait;
    const bool was_modified = document.IsModified();
    document.SetModifiedFlag(false); // To see whether the attempt touched it.
    if (document.OnOpenDocument(path)) {
        document.SetPathName(path);
        return true;
    }
    if (is_new)
        return false;
    if (!document.IsModified()) {
        document.SetModifiedFlag(was_modified);
    } else {
        SetDefaultTitle(document);
        document.OnNewDocument();
    }
    return false;
}

CDocument* CSingleDocTemplate::OpenDocumentFile(std::string_view path, bool visible) {
    const bool is_new = !document_;
    if (!is_new && !document_->SaveModified())
        return nullptr;
    CFrameWnd* frame = nullptr;
    if (is_new) {
        document_ = CreateNewDocument();
        frame = document_ ? CreateNewFrame(*document_) : nullptr;
        if (!frame) {
            document_.reset();
            throw CResourceException();
        }
    } else if (!document_->views().empty()) {
        frame = CFrameWnd::Around(*document_->views().front());
    }
    if (!FillDocument(*document_, path, is_new)) {
        if (is_new) {
            DestroyWindow(*frame);
            document_.reset();
        }
        return nullptr;
    }
    CWinThread& thread = CWinThread::Current();
    if (is_new && !thread.main_window())
        thread.SetMainWindow(frame);
    if (frame)
        InitialUpdateFrame(*frame, document_.get(), visible);
    return document_.get();
}

} // namespace platform
