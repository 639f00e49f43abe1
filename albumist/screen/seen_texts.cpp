#include "albumist/screen/bounds.h"
#include "albumist/screen/vwd_int.h"
#include "platform/base/text.h"

namespace {

vwd_rect BoundsOf(const vwd_node& node, const vwd_matrix& parent_world) {
    if (!node.group())
        return vwd_leaf_bounds(node, parent_world);
    const vwd_matrix world = vwd_world_of(node, parent_world);
    return vwd_group_bounds(*node.group(),
                            [&](const vwd_node& child) { return BoundsOf(child, world); });
}

// `seen`: where what lies around the node lets it be seen.
void AddTexts(const vwd_node& node, const vwd_matrix& parent_world, const vwd_rect& seen,
              std::vector<vwd_seen_text>& texts) {
    if (const auto* text = std::get_if<vwd_text>(&node.content)) {
        // As a whole, for its middle tells what it belongs to.
        const vwd_rect place = vwd_leaf_bounds(node, parent_world);
        if (vwd_common(place, seen).empty())
            return;
        std::string& found = texts.emplace_back(vwd_seen_text{"", place}).text;
        for (const vwd_text_char& character : text->characters)
            platform::AppendCharacter(found, static_cast<char32_t>(character.code));
        return;
    }
    const vwd_group* group = node.group();
    if (!group)
        return;
    const vwd_matrix world = vwd_world_of(node, parent_world);
    vwd_rect inside = seen;
    if (group->kind == VWD_GROUP_IN) // The first child shows only where the others are.
        for (size_t i = 1; i < group->children.size(); ++i)
            if (group->children[i] && group->visible[i])
                inside = vwd_common(inside, BoundsOf(*group->children[i], world));
    for (size_t i = 0; i < group->children.size(); ++i)
        if (group->children[i] && group->visible[i])
            AddTexts(*group->children[i], world, inside, texts);
}

} // namespace

std::vector<vwd_seen_text> vwd_find_texts(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    std::vector<vwd_seen_text> texts;
    AddTexts(*node, {}, vwd_everywhere, texts);
    return texts;
}
