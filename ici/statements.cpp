#include "ici/compiler.h"
#include "ici/machine.h"
#include "ici/parser.h"
#include "ici/table.h"

namespace ici {

Node* Parser::statement(const char* context, Place place) {
    core_.check_native_stack();
    lexer_.next();
    if (lexer_.is(Token::Semicolon))
        return nodes_.make(Node::Empty);
    if (lexer_.is(Token::OpenCurly))
        return block(Place::Inside);
    if (Keyword keyword = lexer_.keyword(); keyword != Keyword::None)
        if (Node* node = statement_of(keyword, place))
            return node;
    lexer_.put_back();
    if (Node* node = expression()) {
        lexer_.next();
        if (!lexer_.is(Token::Semicolon))
            fail("badly formed expression, or missing \";\"");
        return finish(make(Node::Expression, node));
    }
    if (context) {
        lexer_.next();
        not_followed(context, "a reasonable statement");
    }
    return nullptr;
}

// None when the word doesn't begin a statement.
Node* Parser::statement_of(Keyword keyword, Place place) {
    switch (keyword) {
    case Keyword::Extern:
    case Keyword::Static:
    case Keyword::Auto:
        declarations(keyword);
        return nodes_.make(Node::Empty);
    case Keyword::If: {
        Node* node = finish(make(Node::If, condition("if")));
        node->right = statement("if (expr)");
        lexer_.next();
        if (lexer_.keyword() == Keyword::Else)
            node->third = statement("if (expr) stmt else");
        else
            lexer_.put_back();
        return node;
    }
    case Keyword::While: {
        Node* node = finish(make(Node::While, condition("while")));
        node->right = statement("while (expr)");
        return node;
    }
    case Keyword::Do:
        return do_statement();
    case Keyword::For:
        return for_statement();
    case Keyword::ForAll:
        return forall_statement();
    case Keyword::Switch: {
        Node* node = finish(make(Node::Switch, condition("switch")));
        lexer_.next();
        if (!lexer_.is(Token::OpenCurly))
            not_followed("switch (expr)", "a compound statement");
        node->right = block(Place::SwitchBody);
        return node;
    }
    case Keyword::Case:
        return label(false, place);
    case Keyword::Default:
        return label(true, place);
    case Keyword::Break:
        expect(Token::Semicolon, "break", "\";\"");
        return finish(nodes_.make(Node::Break));
    case Keyword::Continue:
        expect(Token::Semicolon, "continue", "\";\"");
        return finish(nodes_.make(Node::Continue));
    case Keyword::Return: {
        Node* value = expression();
        expect(Token::Semicolon, "return [expr]", "\";\"");
        return finish(make(Node::Return, value));
    }
    case Keyword::Try: {
        Node* node = nodes_.make(Node::Try);
        node->left = statement("try");
        lexer_.next();
        if (lexer_.keyword() != Keyword::OnError)
            not_followed("try statement", "\"onerror\"");
        node->right = statement("try statement onerror");
        return node;
    }
    default:
        return nullptr;
    }
}

Node* Parser::block(Place place) {
    Node* node = nodes_.make(Node::Block);
    for (Node** end = &node->left;; end = &(*end)->next) {
        *end = statement(nullptr, place);
        if (!*end)
            break;
    }
    lexer_.next();
    if (!lexer_.is(Token::CloseCurly))
        fail("badly formed statement");
    return node;
}

Node* Parser::condition(const char* word) {
    std::string text = word;
    lexer_.next();
    if (!lexer_.is(Token::OpenRound))
        not_followed(text, "a \"(\"");
    Node* node = expression();
    if (!node)
        not_followed(text + " (", "an expression");
    lexer_.next();
    if (!lexer_.is(Token::CloseRound))
        not_followed(text + " (expr", "\")\"");
    return node;
}

Node* Parser::do_statement() {
    Node* node = nodes_.make(Node::Do);
    node->right = statement("do");
    lexer_.next();
    if (lexer_.keyword() != Keyword::While)
        not_followed("do statement", "\"while\"");
    expect(Token::OpenRound, "do statement while", "\"(\"");
    node->left = expression();
    if (!node->left)
        fail("syntax error");
    expect(Token::CloseRound, "do statement while (expr", "\");\"");
    expect(Token::Semicolon, "do statement while (expr", "\");\"");
    return finish(node);
}

Node* Parser::for_statement() {
    Node* node = nodes_.make(Node::For);
    expect(Token::OpenRound, "for", "\"(\"");
    node->third = expression();
    expect(Token::Semicolon, "for (expr", "\";\"");
    node->left = expression();
    expect(Token::Semicolon, "for (expr; expr", "\";\"");
    node->fourth = expression();
    expect(Token::CloseRound, "for (expr; expr; expr", "\")\"");
    finish(node);
    node->right = statement("for (expr; expr; expr)");
    return node;
}

Node* Parser::forall_statement() {
    // "in" is an operator or an ordinary name, as the interpreter is set.
    auto is_in = [this] { return lexer_.is_operator(op::In) || lexer_.keyword() == Keyword::In; };
    Node* node = nodes_.make(Node::ForAll);
    node->writes = true; // the body may change what the targets were worked out from
    expect(Token::OpenRound, "forall", "\"(\"");
    node->third = expression(op::Comma, op::In);
    lexer_.next();
    if (lexer_.is_operator(op::Comma)) {
        node->fourth = expression(op::Comma, op::In);
        lexer_.next();
        if (!is_in())
            not_followed("forall (expr, expr", "\"in\"");
    }
    if (!node->third || !is_in())
        not_followed("forall (expr", "\",\" or \"in\"");
    node->left = expression();
    if (!node->left)
        not_followed("forall (expr [, expr] in", "an expression");
    expect(Token::CloseRound, "forall (expr [, expr] in expr", "\")\"");
    finish(node);
    node->right = statement("forall (expr [, expr] in expr)");
    return node;
}

Node* Parser::label(bool is_default, Place place) {
    const char* word = is_default ? "default" : "case";
    if (place != Place::SwitchBody)
        fail("\"" + std::string(word) + "\" not at top level of switch body");
    Node* node = nodes_.make(Node::Case);
    if (is_default) {
        node->third = node;
    } else {
        Value value;
        if (!constant(op::Colon, 0, value))
            not_followed(word, "an expression");
        node->value = hold(core_.heap.key(value));
    }
    lexer_.next();
    if (!lexer_.is_operator(op::Colon))
        not_followed(is_default ? "default" : "case expr", "\":\"");
    return node;
}

StructObject* Parser::storage_scope(Keyword storage) {
    StructObject* scope = frame_->names;
    if (storage == Keyword::Auto)
        return functions_.empty() ? scope : functions_.back()->autos;
    scope = scope->super;
    if (!scope)
        fail("static declaration, but no static variable scope");
    if (storage == Keyword::Extern && !(scope = scope->super))
        fail("extern declaration, but no extern variable scope");
    return scope;
}

// Modules share their externs, and the files of a module its statics, so a second definition
// silently replaces the first. That is kept in mind for check_scripts().
void Parser::give_value(Keyword storage, const Value& name, const Value& value, int line) {
    StructObject* scope = storage_scope(storage);
    if (storage != Keyword::Auto && core_.options.dialect == Dialect::Album) {
        const std::string here = position(file_name_, line), text(name.text());
        const auto [first, is_new] = core_.definitions.try_emplace({scope, text}, here);
        if (!is_new && first->second != here && find(scope->table, name))
            core_.defined_again.insert(here + ": \"" + text + "\" is defined already in " +
                                       first->second);
    }
    define(core_, scope, name, value);
}

void Parser::declarations(Keyword storage) {
    for (;;) {
        lexer_.next();
        if (!lexer_.is(Token::Name))
            fail("syntax error in variable definition");
        size_t held = held_.size();
        Value name = hold(value_of(lexer_.name));
        int line = lexer_.line();
        lexer_.next();
        if (lexer_.is(Token::OpenRound)) {
            auto* made = core_.heap.make<FunctionObject>(Kind::Function);
            hold(value_of(made));
            function(string_of(name), made);
            give_value(storage, name, value_of(made), line);
            held_.resize(held);
            return;
        }
        if (lexer_.is_operator(op::Assign)) {
            Value value;
            if (!constant(op::Comma, 0, value))
                not_followed("ident =", "an expression");
            hold(value);
            give_value(storage, name, value, line);
            lexer_.next();
        } else if (StructObject* scope = storage_scope(storage); !find(scope->table, name)) {
            define(core_, scope, name, Value());
        }
        held_.resize(held);
        if (lexer_.is(Token::Semicolon))
            return;
        if (!lexer_.is_operator(op::Comma))
            fail("variable definition not followed by \";\" or \",\"");
    }
}

// Behind the "(" of the parameters.
FunctionObject* Parser::function(StringObject* name, FunctionObject* into) {
    FunctionInMaking making{core_.heap.structure()};
    functions_.push_back(&making);
    try {
        lexer_.next();
        while (lexer_.is(Token::Name)) {
            put(core_, making.autos->table, value_of(lexer_.name), Value());
            lexer_.next();
            if (lexer_.is_operator(op::Comma))
                lexer_.next();
        }
        if (!lexer_.is(Token::CloseRound))
            not_followed("ident ( [args]", "\")\"");
        uint32_t parameters = making.autos->table.live;
        lexer_.next();
        if (!lexer_.is(Token::OpenCurly))
            not_followed("ident ( [args] )", "\"{\"");
        Node* body = block(Place::Inside);
        if (making.uses_this && core_.options.dialect == Dialect::Album &&
            !find(making.autos->table, value_of(core_.this_name)))
            put(core_, making.autos->table, value_of(core_.this_name), Value());

        auto code = std::make_unique<Code>();
        code->name = name;
        code->file = file_name_;
        code->parameters = parameters;
        code->scoped = making.takes_pointers;
        Compiler(core_, *code, making.autos).function_body(body);
        core_.heap.charge(code->bytes());
        into->statics = frame_->names->super;
        into->code = code.release();
    } catch (...) {
        functions_.pop_back();
        throw;
    }
    functions_.pop_back();
    return into;
}

} // namespace ici
