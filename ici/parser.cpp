#include "ici/parser.h"

#include "ici/calls.h"
#include "ici/compiler.h"
#include "ici/regexp.h"
#include "ici/table.h"

namespace ici {

Parser::Parser(Core& core, FileObject* file, Frame* frame)
    : core_(core), file_(file), lexer_(core, *file->file), frame_(frame), outer_(core.parser),
      file_name_(core.heap.string(file->file->name())) {
    core_.parser = this;
    code_.file = file_name_;
}

Parser::~Parser() {
    core_.parser = outer_;
}

void Parser::mark() {
    core_.heap.mark(file_);
    core_.heap.mark(file_name_);
    for (const Value& value : held_)
        core_.heap.mark(value);
    for (const Value& value : code_.constants)
        core_.heap.mark(value);
    for (const FunctionInMaking* function : functions_)
        core_.heap.mark(function->autos);
}

void Parser::run() {
    try {
        for (;;) {
            nodes_.cut(0);
            held_.clear();
            Node* node = statement(nullptr);
            if (!node) {
                lexer_.next();
                if (!lexer_.is(Token::End))
                    fail("syntax error");
                return;
            }
            if (node->kind == Node::Empty || call_at_once(node))
                continue;
            code_.clear();
            Compiler(core_, code_, nullptr).text_statement(node);
            execute(core_, frame_, code_);
        }
    } catch (Error& error) {
        add_position(error, file_name_, lexer_.line());
        throw;
    }
}

// Pages consist of calls of native functions with numbers, each of which runs only once. Compiling
// them would take longer than running them.
bool Parser::call_at_once(const Node* statement) {
    const Node* call = statement->left;
    if (statement->kind != Node::Expression || call->kind != Node::Call ||
        call->left->kind != Node::Name)
        return false;
    uint32_t count = 0;
    for (const Node* argument = call->right; argument; argument = argument->next, count++)
        if (argument->kind != Node::Constant)
            return false;
    StructObject* holder;
    Value function = core_.look_up(frame_->names, string_of(call->left->value), holder)->value;
    Value* place = frame_->registers;
    if (!function.is_native_function() || place + count >= frame_->limit)
        return false;

    frame_->size = count + 1;
    Value* next = place + count;
    for (const Node* argument = call->right; argument; argument = argument->next)
        *next-- = argument->value;
    try {
        call_native(core_, function, place, count, {});
    } catch (const std::bad_alloc&) {
        throw Error("ran out of memory");
    }
    frame_->size = 0;
    if (--core_.steps_left < 0)
        pause(core_);
    return true;
}

void Parser::fail(const std::string& message) {
    throw Error(lexer_.is(Token::Error) ? lexer_.text : message);
}

void Parser::not_followed(const std::string& what, const std::string& by) {
    fail("\"" + what + "\" not followed by " + by);
}

void Parser::expect(Token token, const char* what, const char* by) {
    lexer_.next();
    if (!lexer_.is(token))
        not_followed(what, by);
}

Node* Parser::make(Node::Kind kind, Node* left, Node* right) {
    Node* node = nodes_.make(kind);
    node->left = left;
    node->right = right;
    node->writes = (left && left->writes) || (right && right->writes);
    node->calls = (left && left->calls) || (right && right->calls);
    return node;
}

Node* Parser::make_constant(const Value& value) {
    Node* node = nodes_.make(Node::Constant);
    node->value = hold(core_.heap.key(value));
    return node;
}

// A new operator takes its left operand from the right edge of the tree so far: it goes down past
// everything that binds looser than itself. In album scripts "?" goes on into the branches of a
// condition, and ":" belongs to the innermost "?" that has none yet.
Node** Parser::place_of_operator(Node*& root, const Node* last, uint8_t op) {
    bool in_condition =
        (op == op::Question || op == op::Colon) && core_.options.dialect == Dialect::Album;
    uint8_t precedence = BinaryOperators[in_condition ? uint8_t(op::Or) : op].precedence;
    if (precedence == BinaryOperators[op::Assign].precedence)
        precedence--; // assignments group to the right
    auto is_on_edge = [&](const Node* node) { return node != last && node->kind == Node::Binary; };
    Node** place = &root;
    Node** unanswered = nullptr;
    for (int depth = 0;
         is_on_edge(*place) && BinaryOperators[(*place)->op].precedence > precedence;) {
        if (++depth > 1000)
            throw Error("too deeply nested");
        bool asks = (*place)->op == op::Question;
        place = &(*place)->right;
        if (asks && !(is_on_edge(*place) && (*place)->op == op::Colon))
            unanswered = place;
    }
    return in_condition && op == op::Colon && unanswered ? unanswered : place;
}

Node* Parser::expression(uint8_t stop, uint8_t other_stop) {
    Node* root = unary();
    if (!root)
        return nullptr;
    for (Node* last = root;;) {
        lexer_.next();
        uint8_t op = lexer_.op;
        if (!lexer_.is(Token::Binary) || op == stop || op == other_stop) {
            lexer_.put_back();
            return root;
        }
        Node** place = place_of_operator(root, last, op);
        Node* right = unary();
        if (!right)
            not_followed(std::string("expr ") + BinaryOperators[op].text, "an expression");
        Node* node = make(Node::Binary, *place, right);
        node->op = op;
        node->writes |= op >= op::Assign && op <= op::PluscTo;
        // What stands above has this in it too.
        for (Node** above = &root; above != place; above = &(*above)->right) {
            (*above)->writes |= node->writes;
            (*above)->calls |= node->calls;
        }
        *place = node;
        last = right;
    }
}

Node* Parser::prefix(Node::Kind kind) {
    Node* operand = unary();
    if (!operand)
        fail("badly formed expression");
    return make(kind, operand);
}

// Makes a node of `++` or `--`.
static Node* as_step(Node* node, Token sign) {
    node->op = sign == Token::Increment ? op::Add : op::Subtract;
    node->writes = true;
    return node;
}

Node* Parser::unary() {
    core_.check_native_stack();
    lexer_.next();
    switch (lexer_.token) {
    case Token::Not:
        return prefix(Node::Not);
    case Token::At:
        return prefix(Node::Atomic);
    case Token::Increment:
    case Token::Decrement: {
        Token sign = lexer_.token;
        return as_step(prefix(Node::StepBefore), sign);
    }
    case Token::Dollar: {
        Node* operand = prefix(Node::Expression)->left;
        return make_constant(evaluate(operand));
    }
    case Token::Binary:
        switch (lexer_.op) {
        case op::Multiply:
            return prefix(Node::Follow);
        case op::Match:
            return prefix(Node::Complement);
        case op::Add:
            return prefix(Node::Expression)->left;
        case op::BitAnd:
            if (!functions_.empty())
                functions_.back()->takes_pointers = true;
            return prefix(Node::PointTo);
        case op::Subtract: {
            Node* node = prefix(Node::Negate);
            const Node* operand = node->left;
            if (operand->kind != Node::Constant || !operand->value.is_number())
                return node;
            if (operand->value.is(Kind::Int))
                return make_constant(int32_t(0u - uint32_t(operand->value.integer())));
            return make_constant(-operand->value.real());
        }
        default:
            break;
        }
        break;
    default: {
        lexer_.put_back();
        Node* node = primary();
        if (!node)
            return nullptr;
        lexer_.next();
        if (!lexer_.is(Token::Increment) && !lexer_.is(Token::Decrement)) {
            lexer_.put_back();
            return node;
        }
        return as_step(make(Node::StepAfter, node), lexer_.token);
    }
    }
    lexer_.put_back();
    return nullptr;
}

// Strings that stand side by side are one.
std::string Parser::joined_strings() {
    std::string text = std::move(lexer_.text);
    for (lexer_.next(); lexer_.is(Token::String); lexer_.next())
        text += lexer_.text;
    lexer_.put_back();
    return text;
}

Node* Parser::primary() {
    lexer_.next();
    Node* node = nullptr;
    switch (lexer_.token) {
    case Token::Name:
        if (lexer_.keyword() == Keyword::Null) {
            node = make_constant(Value());
            break;
        }
        if (lexer_.name == core_.this_name && !functions_.empty())
            functions_.back()->uses_this = true;
        node = nodes_.make(Node::Name);
        node->value = hold(value_of(lexer_.name));
        break;
    case Token::Integer:
        node = make_constant(lexer_.integer);
        break;
    case Token::Real:
        node = make_constant(lexer_.real);
        break;
    case Token::String:
        node = make_constant(value_of(core_.heap.string(joined_strings())));
        break;
    case Token::Regexp:
        node = make_constant(value_of(compile_regexp(core_, lexer_.text)));
        break;
    case Token::OpenRound:
        node = expression();
        if (!node)
            not_followed("(", "an expression");
        expect(Token::CloseRound, "( expr", "\")\"");
        break;
    case Token::OpenSquare:
        node = literal();
        break;
    default:
        lexer_.put_back();
        return nullptr;
    }
    for (;;) {
        lexer_.next();
        switch (lexer_.token) {
        case Token::OpenRound:
            node = call(node);
            break;
        case Token::Dot:
            node = member(node, false);
            break;
        case Token::Arrow:
            node = member(node, true);
            break;
        case Token::OpenSquare: {
            Node* key = expression();
            if (!key)
                not_followed("[", "an expression");
            expect(Token::CloseSquare, "[ expr", "\"]\"");
            node = make(Node::Index, node, key);
            break;
        }
        default:
            lexer_.put_back();
            return node;
        }
    }
}

Node* Parser::member(Node* aggregate, bool through_pointer) {
    lexer_.next();
    Node* key = nullptr;
    if (lexer_.is(Token::Name)) {
        key = make_constant(value_of(lexer_.name));
    } else if (lexer_.is(Token::OpenRound)) {
        key = expression();
        if (!key)
            not_followed("(", "an expression");
        expect(Token::CloseRound, "( expr", "\")\"");
    } else {
        not_followed(through_pointer ? "->" : ".", "an identifier or \"(\"");
    }
    return make(through_pointer ? Node::Arrow : Node::Index, aggregate, key);
}

Node* Parser::call(Node* function) {
    Node* node = make(Node::Call, function);
    while (Node* argument = expression(op::Comma)) {
        argument->next = node->right;
        node->right = argument;
        node->writes |= argument->writes;
        lexer_.next();
        if (!lexer_.is_operator(op::Comma)) {
            lexer_.put_back();
            break;
        }
    }
    node->calls = true;
    lexer_.next();
    if (!lexer_.is(Token::CloseRound))
        fail("error in function call arguments");
    lexer_.next();
    if (lexer_.is(Token::OpenCurly))
        fail("function definition without a storage class");
    lexer_.put_back();
    return node;
}

Value Parser::evaluate(const Node* node) {
    code_.clear();
    code_.lines.push_back({0, lexer_.line()});
    Compiler(core_, code_, nullptr).text_value(node);
    return execute(core_, frame_, code_);
}

// Works out an expression now; false when there is none.
bool Parser::constant(uint8_t stop, uint8_t other_stop, Value& value) {
    size_t nodes = nodes_.used();
    size_t held = held_.size();
    Node* node = expression(stop, other_stop);
    if (!node)
        return false;
    value = node->kind == Node::Constant ? node->value : evaluate(node);
    nodes_.cut(nodes);
    held_.resize(held);
    return true;
}

Node* Parser::literal() {
    lexer_.next();
    Value value;
    switch (lexer_.keyword()) {
    case Keyword::Array:
        value = array_literal();
        break;
    case Keyword::Set:
        value = set_literal();
        break;
    case Keyword::Struct:
        value = struct_literal();
        break;
    case Keyword::Func: {
        lexer_.next();
        StringObject* name = core_.empty;
        if (lexer_.is(Token::Name)) {
            name = lexer_.name;
            lexer_.next();
            if (!lexer_.is(Token::OpenRound)) { // [func name] is the function of that name
                lexer_.put_back();
                Node* node = nodes_.make(Node::Name);
                node->value = hold(value_of(name));
                expect(Token::CloseSquare, "[func ident", "\"]\"");
                return node;
            }
        }
        if (!lexer_.is(Token::OpenRound))
            not_followed("[func", "\"(\"");
        FunctionObject* made = core_.heap.make<FunctionObject>(Kind::Function);
        value = hold(value_of(made));
        function(name, made);
        expect(Token::CloseSquare, "[func (args) {...}", "\"]\"");
        break;
    }
    default:
        if (lexer_.is(Token::Name))
            fail("\"[\" not followed by \"array\", \"struct\", \"set\" or \"func\"");
        not_followed("[", "an identifier");
    }
    return make_constant(value);
}

Value Parser::array_literal() {
    ArrayObject* array = core_.heap.array(0);
    hold(value_of(array));
    for (Value element; constant(op::Comma, 0, element);) {
        core_.heap.append(array, element);
        lexer_.next();
        if (!lexer_.is_operator(op::Comma)) {
            lexer_.put_back();
            break;
        }
    }
    expect(Token::CloseSquare, "[array expr, ...", "\"]\"");
    return value_of(array);
}

Value Parser::set_literal() {
    SetObject* set = core_.heap.set();
    hold(value_of(set));
    for (Value element; constant(op::Comma, 0, element);) {
        put_in_set(core_, set, core_.heap.key(element), 1);
        lexer_.next();
        if (!lexer_.is_operator(op::Comma)) {
            lexer_.put_back();
            break;
        }
    }
    expect(Token::CloseSquare, "[set expr, ...", "\"]\"");
    return value_of(set);
}

Value Parser::struct_literal() {
    StructObject* structure = core_.heap.structure();
    hold(value_of(structure));
    lexer_.next();
    if (lexer_.is_operator(op::Colon)) {
        Value super;
        if (!constant(op::Comma, 0, super))
            not_followed("[struct :", "an expression");
        if (!super.is(Kind::Struct))
            fail("the struct literal's super is not a struct");
        structure->super = struct_of(super);
        lexer_.next();
        if (lexer_.is(Token::CloseSquare))
            return value_of(structure);
        if (!lexer_.is_operator(op::Comma))
            not_followed("[struct : expr", "\",\" or \"]\"");
        lexer_.next();
    } else if (lexer_.is_operator(op::Comma)) {
        lexer_.next(); // [struct, a = 1]
    }
    for (;; lexer_.next()) {
        Value key;
        if (lexer_.is(Token::Name)) {
            key = value_of(lexer_.name);
        } else if (lexer_.is(Token::OpenRound)) {
            if (!constant(0, 0, key))
                not_followed("(", "an expression");
            expect(Token::CloseRound, "( expr", "\")\"");
        } else if (lexer_.is(Token::End) || lexer_.is(Token::Error) ||
                   core_.options.dialect == Dialect::Album) {
            break;
        } else { // normally "]", but in a page whatever stands here ends the literal
            return value_of(structure);
        }
        size_t held = held_.size();
        hold(key);
        lexer_.next();
        Value value;
        if (lexer_.is(Token::OpenRound)) { // name(args) {...}
            auto* made = core_.heap.make<FunctionObject>(Kind::Function);
            value = hold(value_of(made));
            function(key.is(Kind::String) ? string_of(key) : core_.empty, made);
        } else {
            if (!lexer_.is_operator(op::Assign))
                not_followed("[struct ... key", "\"=\"");
            if (!constant(op::Comma, 0, value))
                not_followed("[struct ... key =", "an expression");
        }
        define(core_, structure, core_.heap.key(key), value);
        held_.resize(held);
        lexer_.next();
        if (!lexer_.is_operator(op::Comma))
            break;
    }
    if (!lexer_.is(Token::CloseSquare))
        fail("badly formed struct literal");
    return value_of(structure);
}

} // namespace ici
