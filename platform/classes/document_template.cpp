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

bool CSingleDocTemplate::FillDocument(CDocument& document, std::string_view path) {
    if (path.empty()) {
        SetDefaultTitle(document);
        return document.OnNewDocument();
    }
    const CWaitCursor wait;
    if (!document.OnOpenDocument(path))
        return false;
    document.SetPathName(path);
    return true;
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
    if (!FillDocument(*document_, path)) {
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
        frame->InitialUpdateFrame(*document_, visible);
    return document_.get();
}

} // namespace platform
