// A kind of document: the classes of the document, its frame and its view, and one number for the
// menu, the accelerators and the texts that belong to it.
//
// The texts stand in one string, each on a line: the title of the frame, the name of a new
// document, the name of the kind in a list, the name of its files for the file dialog, their
// extension with a dot, the id of the file type for the desktop, and that type's name.
#pragma once

#include <memory>
#include <string>

#include "platform/classes/command_target.h"
#include "platform/classes/document.h"

namespace platform {

class CFrameWnd;

enum class DocString {
    window_title,
    document_name,
    file_new_name,
    filter_name,
    filter_extension,
    file_type_id,
    file_type_name
};

// What a window that is being made should know; WM_CREATE carries it.
struct CCreateContext {
    const RuntimeClass* new_view_class = nullptr;
    CDocument* current_document = nullptr;
    CFrameWnd* current_frame = nullptr;
};

class CDocTemplate : public CCmdTarget {
public:
    CDocTemplate(unsigned id, const RuntimeClass& document, const RuntimeClass& frame,
                 const RuntimeClass& view)
        : id_(id), document_class_(document), frame_class_(frame), view_class_(view) {}

    unsigned id() const { return id_; }
    std::string GetDocString(DocString which) const;
    bool MatchesName(std::string_view path) const; // By the extension.

    // An empty path makes a new document. Null when that failed or the person kept the old one.
    virtual CDocument* OpenDocumentFile(std::string_view path, bool visible = true) = 0;
    virtual CDocument* FindOpen(std::string_view path) const = 0;
    virtual std::vector<CDocument*> documents() const = 0;
    virtual void EndDocument(CDocument& document) = 0;

protected:
    std::unique_ptr<CDocument> CreateNewDocument();
    CFrameWnd* CreateNewFrame(CDocument& document);
    void SetDefaultTitle(CDocument& document) const;

private:
    unsigned id_;
    const RuntimeClass& document_class_;
    const RuntimeClass& frame_class_;
    const RuntimeClass& view_class_;
};

// One document at a time, in one frame: the next one takes its place.
class CSingleDocTemplate : public CDocTemplate {
public:
    static constexpr std::string_view class_name = "CSingleDocTemplate";

    using CDocTemplate::CDocTemplate;
    ~CSingleDocTemplate() override;

    CDocument* OpenDocumentFile(std::string_view path, bool visible = true) override;
    CDocument* FindOpen(std::string_view path) const override;
    std::vector<CDocument*> documents() const override;
    void EndDocument(CDocument& document) override;

private:
    bool FillDocument(CDocument& document, std::string_view path);

    std::unique_ptr<CDocument> document_;
};

} // namespace platform
