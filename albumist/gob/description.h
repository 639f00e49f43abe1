// Reading the structures that describe gobs. They come from kits, which anybody may have written:
// each value is checked for its type, each number for being one, and the whole for its size.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "albumist/foundation/exception.h"
#include "albumist/foundation/geometry.h"
#include "albumist/foundation/script_value.h"
#include "albumist/gob/gob.h"

namespace description {

double Finite(double number);
inline double Real(const ici::Value& value) {
    return Finite(ICI_2float(value));
}
inline double Real(const ici::Value& structure, const ici::Value& key) {
    return Real(ICI_Fetch(structure, key));
}
// An element that is not there is NULL, and so no float.
inline double RealAt(const ici::Value& array, size_t index) {
    return Real(array, static_cast<int32_t>(index));
}
UT_Matrix Matrix(const ici::Value& structure);

// The member of a structure that has to be an array; `refusal` is the error when it is not.
ici::Value Array(const ici::Value& structure, const ici::Value& key, const char* refusal);

inline bool IsWord(const ici::Value& value, std::string_view word) {
    return value.is(ici::Kind::String) && value.text() == word;
}
// Which of the words a value is, counted from 0.
std::optional<int> FindWord(const ici::Value& value, std::span<const std::string_view> words);
// The same for the names of an enumeration, in its order. Those before `first` have none.
template <class Enumeration, size_t first = 0, size_t size>
std::optional<Enumeration> FindNamed(const ici::Value& value,
                                     const std::string_view (&names)[size]) {
    static_assert(first + size == static_cast<size_t>(Enumeration::count));
    const std::optional<int> found = FindWord(value, names);
    return found ? std::optional(static_cast<Enumeration>(first + *found)) : std::nullopt;
}
template <class Enumeration, size_t first = 0, size_t size>
Enumeration Choose(const ici::Value& value, const std::string_view (&names)[size],
                   const char* refusal) {
    const auto found = FindNamed<Enumeration, first>(value, names);
    if (!found)
        ThrowGobError("%s", refusal);
    return *found;
}

} // namespace description

// One reading of one tree.
class O_KitReader {
public:
    O_KitReader(const ici::Value& document, const ici::Value& path)
        : document_(ICI_Hold(document)), path_(ICI_Hold(path)) {}

    RC_Ptr<O_Gob> ReadGob(const ici::Value& structure, O_CompositeGob* parent);

    const ici::Value& document() const { return document_; }
    // Where a file that the kit names is now.
    std::string MovedPath(const ici::Value& name);
    std::string Text(const ici::Value& value);
    // Counts gobs, points and numbers before they are made. A kit can use one structure in many
    // places, so a short text could otherwise ask for any amount of memory.
    void Spend(size_t things);

private:
    ici::Root document_;
    ici::Root path_;
    int depth_ = 0;
    size_t spent_ = 0;
};
