// An effect as its file holds it: a name, a thumbnail and the layers. The file's elements are
// described in the README.
#pragma once

#include <memory>
#include <span>
#include <string>

#include "albumist/LustraEffects/Lfx/layer.h"

class LFX_LineSource;

struct LFX_EffectInfo {
    double version = 1;
    std::string name = "Untitled";
    int isfont = 0; // The effect was made for text.
    std::string animation = "none";
    double duration = 0;
};

// Its picture is the thumbnail. Until it has a layer set, all that needs one answers false or null.
class LFX_EffectDocument : public LFX_PreviewHolder {
public:
    std::unique_ptr<LFX_EffectDocument> Clone() const; // Without the information.
    void ResetInfo() { info = {}; }

    bool EnsureLayerSet(); // Whether it had to make one.
    LFX_LayerSet* GetLayerSet() const { return layers_.get(); }
    int GetLayerCount() const { return layers_ ? layers_->GetLayerCount() : -1; }
    void AppendLayersOf(const LFX_EffectDocument& other);

    // These add the layers that can be read, and fail when there is none or the XML is damaged.
    // Pictures are looked for in the folder, or in the library's when none is given. A file that
    // cannot be opened raises no error.
    bool ReadFile(const std::string& file, std::string_view folder = {});
    bool ReadStream(std::span<const std::string> lines, std::string_view folder = {});
    // These read only the thumbnail.
    bool ReadOwnFile();
    bool ReadStreamNoFolder(std::span<const std::string> lines);
    bool WriteFile(const std::string& file) const;
    std::string FileText() const;

    // Generates and renders the thumbnail on the render thread, whose notification window then gets
    // LFX_WM_THUMBNAIL, unless another thumbnail was asked for meanwhile.
    bool MakeThumbnail();
    static void SetChangeHook(LFX_NotifyFunc hook) { LFX_Modules().SetOutlineChangeHook(hook); }

    // See LFX_LayerSet.
    bool RemoveLayers(int start, int end) { return layers_ && layers_->RemoveLayers(start, end); }
    bool MoveLayers(int start, int end, int to) {
        return layers_ && layers_->MoveLayers(start, end, to);
    }
    bool CopyLayers(int start, int end, int to) {
        return layers_ && layers_->CopyLayers(start, end, to);
    }
    bool SetOutline(RC_Ptr<LFX_Outline> outline);
    RC_Ptr<LFX_Outline> GetOutline() const { return layers_ ? layers_->GetOutline() : nullptr; }
    bool SetLayerPicture(int index, std::optional<LFX_RenderedImage> picture) {
        return layers_ && layers_->SetLayerPicture(index, std::move(picture));
    }
    const LFX_RenderedImage* GetLayerPicture(int index) const {
        return layers_ ? layers_->GetLayerPicture(index) : nullptr;
    }
    bool SetLayerText(int index, const RC_Ptr<LFX_TextBuffer>& text) {
        return layers_ && layers_->SetLayerText(index, text);
    }
    RC_Ptr<LFX_TextBuffer> GetLayerScript(int index) const {
        return layers_ ? layers_->GetLayerScript(index) : nullptr;
    }
    bool SetLayerBox(int index, const RC_Ptr<LFX_Box>& box) {
        return layers_ && layers_->SetLayerBox(index, box);
    }
    RC_Ptr<LFX_Box> GetLayerBox(int index) const;

    std::string path; // Of the file that it was last read from.
    LFX_EffectInfo info;

private:
    bool Read(LFX_LineSource source, std::string_view folder, const std::string& source_name);
    bool ReadOnlyThumbnail(LFX_LineSource source);
    bool ReadThumbnail(LFX_XmlReader& reader);

    std::unique_ptr<LFX_LayerSet> layers_;
};
