#include "rxapi11/ici/types.h"

#include "rxapi11/ici/script.h"
#include "rxapi11/rip/state.h"
#include "rxapi11/rip/text_state.h"

#include <optional>

namespace {

using ici::Interpreter;
using ici::Operator;
using ici::Value;

std::optional<rip_material> material_of(const Value& value) {
    if (!value.is(ici::Kind::Handle))
        return std::nullopt;
    if (auto node = rx_object<const rip_node>(value))
        return node;
    if (auto path = rx_object<const rip_path>(value))
        return path;
    if (auto text = rx_object<const rip_text>(value))
        return text;
    if (auto image = rx_object<img_source>(value))
        return image;
    return std::nullopt;
}

Ref<const rip_path> outlines_of(const Value& value) {
    if (auto path = rx_object<const rip_path>(value))
        return path;
    const auto text = rx_object<const rip_text>(value);
    return text ? rip_text_to_path(*text) : nullptr;
}

bool add(Interpreter& ici, const Value& left, const Value& right, Value& result) {
    const auto first = rx_object<const rip_text>(left), second = rx_object<const rip_text>(right);
    if (first && second) {
        result = rx_make_object(ici, rip_text_concat(*first, *second));
        return true;
    }
    const auto head = outlines_of(left), tail = outlines_of(right);
    if (!head || !tail)
        return false;
    result = rx_make_object(ici, rip_path_concat(*head, *tail));
    return true;
}

// In the order of the language's operators, from "in" on.
constexpr sur_operation compositions[] = {sur_in,    sur_rin,   sur_out,  sur_rout,
                                          sur_atop,  sur_ratop, sur_xor,  sur_over,
                                          sur_rover, sur_plusw, sur_plusc};
static_assert(std::size(compositions) == size_t(Operator::Plusc) - size_t(Operator::In) + 1);

bool compose(Interpreter& ici, sur_operation operation, const Value& left, const Value& right,
             Value& result) {
    Core& core = static_cast<rx_script&>(ici).library;
    const auto first = material_of(left), second = material_of(right);
    if (!first || !second)
        return false;
    const rip_node_ref a = rip_draw(core, *first);
    const rip_node_ref b = a ? rip_draw(core, *second) : nullptr;
    rip_node_ref both =
        b ? rip_composite(core, a, operation, b, rip_current_gc(core).space.space) : nullptr;
    if (!both)
        rx_fail(core);
    result = rx_make_object(ici, std::move(both));
    return true;
}

template <typename T>
class ObjectType final : public ici::Type {
public:
    using Type::Type;

    void release(void* native) const override { Ref<T>::adopt(static_cast<T*>(native)); }
    bool binary(Interpreter& ici, Operator op, const Value& left, const Value& right,
                Value& result) const override {
        if (op == Operator::Add)
            return add(ici, left, right, result);
        if (op < Operator::In || op > Operator::Plusc)
            return false;
        return compose(ici, compositions[int(op) - int(Operator::In)], left, right, result);
    }
};

const ObjectType<img_source> image_type("image");
const ObjectType<const rip_path> path_type("path");
const ObjectType<const rip_text> text_type("text");
const ObjectType<const rip_node> gob_type("gob");
const ObjectType<tile_image> tile_type("tile");
const ObjectType<csc_map> cmap_type("cmap");
const ObjectType<const rx_font> font_type("font");

} // namespace

template <>
const ici::Type& rx_type_of<img_source>() {
    return image_type;
}
template <>
const ici::Type& rx_type_of<const rip_path>() {
    return path_type;
}
template <>
const ici::Type& rx_type_of<const rip_text>() {
    return text_type;
}
template <>
const ici::Type& rx_type_of<const rip_node>() {
    return gob_type;
}
template <>
const ici::Type& rx_type_of<tile_image>() {
    return tile_type;
}
template <>
const ici::Type& rx_type_of<csc_map>() {
    return cmap_type;
}
template <>
const ici::Type& rx_type_of<const rx_font>() {
    return font_type;
}

Ref<const fh_font> rx_load_script_font(Core& core, const rx_font& font) {
    return font.font ? font.font : rip_get_std_font(core, font.standard);
}

rip_node_ref rx_object_to_gob(ici::Interpreter& ici, const ici::Value& drawable) {
    const auto material = material_of(drawable);
    if (!material)
        throw ici::Error(std::string("attempt to convert ") + ici.type_name(drawable) +
                         " into gob");
    Core& core = static_cast<rx_script&>(ici).library;
    rip_node_ref node = rip_draw(core, *material);
    if (!node)
        rx_fail(core);
    return node;
}
