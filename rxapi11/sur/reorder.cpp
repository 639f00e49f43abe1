// Lets the costliest part of a composition be painted first, since composing costs more than
// painting. Operators that allow it exchange their inputs, chains of one operator are turned round.
//
// The walk also finds out where only the opacity of what is painted matters: below the second input
// of `in` and `out`, and below conversions that drop the colours.
#include "rxapi11/sur/box.h"
#include "rxapi11/sur/conversion.h"
#include "rxapi11/sur/passes.h"

namespace {

// How operators may be rearranged.
enum class Order {
    fixed,
    chain,     // a op (b op c) may be turned round as a whole
    in_chain,  // only the last two may be exchanged
    reversed,  // exchanging the inputs takes the reversed operator
    symmetric, // exchanging the inputs changes nothing
};

struct Rule {
    Order order = Order::fixed;
    int cost = 0; // of composing a pixel
};

constexpr std::array<Rule, 27> rules = [] {
    std::array<Rule, 27> table{};
    for (int operation = sur_r2_black; operation <= sur_r2_white; operation++)
        table[size_t(operation)] = {
            sur_reversed(operation) == operation ? Order::symmetric : Order::reversed, 5};
    constexpr int r2_nop = 21, r2_copypen = 23;
    table[sur_over] = {Order::chain, 4};
    table[sur_plusc] = {Order::chain, 7};
    table[sur_plusw] = {Order::chain, 6};
    table[r2_nop] = table[r2_copypen] = {Order::chain, 5};
    table[sur_in] = {Order::in_chain, 2};
    table[sur_out] = {Order::reversed, 3};
    table[sur_ratop] = {Order::reversed, 6};
    table[sur_xor] = {Order::symmetric, 7};
    return table;
}();

double cost(const sur_node& node, const sur_node& composite) {
    const double width = double(node.area.x1) - node.area.x0;
    const double height = double(node.area.y1) - node.area.y0;
    const int32_t operation = composite.object.operation;
    const bool cheap_row =
        operation == sur_over ? node.is_leaf() || node.plain_coverage : node.plain_coverage;
    const double saved = node.plain_coverage ? width + 1 : 0;
    return height * (width * rules[size_t(operation)].cost + (cheap_row ? 2 : 12) - saved);
}

bool continues_chain(const sur_node& node, const sur_node& input) {
    return input.kind == rip_node_kind::composite &&
           input.object.operation == node.object.operation;
}

void set_source(sur_node& node, sur_node* input) {
    node.source = input;
    input->parent = &node;
}
void set_destination(sur_node& node, sur_node* input) {
    node.destination = input;
    input->parent = &node;
}

// `in` and `rin` also take away what lies beside the source, so it has to reach over all of the
// destination.
void cover_destination(sur_node& node) {
    node.source->area = sur_union(node.source->area, node.destination->area);
}

void exchange_inputs(sur_node& node) {
    std::swap(node.source, node.destination);
    node.object.operation = sur_operation(sur_reversed(node.object.operation));
    if (node.object.operation == sur_rin)
        cover_destination(node);
}

struct ReorderPass {
    sur_node* down(sur_node* node) {
        node->object.opacity_only = node->opacity_only;
        if (node->is_leaf())
            return nullptr;
        if (node->kind == rip_node_kind::conversion) {
            node->source->opacity_only = sur_needs_only_opacity(node->object, node->opacity_only);
            return node->source;
        }

        const Rule rule = rules[size_t(node->object.operation)];
        if (rule.order == Order::chain || rule.order == Order::in_chain)
            while (continues_chain(*node, *node->source))
                associate(*node);
        const bool masks = node->object.operation == sur_in || node->object.operation == sur_out;
        node->source->opacity_only = node->opacity_only;
        node->destination->opacity_only = node->opacity_only || masks;

        if (rule.order == Order::chain)
            remember_costliest(*node);
        const bool last = !continues_chain(*node, *node->destination);
        if ((rule.order == Order::in_chain && last) || rule.order == Order::reversed ||
            rule.order == Order::symmetric)
            if (cost(*node->destination, *node) < cost(*node->source, *node))
                exchange_inputs(*node);
        return node->source;
    }

    sur_node* up(sur_node* node, sur_node* input) {
        if (node->kind == rip_node_kind::conversion)
            return nullptr;
        if (input == node->source)
            return node->destination;
        if (node->ends_chain && cost(*node->destination, *node) < node->highest_cost)
            turn_chain_round(node);
        return nullptr;
    }

private:
    // Turns (a op b) op c into a op (b op c).
    static void associate(sur_node& node) {
        sur_node* inner = node.source;
        sur_node* last = node.destination;
        set_source(node, inner->source);
        set_source(*inner, inner->destination);
        set_destination(*inner, last);
        set_destination(node, inner);
        inner->area = sur_union(inner->source->area, last->area);
        if (inner->object.operation == sur_in) {
            cover_destination(*inner);
            cover_destination(node);
        }
    }

    // The last composition of a chain knows the costliest source of them all.
    static void remember_costliest(sur_node& node) {
        const sur_node* above = node.parent;
        const bool continued =
            above && above->destination == &node && continues_chain(*above, node);
        node.highest_cost = cost(*node.source, node);
        node.costliest = &node;
        if (continued && above->highest_cost >= node.highest_cost) {
            node.highest_cost = above->highest_cost;
            node.costliest = above->costliest;
        }
        node.ends_chain = !continues_chain(node, *node.destination);
    }

    // From the costliest source down, a op (b op c) becomes c po (b po a) with the reversed
    // operator po. The compositions stay where they are and exchange their inputs.
    static void turn_chain_round(sur_node* last) {
        sur_node* first = last->costliest;
        pool_vector<sur_node*> inputs;
        for (sur_node* node = first; node != last; node = node->destination)
            inputs.push_back(node->source);
        inputs.push_back(last->source);

        sur_node* next_source = last->destination;
        for (sur_node* node = first;; node = node->destination) {
            set_source(*node, next_source);
            node->object.operation = sur_operation(sur_reversed(node->object.operation));
            next_source = inputs.back();
            inputs.pop_back();
            if (node == last)
                break;
        }
        set_destination(*last, next_source);
        for (sur_node* node = last; node != first; node = node->parent)
            node->area = sur_union(node->source->area, node->destination->area);
    }
};

} // namespace

void sur_reorder(sur_tree& tree) {
    ReorderPass pass;
    sur_walk(tree, pass);
}
