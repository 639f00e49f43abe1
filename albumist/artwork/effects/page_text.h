// A drawing in the language of the composition library, with the area that it covers.
#pragma once

#include <optional>
#include <string>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/script_value.h"

struct L4A_PageText {
    // From [xmin, ymin, xmax, ymax, text]. Nothing for what is no array of five; throws at an
    // element of the wrong type.
    static std::optional<L4A_PageText> FromScript(const ici::Value& array) {
        if (!array.is(ici::Kind::Array) || array.size() != 5)
            return std::nullopt;
        return L4A_PageText{std::string(ICI_2string(array.at(4))),
                            UT_Rect::Around({ICI_2float(array.at(0)), ICI_2float(array.at(1))},
                                            {ICI_2float(array.at(2)), ICI_2float(array.at(3))})};
    }

    std::string script;
    UT_Rect bounds;
};
