// What the parser makes of a statement before it is compiled.
#pragma once

#include "ici/object.h"

#include <memory>
#include <vector>

namespace ici {

struct Node {
    enum Kind : uint8_t {
        // Expressions; left and right are the operands.
        Name,
        Constant,
        Binary,
        Not,
        Negate,
        Complement,
        Atomic,
        Follow,
        PointTo,
        StepBefore,
        StepAfter, // `op` is + or -
        Call,      // right is the last argument, each argument's next the one before it
        Index,     // left [ right ], also left . right
        Arrow,     // (* left) . right
        // Statements; `next` is the one behind.
        Expression,
        Block,
        If,
        While,
        Do,
        For,
        ForAll,
        Switch,
        Case,
        Break,
        Continue,
        Return,
        Try,
        Empty,
    };
    Kind kind;
    uint8_t op;
    bool writes; // something in it assigns
    bool calls;  // something in it calls
    int32_t line;
    Node* left;
    Node* right;
    Node* third;
    Node* fourth;
    Node* next;
    Value value; // of a Name or Constant; the label of a Case (`default` when third is set)
};

// Nodes are made one after another and all given back at once.
class Nodes {
public:
    Node* make(Node::Kind kind) {
        if (used_ % BlockSize == 0 && used_ / BlockSize == blocks_.size())
            blocks_.push_back(std::make_unique<Node[]>(BlockSize));
        Node* node = blocks_.data()[used_ / BlockSize].get() + used_ % BlockSize;
        used_++;
        *node = {};
        node->kind = kind;
        return node;
    }
    size_t used() const { return used_; }
    void cut(size_t used) { used_ = used; }

private:
    static constexpr size_t BlockSize = 64;
    std::vector<std::unique_ptr<Node[]>> blocks_;
    size_t used_ = 0;
};

} // namespace ici
