// A drawable whose path is a list of edges. Nearly all artwork is made of these.
//
// Each use of an artwork is a copy of its tree, so copies share their edges until one changes.
#pragma once

#include <memory>
#include <vector>

#include "albumist/gob/drawable_gob.h"

class O_ShapeGob : public O_DrawableGob {
public:
    static RC_Ptr<O_ShapeGob> Create() { return RC_Make<O_ShapeGob>(); }
    static RC_Ptr<O_ShapeGob> FromScript(const ici::Value& structure, O_KitReader& reader);
    // Filled with black, the way that the outlines of letters are filled.
    static RC_Ptr<O_ShapeGob> Silhouette(std::span<const O_Edge> edges);

    void AddEdge(O_Edge edge);

    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_ShapeGob>(*this); }
    size_t MemorySize() const override;
    UT_Rect GetShapeBounds(const UT_Matrix& matrix) const override;
    std::span<const O_Edge> GetEdges() const override { return *edges_; }
    bool EmitPath(O_GCCallCache& out, O_Slot slot) const override;

protected:
    void Transform(const UT_Matrix& matrix) override;
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) override;
    void Reshape(double t) override;
    O_ReshapeMapFuncBounds GetReshapeBounds() const override;

private:
    std::vector<O_Edge>& OwnEdges(); // For changing them.

    std::shared_ptr<std::vector<O_Edge>> edges_ = std::make_shared<std::vector<O_Edge>>();
};
