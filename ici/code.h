// Compiled code: one flat row of 8-byte instructions for a register machine.
//
// A function's variables are the first registers of its frame, the rest holds what expressions are
// working on. An instruction has an operation, three 16-bit fields a, b, c and a byte x; `wide`
// reads c and x together as one signed number, for jumps and constants.
#pragma once

#include "ici/object.h"

#include <bit>
#include <vector>

namespace ici {

// The list is a macro because the machine needs a label and a table entry for each operation.
// clang-format off
#define ICI_COMPARISONS(X, name) X(If##name) X(If##name##K) X(Unless##name) X(Unless##name##K)
#define ICI_OPERATIONS(X) \
    X(End)                   /* the text's statement is done; a is its value */ \
    X(Load)                  /* a = constant wide */ \
    X(Move)                  /* a = b */ \
    X(GetName)               /* a = the variable named by constant wide */ \
    X(SetName)               /* the variable named by constant wide = a */ \
    X(NeedName)              /* fails when the variable named by constant wide is nowhere */ \
    X(Holder)                /* a = the struct that holds the name, a + 1 = the name */ \
    X(GetField)              /* a = b . constant wide */ \
    X(SetField)              /* a . constant wide = b */ \
    X(GetIndex)              /* a = b [ c ] */ \
    X(SetIndex)              /* a [ c ] = b */ \
    X(Add) X(AddK)           /* a = b op c, where c is a constant for the names in K */ \
    X(Subtract) X(SubtractK) \
    X(Multiply) X(MultiplyK) \
    X(Divide) X(DivideK) \
    X(Modulo) X(ModuloK) \
    X(BitAnd) X(BitAndK) \
    X(Binary) X(BinaryK)     /* any operator x */ \
    X(Not) X(Negate)         /* a = op b */ \
    X(Complement) X(Atomic) \
    X(Jump)                  /* forwards or backwards by wide */ \
    X(If) X(Unless)          /* jump by wide when a is true / false */ \
    ICI_COMPARISONS(X, Less) /* If and Unless of a comparison of a and b */ \
    ICI_COMPARISONS(X, Greater) \
    ICI_COMPARISONS(X, LessEqual) \
    ICI_COMPARISONS(X, GreaterEqual) \
    ICI_COMPARISONS(X, Equal) \
    ICI_COMPARISONS(X, NotEqual) \
    X(Call)                  /* a = a(a + 1 ... a + b) */ \
    X(CallName)              /* the same with the function named by constant wide */ \
    X(CallField)             /* a = a.constant wide(...), with a as `this` */ \
    X(CallIndex)             /* a = a[c](...), with a as `this` */ \
    X(CallList)              /* a = what call() gives for the array of its arguments b */ \
    X(Return)                /* a */ \
    X(ForAll)                /* a aggregate, a + 1 position; gives a + 2 value, a + 3 key if b; */ \
                             /* jumps by wide at the end */ \
    X(Switch)                /* jumps to where constant wide has a, else goes on */ \
    X(Try)                   /* errors from here on continue at wide */ \
    X(EndTry)                /* the last b `Try`s are over */ \
    X(Fail)                  /* with the message in constant wide */ \
    X(MakePointer)           /* a = pointer to b [ c ] */ \
    X(OpenPointer)           /* a, a + 1 = aggregate and key of pointer b */ \
    X(Wrap)                  /* a, a + 1 = an array holding b, and 0 */
// clang-format on

enum class Op : uint8_t {
#define ICI_NAME(name) name,
    ICI_OPERATIONS(ICI_NAME)
#undef ICI_NAME
};

struct Instruction {
    uint64_t word;
    static Instruction make(Op op, uint32_t a, uint32_t b, uint32_t c, uint32_t x = 0) {
        return {uint64_t(op) | uint64_t(a & 0xFFFF) << 8 | uint64_t(b & 0xFFFF) << 24 |
                uint64_t(c & 0xFFFF) << 40 | uint64_t(x & 0xFF) << 56};
    }
    static Instruction make_wide(Op op, uint32_t a, uint32_t b, int32_t wide) {
        return {uint64_t(op) | uint64_t(a & 0xFFFF) << 8 | uint64_t(b & 0xFFFF) << 24 |
                uint64_t(uint32_t(wide)) << 40};
    }
    Op op() const { return Op(at<uint8_t>(0)); }
    uint32_t a() const { return at<uint16_t>(1); }
    uint32_t b() const { return at<uint16_t>(3); }
    uint32_t c() const { return at<uint16_t>(5); }
    uint32_t x() const { return at<uint8_t>(7); }
    int32_t wide() const { return at<int32_t>(4) >> 8; }
    void set_wide(int32_t wide) { word = (word & 0xFFFFFFFFFFu) | uint64_t(uint32_t(wide)) << 40; }
    static constexpr int32_t WidestNumber = (1 << 23) - 1;
    static constexpr uint32_t MostRegisters = 0xFFF0;

private:
    // Reading a field where it lies takes the machine fewer steps than cutting it out of the word.
    template <class Field>
    Field at(size_t byte) const {
        static_assert(std::endian::native == std::endian::little);
        Field field;
        std::memcpy(&field, reinterpret_cast<const char*>(&word) + byte, sizeof field);
        return field;
    }
};

struct LineMark {
    uint32_t first; // instruction
    int32_t line;
};

struct Code {
    std::vector<Instruction> instructions;
    std::vector<Value> constants;
    std::vector<LineMark> lines;
    std::vector<Value> slot_names;  // the function's variables, parameters first
    std::vector<Value> slot_values; // what they hold when a call starts
    uint32_t parameters = 0;
    uint32_t slots = 0;
    uint32_t registers = 0;
    int vargs = -1;      // the slot that takes further arguments
    int self = -1;       // the slot of `this`
    bool scoped = false; // its variables must live in a struct from the start: it points to them
    StringObject* name = nullptr;
    StringObject* file = nullptr;

    int line_at(const Instruction* next) const;
    size_t bytes() const {
        return sizeof(Code) + instructions.size() * 8 + (constants.size() + slots * 2) * 16;
    }
    void clear() {
        instructions.clear();
        constants.clear();
        lines.clear();
        registers = 0;
    }
};

} // namespace ici
