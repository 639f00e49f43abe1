#include "ici/check.h"

#include "ici/machine.h"
#include "ici/table.h"

#include <algorithm>
#include <unordered_set>

namespace ici {

namespace {

class Checker {
public:
    explicit Checker(Core& core) : core_(core) {}

    Findings run() {
        reach(value_of(core_.scope));
        while (!waiting_.empty()) {
            Value value = waiting_.back();
            waiting_.pop_back();
            look_into(value);
        }
        for (const FunctionObject* function : functions_)
            check(*function);
        mistakes_.insert(core_.defined_again.begin(), core_.defined_again.end());
        return {{mistakes_.begin(), mistakes_.end()}, std::move(methods_), std::move(never_given_)};
    }

private:
    void reach(const Value& value) {
        if (value.is(Kind::String))
            named_.emplace(value.text());
        if (value.kind() >= Kind::Array && seen_.insert(value.object()).second)
            waiting_.push_back(value);
    }

    void look_into(const Value& value) {
        if (value.is(Kind::Array)) {
            for (size_t i = 0; i < value.size(); i++)
                reach(value.at(i));
        } else if (value.is(Kind::Struct)) {
            look_into(*struct_of(value));
        } else if (value.is(Kind::Function) && !value.is_native_function()) {
            look_into(*as<FunctionObject>(value));
        }
    }

    void look_into(const StructObject& structure) {
        reach(value_of(structure.super));
        size_t at = 0;
        while (const Entry* entry = next_entry(structure.table, at)) {
            reach(entry->key);
            reach(entry->value);
            if (entry->key.is(Kind::String) && entry->value.is(Kind::Function) &&
                !is_shared_scope(structure))
                methods_.emplace(entry->key.text());
        }
    }

    // Its functions are called by their names alone.
    bool is_shared_scope(const StructObject& structure) const {
        return &structure == core_.globals || &structure == core_.scope->super;
    }

    void look_into(const FunctionObject& function) {
        if (!function.code || !function.statics)
            return;
        functions_.push_back(&function);
        reach(value_of(function.statics));
        const Code& code = *function.code;
        for (const Value& value : code.slot_values)
            reach(value);
        for (const Value& value : code.constants)
            if (!value.is(Kind::String))
                reach(value);
        for (const Instruction& instruction : code.instructions) {
            if (instruction.op() == Op::Load || instruction.op() == Op::SetField)
                reach(operand(code, instruction));
            if (instruction.op() == Op::SetField && operand(code, instruction).is(Kind::String))
                methods_.emplace(operand(code, instruction).text());
        }
    }

    static const Value& operand(const Code& code, const Instruction& instruction) {
        return code.constants[size_t(instruction.wide())];
    }

    bool knows(const FunctionObject& function, const Value& name) const {
        const Code& code = *function.code;
        auto is_name = [&](const Value& slot) { return identical(slot, name); };
        auto is_try = [](const Instruction& one) { return one.op() == Op::Try; };
        return std::ranges::any_of(code.slot_names, is_name) ||
               core_.try_look_up(function.statics, string_of(name)) ||
               (name.object() == core_.error_name &&
                std::ranges::any_of(code.instructions, is_try));
    }

    void check(const FunctionObject& function) {
        const Code& code = *function.code;
        for (const Instruction& instruction : code.instructions) {
            Op op = instruction.op();
            if (op == Op::GetField && operand(code, instruction).is(Kind::String) &&
                !named_.contains(operand(code, instruction).text()))
                never_given_.emplace(operand(code, instruction).text(),
                                     position(code.file, code.line_at(&instruction + 1)));
            bool is_name = op == Op::GetName || op == Op::SetName || op == Op::NeedName ||
                           op == Op::Holder || op == Op::CallName;
            if ((!is_name && op != Op::CallField) || !operand(code, instruction).is(Kind::String))
                continue;
            std::string name(operand(code, instruction).text());
            if (is_name ? knows(function, operand(code, instruction)) : methods_.contains(name))
                continue;
            mistakes_.insert(position(code.file, code.line_at(&instruction + 1)) + ": " +
                             (is_name ? "" : "method ") + "\"" + name + "\" undefined");
        }
    }

    Core& core_;
    std::unordered_set<const Object*> seen_;
    std::vector<Value> waiting_;
    std::vector<const FunctionObject*> functions_;
    std::set<std::string> methods_, mistakes_;
    std::set<std::string, std::less<>> named_; // As a key or a text.
    std::map<std::string, std::string> never_given_;
};

} // namespace

Findings check_scripts(Interpreter& ici) {
    return Checker(ici.core()).run();
}

} // namespace ici
