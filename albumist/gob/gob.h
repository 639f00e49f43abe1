// A graphic object, "gob" for short: one node in the tree of a piece of artwork, be it a photo, a
// text, a border or a frame. A gob knows its bounds, can be moved, recoloured and reshaped, and
// writes itself as page text, which the composition library turns into pixels.
//
//     RC_Ptr<O_Gob> frame = O_Gob::FromScript(kit, kit, path);
//     frame->TransformAndNotify(UT_Matrix::Translation(20, 30));
//     std::string page = frame->GenerateScript()->GetText();
//
// A parent counts its children; a child has a plain pointer back, along which it tells of changes.
// Every change but a move drops the render tags from there up to the root (god_tag.h). Gobs live on
// the program's thread, and scripts hold them as handles (natives.h). Failures are O_GobException.
#pragma once

#include <bitset>
#include <memory>
#include <string_view>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/script_handle.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/colour.h"
#include "albumist/gob/geometry/reshape.h"
#include "albumist/gob/slot.h"

class O_ArtGob;
class O_ClipartGob;
class O_CompositeGob;
class O_GCCallCache;
class O_GodTag;
class O_KitReader;
class O_PageBorderGob;
class O_PhotoFrameGob;
class O_TextFrameGob;

// What the designer of an artwork said about one of its nodes.
struct O_ArtSettings {
    enum class Recolouring { inherit, always, never, count };
    enum Role {
        bounding_box,
        thumb_region,
        hotspot,
        autolayout_area,
        user_photo,
        user_text,
        lustra_node,
        role_count,
    };

    static O_ArtSettings FromScript(const ici::Value& settings); // NULL says nothing.

    O_ReshapeSettings reshape;
    Recolouring recolouring = Recolouring::inherit;
    std::bitset<role_count> roles;
};

class O_Gob : public ICI_Handle {
public:
    // The tree that a structure of a kit describes. File names in it move from where the kit was
    // written, the document's "fname", to `path`, where it is now.
    static RC_Ptr<O_Gob> FromScript(const ici::Value& structure, const ici::Value& document,
                                    const ici::Value& path, O_CompositeGob* parent = nullptr);
    ~O_Gob() override;

    // ---- The tree

    virtual RC_Ptr<O_Gob> Clone() const = 0; // With all below it, and without a parent.
    RC_Ptr<O_Gob> CloneFor(O_CompositeGob* parent) const;
    ici::Value DeepCopy() override;
    // Of the tree with its page texts. What copies share counts for each: they soon part.
    size_t MemorySize() const override;

    O_CompositeGob* parent() const { return parent_; }
    void SetParent(O_CompositeGob* parent) { parent_ = parent; }
    void RemoveFromParent();
    // The new gob takes over the old one's place and art settings.
    static void ReplaceInParent(O_Gob* old_gob, O_Gob* new_gob);

    // The first artwork of a kind in this tree, or none.
    virtual O_PageBorderGob* FindPageBorder() { return nullptr; }
    virtual O_PhotoFrameGob* FindPhotoFrame() { return nullptr; }
    virtual O_TextFrameGob* FindTextFrame() { return nullptr; }
    virtual O_ClipartGob* FindClipart() { return nullptr; }

    const O_ArtSettings& settings() const { return settings_; }
    void SetArtSettings(const O_ArtSettings& settings) { settings_ = settings; }
    // Declares every node of this tree that has a role to the artwork, or takes that back.
    virtual void ReportSpecialNodes(O_ArtGob& artwork, bool declare);

    // ---- Geometry and change. A quiet change leaves it to the caller to tell the parent.

    virtual UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const = 0;
    virtual UT_Rect GetBounds() const { return GetBoundsUnder({}); }
    // For a picture of it: with room for what decorative effects draw beyond their shapes. That is
    // known once the page text has been generated.
    UT_Rect GetDrawnBounds() const;
    void TransformAndNotify(const UT_Matrix& matrix, bool quiet = false);
    // Colours change where `apply` holds, unless a node's own setting says otherwise.
    void ApplyColourDiff(const O_ColourDiff& difference, bool apply, bool quiet = false);
    virtual void Invalidate();

    // ---- Reshaping (reshape.h): prepare, then reshape once or ask for the bounds.

    void PrepareReshapeWithSettings(const UT_Rect& rect, O_ReshapeRules inherited);
    void ReshapeWithSettings(double t);
    virtual O_ReshapeMapFuncBounds GetReshapeMapBounds() const;

    // ---- Pictures

    void EnsureGodTag();
    RC_Ptr<O_GodTag> GetGodTag();
    bool HasGodTag() const { return static_cast<bool>(tag_); }
    // Tells the albums that the tree which this gob belongs to could not be rendered.
    void ReportRenderError(std::string_view text);

    // Page text that gives the tree's drawing to the variable `result`: in place of what that held
    // when `opaque`, else on top of it. With `embed_files` it carries its picture files along.
    RC_Ptr<UT_StringBuffer> GenerateScript(bool opaque = true, bool embed_files = false,
                                           std::string_view result = "page") const;
    // Appends text that leaves the drawing in `slot`. The slots above it are free for use.
    virtual void EmitScript(O_GCCallCache& out, O_Slot slot) const = 0;

protected:
    O_Gob();
    O_Gob(const O_Gob& other);

    // What each kind does with its own parts; the functions above add settings and notices.
    virtual void Transform(const UT_Matrix& matrix) = 0;
    virtual void ApplyColourDiffToParts(const O_ColourDiff& difference, bool apply) = 0;
    virtual void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) = 0;
    virtual void Reshape(double t) = 0;
    virtual O_ReshapeMapFuncBounds GetReshapeBounds() const = 0;

    void DropGodTag();
    void MoveGodTag(const UT_Matrix& matrix);
    static void EmbedFile(O_GCCallCache& out, std::string_view name);

private:
    O_CompositeGob* parent_ = nullptr;
    RC_Ptr<O_GodTag> tag_;
    O_ArtSettings settings_;
    std::unique_ptr<O_ReshapeableBox> rigid_box_; // Of a gob that is reshaped as a whole.
};
