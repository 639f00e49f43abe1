#include "albumist/gob/group_gob.h"

#include "albumist/gob/art_gob.h"
#include "albumist/gob/attempt.h"
#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"

namespace {

constexpr std::string_view operator_names[] = {"over", "in",    "out",  "atop",
                                               "xor",  "plusc", "plusw"};

} // namespace

RC_Ptr<O_GroupGob> O_GroupGob::FromScript(const ici::Value& structure, O_KitReader& reader) {
    const ici::Value gobs = ICI_Fetch(structure, "gobs"_key);
    if (!gobs.is(ici::Kind::Array) || gobs.size() == 0)
        ThrowGobError("Group gob contains no children.\n");
    const ici::Value settings = ICI_Fetch(structure, "ab_art"_key);
    const bool is_artwork = !settings.is_null() && ICI_Fetch(settings, "complete"_key).is_true();
    const RC_Ptr<O_GroupGob> group = is_artwork ? O_ArtGob::FromScript(settings, reader) : Create();
    group->SetOperator(ICI_Fetch(structure, "op"_key));
    for (size_t i = 0; i < gobs.size(); i++)
        group->AppendChild(reader.ReadGob(gobs.at(i), group.get()));
    return group;
}

O_GroupGob::Operator O_GroupGob::ParseOperator(const ici::Value& name) {
    if (name.is_null())
        return Operator::over;
    return description::Choose<Operator>(name, operator_names,
                                         "Unrecognised composition operator for group.");
}

void O_GroupGob::SetOperator(const ici::Value& name) {
    operator_ = ParseOperator(name);
    Invalidate();
}

void O_GroupGob::AddChild(RC_Ptr<O_Gob> child) {
    AppendChild(std::move(child));
    Invalidate();
}

// Rectangles and reshape bounds are gathered by the same rules. A child without bounds, such as a
// shape without points, is left out where the operator allows it.
template <class Measure>
auto O_GroupGob::GatherBounds(const char* kind, Measure measure) const {
    if (children().empty())
        ThrowGobError("%s: group has no children.", kind);
    const auto of = [&](size_t i) { return O_Attempt([&] { return measure(*children()[i]); }); };
    auto bounds = of(0);
    if (operator_ != Operator::atop && children().size() > 1) {
        decltype(bounds) others;
        for (size_t i = 1; i < children().size(); i++)
            if (const auto one = of(i))
                others = others ? others->Union(*one) : *one;
        if (bounds && others)
            bounds =
                operator_ == Operator::in ? bounds->Intersection(*others) : bounds->Union(*others);
        else if (operator_ == Operator::in)
            bounds.reset();
        else if (others)
            bounds = others;
    }
    if (!bounds)
        ThrowGobError("%s: could not gather bounds from group's children.", kind);
    return *bounds;
}

UT_Rect O_GroupGob::GetBoundsUnder(const UT_Matrix& matrix) const {
    return GatherBounds("Bounds", [&](const O_Gob& gob) { return gob.GetBoundsUnder(matrix); });
}

O_ReshapeMapFuncBounds O_GroupGob::GetReshapeBounds() const {
    return GatherBounds("Reshape bounds",
                        [](const O_Gob& gob) { return gob.GetReshapeMapBounds(); });
}

void O_GroupGob::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    const O_Gob& first = FirstChild("Node child nodes found.\n");
    if (children().size() == 1)
        return first.EmitScript(out, slot);
    children()[1]->EmitScript(out, slot);
    for (size_t i = 2; i < children().size(); i++) {
        children()[i]->EmitScript(out, slot.Next());
        out.Write(slot, ":=", slot.Next(), ";\n");
    }
    first.EmitScript(out, slot.Next());
    out.Write(slot, operator_names[static_cast<size_t>(operator_)], "=", slot.Next(), ";\n");
}
