// What a person works on: it has a title, a file, views that show it, and knows whether it was
// changed.
//
// A document class says how its contents are made, read and written. Its reading and writing throws
// a CException or answers false after telling the person what is wrong.
#pragma once

#include <string>
#include <vector>

#include "platform/base/scoped_value.h"
#include "platform/classes/command_target.h"

namespace platform {

class CDocTemplate;
class CFrameWnd;
class CView;

class CDocument : public CCmdTarget {
public:
    static constexpr std::string_view class_name = "CDocument";

    ~CDocument() override;
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CDocument>(); }

    const std::string& title() const { return title_; }
    virtual void SetTitle(std::string_view title);
    const std::string& path_name() const { return path_name_; } // Empty before it is saved.
    // Also makes the title of the path.
    virtual void SetPathName(std::string_view path, bool add_to_recent_files = true);
    CDocTemplate* document_template() const { return template_; }

    bool IsModified() const { return modified_; }
    void SetModifiedFlag(bool modified = true) { modified_ = modified; }
    // Whatever happens in the scope: after it the document counts as changed if it does so now.
    [[nodiscard]] ScopedValue<bool> KeepModifiedFlag() { return {modified_, modified_}; }

    void AddView(CView& view);
    void RemoveView(CView& view);
    const std::vector<CView*>& views() const { return views_; }
    // What a change means to a view is between the two; the view that made it is left out.
    void UpdateAllViews(CView* sender, LParam hint = 0, CObject* hint_object = nullptr);

    // The contents. A new document and one that is read start with DeleteContents; one that cannot
    // be read leaves the old contents alone.
    virtual bool OnNewDocument();
    virtual bool OnOpenDocument(std::string_view path);
    virtual bool OnSaveDocument(std::string_view path);
    virtual void DeleteContents() {}

    virtual void OnCloseDocument(); // Destroys its frames and ends the document.
    // Asks whether to save a changed document. False: it stays as it is, and open.
    virtual bool SaveModified();
    virtual bool CanCloseFrame(CFrameWnd& frame);
    // Without a path it asks for one. `replace`: the document goes on under this name.
    virtual bool DoSave(std::string_view path, bool replace = true);
    bool DoFileSave();

    bool OnCmdMsg(const CommandMessage& command) override;

protected:
    const MessageMap& GetMessageMap() const override;
    void OnFileClose();
    void OnFileSave() { DoFileSave(); }
    void OnFileSaveAs() { DoSave({}); }

private:
    friend class CDocTemplate;

    std::string title_;
    std::string path_name_;
    bool modified_ = false;
    CDocTemplate* template_ = nullptr;
    std::vector<CView*> views_;
};

} // namespace platform
