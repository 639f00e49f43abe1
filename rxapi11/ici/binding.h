// How the library's operations become functions of scripts.
//
// A function checks its arguments, calls one operation of the rendering core and answers its
// result; clients call the same operation through the public header. All that it takes:
//
//     Value translate(Call& call) {
//         double x, y;
//         call.take("nn", x, y);
//         rip_concat_matrix(core_of(call), rip_translation(x, y));
//         return {};
//     }
//     constexpr rx_function table[] = {{"translate", translate}};
//     constinit const std::span<const rx_function> matrix_functions = table;
//
// The table is then listed in functions.h. An operation that may fail goes through `need`, which
// makes its pending error the script's; paths, gobs and the like come and go with `rx_argument` and
// `rx_make_object` of types.h.
#pragma once

#include "rxapi11/ici/script.h"
#include "rxapi11/ici/types.h"
#include "rxapi11/rip/state.h"

// The sections of a job whose scripts see a function.
enum rx_sections : int {
    in_device = 1,
    in_device_class = 2,
    in_document = 4,
    in_page = 8, // and in its subpages
    in_unstructured = 16,
    everywhere = 32,
    where_pages_are_drawn = in_page | in_unstructured,
};

struct rx_function {
    const char* name;
    ici::Value (*run)(ici::Call&);
    intptr_t variant = 0; // tells apart names that share one routine
    int sections = where_pages_are_drawn;
};

inline Core& core_of(ici::Call& call) {
    return static_cast<rx_script&>(call.ici).library;
}

// The result of an operation that answers false or nothing when it fails.
template <typename T>
T need(ici::Call& call, T result) {
    if (!result)
        rx_fail(core_of(call));
    return result;
}

// From the device back to the page.
inline rip_matrix page_matrix(ici::Call& call) {
    const auto inverse = rip_inverse(rip_current_matrix(core_of(call)));
    if (!inverse)
        rx_fail(core_of(call), 1301148);
    return *inverse;
}

inline double number_at(ici::Call& call, size_t index) {
    if (index >= call.count() || !call[index].is_number())
        call.bad_argument(index);
    return call[index].number();
}

// The place of an argument among the words that it may be.
template <size_t Count>
int32_t word_at(ici::Call& call, size_t index, const std::string_view (&words)[Count]) {
    if (call[index].is(ici::Kind::String))
        for (size_t i = 0; i < Count; i++)
            if (call[index].text() == words[i])
                return int32_t(i);
    call.bad_argument(index);
}
