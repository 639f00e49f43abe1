// What the operators, fetching and assigning do for every kind of value, and how messages show
// values.
#pragma once

#include "ici/core.h"

namespace ici {

Value binary(Core& core, uint8_t op, const Value& left, const Value& right);
Value negate(Core& core, const Value& value);
Value complement(Core& core, const Value& value);
Value fetch(Core& core, const Value& aggregate, const Value& key);
void assign(Core& core, const Value& aggregate, const Value& key, Value value);
Value atom(Core& core, const Value& value);

bool equal(const Value& left, const Value& right); // as "==" compares
Value join(Core& core, std::string_view left, std::string_view right);
Value make_pointer(Core& core, const Value& aggregate, const Value& key);
const PointerObject* need_pointer(Core& core, const Value& value);

std::string describe(const Value& value); // at most 31 characters
const char* type_name(const Value& value);

} // namespace ici
