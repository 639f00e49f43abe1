// sprintf, printf and fprintf. What a script writes behind a "%" is taken apart and checked; only a
// specification put together here reaches the system's printf.
#include "ici/library.h"
#include "ici/numbers.h"
#include "ici/operators.h"

#include <algorithm>

namespace ici {

namespace {

enum Output : intptr_t { ToString, ToStdout, ToFile };

struct Specification {
    std::string text;  // as written, for messages
    std::string flags; // each at most once
    int width = 0;
    int precision = -1;
    char conversion = 0;
    bool blank = false; // anywhere, for dumps
    bool sharp = false;
};

class Formatter {
public:
    Formatter(Call& call, size_t format)
        : call_(call), next_(format + 1), format_(call[format].text()) {}

    File* file = nullptr; // takes long output as it comes
    std::string out;

    void run() {
        for (size_t at = 0; at < format_.size();) {
            size_t percent = std::min(format_.find('%', at), format_.size());
            out += format_.substr(at, percent - at);
            at = percent;
            if (at < format_.size() && !convert(at))
                return;
        }
    }

    void write_out() {
        if (!file->is_open())
            throw Error("write to closed file");
        if (!out.empty() && !file->write(out.data(), out.size()))
            throw Error("write failed");
    }

private:
    // At a "%"; false when the format ends in the middle of a field.
    bool convert(size_t& at) {
        constexpr std::string_view conversions = "diouxXfeEgGcs%";
        size_t end = format_.find_first_of(conversions, at + 1);
        if (std::min(end, format_.size()) - at > 61)
            throw Error("printf-conversion specification too long");
        if (end == format_.npos)
            return false;
        std::string_view inside = format_.substr(at + 1, end - at - 1);
        at = end + 1;
        if (inside.empty() && simple(format_[end]))
            return true;
        Specification one = read(inside, format_[end]);
        if (one.conversion == '%')
            out += '%';
        else
            value(one);
        return true;
    }

    // The usual bare conversions.
    bool simple(char conversion) {
        if (conversion == '%') {
            out += '%';
            return true;
        }
        if (next_ >= call_.count())
            return false;
        const Value& value = call_[next_];
        if (conversion == 's' && value.is(Kind::String))
            out += value.text().substr(0, value.text().find('\0'));
        else if (conversion == 'd' && value.is(Kind::Int))
            out += std::to_string(value.integer());
        else if (conversion == 'g' && value.is_number())
            out += real_text(value.number());
        else
            return false;
        next_++;
        return true;
    }

    Specification read(std::string_view inside, char conversion) {
        Specification one;
        one.text = "%" + std::string(inside) + conversion;
        one.conversion = conversion;
        bool in_precision = false;
        int stars = 0;
        int width = 0;
        for (char c : inside) {
            one.blank |= c == ' ';
            one.sharp |= c == '#';
            if (c == '.') {
                in_precision = true;
                one.precision = 0;
            } else if (c == '*' && stars < 2) {
                stars++;
                int32_t number = star(one);
                if (in_precision)
                    one.precision = number;
                else
                    width = number;
            } else if (c >= '0' && c <= '9') {
                if (!in_precision && width == 0 && c == '0')
                    one.flags += one.flags.find('0') == std::string::npos ? "0" : "";
                else if (int& number = in_precision ? one.precision : width; number < 100'000'000)
                    number = number * 10 + (c - '0');
            } else if (std::string_view("-+ #").find(c) != std::string_view::npos &&
                       one.flags.find(c) == std::string::npos) {
                one.flags += c;
            }
        }
        if (width < 0) { // from a star: to the left
            width = width == INT32_MIN ? INT32_MAX : -width;
            one.flags += one.flags.find('-') == std::string::npos ? "-" : "";
        }
        one.width = width;
        return one;
    }

    const Value& take() {
        if (next_ >= call_.count())
            throw Error("not enough args to sprintf");
        return call_[next_++];
    }

    int32_t star(const Specification& one) {
        const Value& number = take();
        if (!number.is(Kind::Int))
            refuse(number, one);
        return number.integer();
    }

    [[noreturn]] void refuse(const Value& given, const Specification& one) {
        throw Error("attempt to use a " + std::string(type_name(given)) + " with a \"" + one.text +
                    "\" format in sprintf");
    }

    void value(const Specification& one) {
        const Value& given = take();
        switch (one.conversion) {
        case 'e':
        case 'E':
        case 'f':
        case 'g':
        case 'G':
            if (!given.is_number())
                refuse(given, one);
            return print(one, given.number());
        case 's':
            if (given.is(Kind::Memory))
                return bytes(one, given);
            if (!given.is(Kind::String))
                refuse(given, one);
            return text(one, given.text().substr(0, given.text().find('\0')));
        case 'x':
        case 'X':
            if (given.is(Kind::Memory))
                return dump(one, given);
            break;
        default:
            break;
        }
        if (!given.is_number())
            refuse(given, one);
        int32_t number = given.is(Kind::Int) ? given.integer() : truncate(given.real());
        if (one.conversion == 'c') {
            char c = char(number);
            text(one, {&c, 1});
        } else {
            print(one, number);
        }
    }

    template <class T>
    void print(const Specification& one, T number) {
        std::string format = "%" + one.flags + "*.*" + one.conversion;
        call_.ici.core().heap.check_room(size_t(one.width) + size_t(std::max(one.precision, 0)));
        char few[128];
        int length =
            std::snprintf(few, sizeof few, format.c_str(), one.width, one.precision, number);
        if (length < 0)
            throw Error("ran out of memory");
        if (size_t(length) < sizeof few) {
            out.append(few, size_t(length));
            return;
        }
        size_t before = out.size();
        out.resize(before + size_t(length) + 1);
        std::snprintf(&out[before], size_t(length) + 1, format.c_str(), one.width, one.precision,
                      number);
        out.pop_back();
    }

    void text(const Specification& one, std::string_view text) {
        if (one.precision >= 0 && one.conversion == 's')
            text = text.substr(0, size_t(one.precision));
        size_t padding = size_t(one.width) > text.size() ? size_t(one.width) - text.size() : 0;
        call_.ici.core().heap.check_room(padding);
        bool left = one.flags.find('-') != std::string::npos;
        if (!left)
            out.append(padding, ' ');
        out += text;
        if (left)
            out.append(padding, ' ');
    }

    // Long output of memory blocks goes to the file piece by piece.
    void add(char c) {
        out += c;
        if (file && out.size() >= 4096) {
            write_out();
            out.clear();
        }
    }

    void bytes(const Specification& one, const Value& memory) {
        if (memory.unit() != 1)
            throw Error("attempt to use a word or double-word memory object with \"" + one.text +
                        "\" format in sprintf");
        size_t size = size_t(std::max(one.width, one.precision));
        size_t count = size && size < memory.size() ? size : memory.size();
        for (unsigned char byte : memory.bytes().first(count))
            add(char(byte));
    }

    void dump(const Specification& one, const Value& memory) {
        const char* digits = one.conversion == 'x' ? "0123456789abcdef" : "0123456789ABCDEF";
        int column = 0;
        for (unsigned char byte : memory.bytes()) {
            if (one.sharp && column > 71) {
                add('\n');
                column = 0;
            }
            add(digits[byte >> 4]);
            add(digits[byte & 15]);
            column += 2;
            if (one.blank) {
                add(' ');
                column++;
            }
        }
        if (one.sharp)
            add('\n');
    }

    Call& call_;
    size_t next_; // the value that the next conversion takes
    std::string_view format_;
};

Value format(Call& call) {
    intptr_t output = call.native.variant;
    if (output == ToStdout && !(call.count() && call[0].is(Kind::String)))
        output = ToFile;
    size_t at = output == ToFile ? 1 : 0;
    call.take(output == ToFile ? "us*" : "s*");
    if (output == ToFile && call.native.variant == ToStdout)
        open_file(call, 0);
    Formatter formatter(call, at);
    if (output != ToString)
        formatter.file = output == ToFile ? &call[0].file()
                                          : &standard_file(call, "stdout", "write to closed file");
    formatter.run();
    if (output == ToString)
        return value_of(call.ici.core().heap.string(formatter.out));
    formatter.write_out();
    return int32_t(formatter.out.size());
}

constexpr Native table[] = {
    {"sprintf", format, ToString}, {"printf", format, ToStdout}, {"fprintf", format, ToFile}};

} // namespace

constinit const std::span<const Native> format_functions = table;

} // namespace ici
