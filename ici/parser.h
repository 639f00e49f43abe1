// Reads a text statement by statement. Declarations, literals, case labels and "$" expressions are
// worked out while parsing, in the scope that the text runs in; everything else becomes a tree.
#pragma once

#include "ici/lexer.h"
#include "ici/tree.h"

namespace ici {

class Parser {
public:
    // `frame` is the text's own frame, in which parsed code runs.
    Parser(Core& core, FileObject* file, Frame* frame);
    ~Parser();
    Parser(const Parser&) = delete;

    void run(); // the whole text
    void mark();
    FileObject* file() const { return file_; }
    Parser* outer() const { return outer_; }

private:
    struct FunctionInMaking {
        StructObject* autos; // the variables of a call, parameters first
        bool uses_this = false;
        bool takes_pointers = false;
    };
    enum class Place { Inside, SwitchBody };

    bool call_at_once(const Node* statement);

    // expressions
    Node* expression(uint8_t stop = 0, uint8_t other_stop = 0); // none when there is none here
    Node** place_of_operator(Node*& root, const Node* last, uint8_t op);
    Node* unary();
    Node* prefix(Node::Kind kind);
    Node* primary();
    Node* call(Node* function);
    Node* member(Node* aggregate, bool through_pointer);
    Node* literal();
    Value array_literal();
    Value set_literal();
    Value struct_literal();
    bool constant(uint8_t stop, uint8_t other_stop, Value& value);
    Value evaluate(const Node* node);
    Node* make(Node::Kind kind, Node* left = nullptr, Node* right = nullptr);
    Node* make_constant(const Value& value);
    std::string joined_strings();

    // statements
    Node* statement(const char* context, Place place = Place::Inside); // none only without context
    Node* statement_of(Keyword keyword, Place place);
    Node* block(Place place); // behind its "{"
    void declarations(Keyword storage);
    void give_value(Keyword storage, const Value& name, const Value& value, int line);
    StructObject* storage_scope(Keyword storage);
    FunctionObject* function(StringObject* name, FunctionObject* into);
    Node* condition(const char* word);
    Node* do_statement();
    Node* for_statement();
    Node* forall_statement();
    Node* label(bool is_default, Place place);

    Value hold(const Value& value) {
        held_.push_back(value);
        return value;
    }
    Node* finish(Node* node) {
        node->line = lexer_.line();
        return node;
    }
    [[noreturn]] void fail(const std::string& message);
    [[noreturn]] void not_followed(const std::string& what, const std::string& by);
    void expect(Token token, const char* what, const char* by);

    Core& core_;
    FileObject* file_;
    Lexer lexer_;
    Frame* frame_;
    Parser* outer_;
    StringObject* file_name_;
    std::vector<FunctionInMaking*> functions_;
    std::vector<Value> held_; // everything that a tree refers to
    Nodes nodes_;
    Code code_; // of the statement that runs
};

} // namespace ici
