#include "albumist/LustraEffects/Lfx/expressions.h"

namespace {

std::string ExpressionName(size_t number) {
    return "objs[\"" + std::to_string(number) + "\"]";
}

} // namespace

int LFX_Expressions::Add(Form form, std::string_view name, std::vector<Argument> arguments) {
    const int number = static_cast<int>(records_.size());
    for (const Argument& argument : arguments)
        if (const int* used = std::get_if<int>(&argument)) {
            records_[*used].uses++;
            records_[*used].used_by_next |= *used == number - 1;
        }
    records_.push_back({form, name, std::move(arguments)});
    return number;
}

std::string LFX_Expressions::UseByName(int number) {
    records_[number].uses++;
    return ExpressionName(number);
}

std::string LFX_Expressions::Print() const {
    std::string text;
    for (size_t number = 0; number < records_.size(); number++) {
        const Record& record = records_[number];
        if (record.IsInline())
            continue;
        if (record.uses > 0)
            text += ExpressionName(number) + "=";
        Print(record, text);
        if (record.form != plain)
            text += ";\n";
    }
    return text;
}

void LFX_Expressions::Print(const Record& record, std::string& text) const {
    if (record.form == call)
        text.append(record.name) += '(';
    else if (record.form == boxed)
        text.append("[").append(record.name) += ' ';
    for (size_t i = 0; i < record.arguments.size(); i++) {
        if (i > 0 && record.form == infix)
            text.append(" ").append(record.name) += ' ';
        else if (i > 0)
            text += ',';
        Print(record.arguments[i], record.form == infix, text);
    }
    if (record.form == call)
        text += ')';
    else if (record.form == boxed)
        text += ']';
}

void LFX_Expressions::Print(const Argument& argument, bool is_operand, std::string& text) const {
    if (const auto* literal = std::get_if<std::string>(&argument)) {
        text += *literal;
        return;
    }
    const int number = std::get<int>(argument);
    const Record& record = records_[number];
    if (!record.IsInline()) {
        text += ExpressionName(number);
    } else if (is_operand && record.form == infix) {
        text += '(';
        Print(record, text);
        text += ')';
    } else {
        Print(record, text);
    }
}
