// An outline as points at even steps, with its corners kept exactly, for what is traced along it.
#pragma once

#include <vector>

#include "albumist/LustraEffects/Lfx/geometry/polygon.h"

struct LFX_ListVertex {
    LFX_Point point;
    bool free = false; // Not a corner of the outline.
    int index = 0;
    double turning_angle = 0; // From the way back to the way ahead, 0 to 2π.
    double direction = 0;     // Across the outline, to the right.
};

class LFX_VertexList {
public:
    explicit LFX_VertexList(double spacing) : spacing_(spacing) {}

    void Resample(const LFX_Polygon& polygon);
    int Renumber(); // Answers the count.
    void ComputeAngles();
    // The nearest vertex within a quarter of the spacing, or 0 when there is none.
    int FindNear(LFX_Point point) const;

    void Clear() { vertices_.clear(); }
    int Add(const LFX_ListVertex& vertex);
    const LFX_ListVertex& GetAt(int index) const { return vertices_.at(index); }
    int GetCount() const { return static_cast<int>(vertices_.size()); }

private:
    void FillStretch(const LFX_Polygon& polygon, int start, int end);

    std::vector<LFX_ListVertex> vertices_;
    double spacing_;
};

struct LFX_ChainLink {
    const LFX_ListVertex* vertex;
    const LFX_ListVertex* partner = nullptr;
    double side_length = 0; // To the next link, as last measured.
};

// A closed way through vertices that belong to lists.
struct LFX_VertexChain {
    int identifier = 0;
    std::vector<LFX_ChainLink> links = {};

    int GetCount() const { return static_cast<int>(links.size()); }
    double GetArea() const; // Positive when it runs with the clock.
    double GetSideLength(int index);
    double GetAverageSideLength() const;
    void RemoveAt(int index) { links.erase(links.begin() + index); }
    int IndexOf(const LFX_ChainLink& link) const; // Of the link with the same partner, or -1.
    bool Contains(const LFX_ListVertex* partner) const { return IndexOf({nullptr, partner}) >= 0; }
};
