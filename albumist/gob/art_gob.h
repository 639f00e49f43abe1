// An artwork: a group that a person can choose by its name, perhaps recolour, and that has special
// nodes. Those are parts that mean something to the program: what counts as the artwork's bounds,
// what its thumbnail shows, where the photo or the text goes, what gets the decorative effect.
//
// An artwork is read from its kit and prepared once; each use of it is a copy.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "albumist/gob/drawable_gob.h"
#include "albumist/gob/group_gob.h"
#include "albumist/gob/services.h"

// The one node of an artwork that has a certain role. A copy of the artwork looks for its own.
class O_SpecialNode {
public:
    O_SpecialNode() = default;
    O_SpecialNode(const O_SpecialNode&) {}

    O_Gob* get() const { return node_; }
    O_Gob& Or(O_Gob& otherwise) const { return node_ ? *node_ : otherwise; }
    const O_Gob& Or(const O_Gob& otherwise) const { return node_ ? *node_ : otherwise; }
    // `refusal` is the error for a second node.
    void Declare(const O_Gob& artwork, O_Gob& node, bool declare, const char* refusal);

private:
    O_Gob* node_ = nullptr;
    RC_Ptr<O_Gob> kept_; // The same, unless it is the artwork itself.
};

class O_ArtGob : public O_GroupGob {
public:
    // Of the kind that the art settings name, and still without children.
    static RC_Ptr<O_GroupGob> FromScript(const ici::Value& settings, O_KitReader& reader);
    // Finds and checks the special nodes.
    virtual void PrepareForUse();

    const std::string& name() const { return facts_->name; }
    const std::string& group() const { return facts_->group; }

    bool IsRecolourable() const { return facts_->recolourable; }
    const O_LabColour& GetBaseColour() const { return base_colour_; }
    const std::vector<O_LabColour>& GetRecommendedColours() const { return facts_->recommended; }
    bool RecolourToBase(const O_LabColour& colour); // False when it is not recolourable.

    // Each of these is the bounds of the whole where the artwork says nothing else.
    UT_Rect GetArtworkBounds(const UT_Matrix& matrix) const;
    O_ReshapeMapFuncBounds GetArtworkReshapeBounds() const;
    UT_Rect GetHotspotBounds(const UT_Matrix& matrix) const;
    UT_Rect GetThumbRect() const;
    UT_Rect GetDefaultRect() const;
    // The artwork's bounds as they were turned along with it: the matrix of a unit square.
    UT_Matrix GetArtworkUsqmx(const UT_Matrix& matrix) const;
    // The same of the part of them in which anything is drawn.
    UT_Matrix GetDrawnUsqmx() const;

    void SetLustraParameters(RC_Ptr<const O_EffectLayers> layers);

    // Nodes report their roles here, or take them back. The virtual ones are each for one kind.
    void DeclareBoundingBox(O_Gob& node, bool declare);
    void DeclareThumbRegion(O_Gob& node, bool declare);
    void DeclareHotspot(O_Gob& node, bool declare);
    virtual void DeclareAutolayoutArea(O_Gob& node, bool declare);
    virtual void DeclareUserPhoto(O_Gob& node, bool declare);
    virtual void DeclareUserText(O_Gob& node, bool declare);
    void DeclareLustraNode(O_Gob& node, bool declare);

protected:
    template <class Kind>
    static RC_Ptr<O_Gob> CloneArtwork(const Kind& artwork) {
        const RC_Ptr<Kind> copy = RC_Make<Kind>(artwork);
        copy->RedeclareSpecialNodes();
        return copy;
    }

    void Transform(const UT_Matrix& matrix) override;
    virtual void CollectSpecialNodes();
    virtual void CheckSpecialNodes() const {}
    void RedeclareSpecialNodes();
    void ReplaceSpecialNode(RC_Ptr<O_Gob> old_node, RC_Ptr<O_Gob> new_node);
    O_Gob& BoundingBox() { return bounding_box_.Or(*this); }

private:
    // What the kit says, which all copies share.
    struct Facts {
        std::string name;
        std::string group;
        bool recolourable = false;
        std::vector<O_LabColour> recommended;
        std::optional<std::string> lustra_file;
        std::optional<UT_Rect> default_rect;
    };

    void ReadArtSettings(const ici::Value& settings, O_KitReader& reader);

    std::shared_ptr<const Facts> facts_ = std::make_shared<Facts>();
    O_LabColour base_colour_;
    RC_Ptr<const O_EffectLayers> lustra_parameters_;
    O_SpecialNode bounding_box_, thumb_region_, hotspot_;
    std::vector<RC_Ptr<O_DrawableGob>> lustra_nodes_;
    std::optional<UT_Rect> thumb_rect_;
    UT_Matrix matrix_; // All that it was transformed by.
};

class O_ClipartGob : public O_ArtGob {
public:
    RC_Ptr<O_Gob> Clone() const override { return CloneArtwork(*this); }
    O_ClipartGob* FindClipart() override { return this; }
};
