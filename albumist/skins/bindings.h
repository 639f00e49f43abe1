// The pictures on the buttons of the binding dialog. Its previews are JPEG pictures of the plain
// type with names such as "BIND_DUPLEX_PORTRAIT_2PG_SEQ".
#pragma once

namespace skins {

struct BindingPictures {
    struct Pair {
        int usual;
        int disabled;
    };
    Pair none;
    Pair left;
    Pair top;
    Pair one_page;
    Pair two_pages;
    Pair sequential;
    Pair interleaved;
};

inline constexpr BindingPictures portrait_bindings = {
    .none = {32111, 32114},
    .left = {32112, 32126},
    .top = {32113, 32127},
    .one_page = {32106, 32106},
    .two_pages = {32107, 32107},
    .sequential = {32116, 32117},
    .interleaved = {32102, 32103},
};

inline constexpr BindingPictures landscape_bindings = {
    .none = {32108, 32115},
    .left = {32109, 32124},
    .top = {32110, 32125},
    .one_page = {32104, 32104},
    .two_pages = {32105, 32105},
    .sequential = {32122, 32123},
    .interleaved = {32100, 32101},
};

} // namespace skins
