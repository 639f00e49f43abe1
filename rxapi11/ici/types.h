// The library's objects as scripts hold them: "image", "path", "text", "gob", "tile", "cmap" and
// "font". A script object keeps one reference of what it stands for.
//
// Pictures, paths, texts and gobs are drawables: scripts add paths and texts with "+" and compose
// drawables with "over", "in" and the like, which gives gobs.
#pragma once

#include "ici/ici.h"
#include "rxapi11/fh/font.h"
#include "rxapi11/rip/draw.h"

// A font of scripts. The standard fonts are loaded when they are first used.
struct rx_font final : Counted {
    explicit rx_font(int32_t standard) : standard(standard) {}
    explicit rx_font(Ref<const fh_font> font) : font(std::move(font)) {}

    const int32_t standard = -1;
    const Ref<const fh_font> font;
};
// Nothing with an error pending.
Ref<const fh_font> rx_load_script_font(Core& core, const rx_font& font);

// The script type of img_source, const rip_path, const rip_text, const rip_node, tile_image,
// csc_map and const rx_font.
template <typename T>
const ici::Type& rx_type_of();
template <>
const ici::Type& rx_type_of<img_source>();
template <>
const ici::Type& rx_type_of<const rip_path>();
template <>
const ici::Type& rx_type_of<const rip_text>();
template <>
const ici::Type& rx_type_of<const rip_node>();
template <>
const ici::Type& rx_type_of<tile_image>();
template <>
const ici::Type& rx_type_of<csc_map>();
template <>
const ici::Type& rx_type_of<const rx_font>();

template <typename T>
ici::Value rx_make_object(ici::Interpreter& ici, Ref<T> object) {
    return ici.make_handle(rx_type_of<T>(), const_cast<std::remove_const_t<T>*>(object.release()));
}

// What a script object stands for; empty when it is something else.
template <typename T>
Ref<T> rx_object(const ici::Value& value) {
    return Ref<T>(static_cast<T*>(value.native(rx_type_of<T>())));
}

// The same for an argument, which must be of that type.
template <typename T>
Ref<T> rx_argument(const ici::Call& call, size_t index) {
    return Ref<T>(static_cast<T*>(call.handle(index, rx_type_of<T>())));
}

// Draws a drawable under the current graphics state; a gob is itself. Other values are a script
// error.
rip_node_ref rx_object_to_gob(ici::Interpreter& ici, const ici::Value& drawable);
