// The tree of windows: finding records by handle, and asking who stands where.

#include <algorithm>
#include <cassert>

#include "platform/windows/system.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

// A handle is the number of a slot and how often the slot was used.
constexpr int slot_bits = 24;

thread_local bool holds_lock = false;

WindowTree& TheTree() {
    TreeLock::CheckIsFree();
    // Never destroyed: windows may outlive everything else at the program's end.
    static WindowTree& tree = *[] {
        auto* fresh = new WindowTree;
        auto desktop = std::make_shared<WindowRecord>();
        desktop->handle = desktop_window;
        desktop->style = WS_VISIBLE;
        fresh->slots.push_back(std::move(desktop));
        fresh->generations.push_back(1);
        return fresh;
    }();
    return tree;
}

void CollectDescendants(const WindowRecord& window, std::vector<WindowHandle>& found) {
    for (const WindowRecord* child : window.children) {
        found.push_back(child->handle);
        CollectDescendants(*child, found);
    }
}

} // namespace

TreeLock::TreeLock() : tree_(TheTree()), lock_(tree_.mutex) {
    holds_lock = true;
}

TreeLock::~TreeLock() {
    holds_lock = false;
}

void TreeLock::CheckIsFree() {
    assert(!holds_lock);
}

WindowRecord* TreeLock::Find(WindowHandle window) const {
    const size_t slot = window & ((1u << slot_bits) - 1);
    if (slot == 0 || slot >= tree_.slots.size())
        return nullptr;
    WindowRecord* record = tree_.slots[slot].get();
    return record && record->handle == window ? record : nullptr;
}

std::shared_ptr<WindowRecord> TreeLock::Share(WindowHandle window) const {
    return Find(window) ? tree_.slots[window & ((1u << slot_bits) - 1)] : nullptr;
}

WindowHandle AddRecord(WindowTree& tree, std::shared_ptr<WindowRecord> record) {
    size_t slot = tree.slots.size();
    // Slots rest for a while, so that a stale handle is not soon somebody else's.
    if (tree.free_slots.size() > 256) {
        slot = tree.free_slots.front();
        tree.free_slots.pop_front();
    } else {
        if (slot >> slot_bits)
            return 0;
        tree.slots.emplace_back();
        tree.generations.push_back(0);
    }
    record->handle = static_cast<WindowHandle>(++tree.generations[slot]) << slot_bits | slot;
    tree.slots[slot] = std::move(record);
    return tree.slots[slot]->handle;
}

void RemoveRecord(WindowTree& tree, WindowRecord& record) {
    assert(record.children.empty());
    std::erase(record.parent->children, &record);
    for (const auto& slot : tree.slots)
        if (slot && slot->owner == &record)
            slot->owner = nullptr;
    const size_t slot = record.handle & ((1u << slot_bits) - 1);
    tree.free_slots.push_back(static_cast<uint32_t>(slot));
    tree.slots[slot].reset();
}

// ---- Records

WindowRecord& RootOf(WindowRecord& window) {
    WindowRecord* root = &window;
    while (!IsTopLevel(*root) && root->parent)
        root = root->parent;
    return *root;
}

bool IsShown(const WindowRecord& window) {
    for (const WindowRecord* w = &window; w; w = IsTopLevel(*w) ? nullptr : w->parent)
        if (!(w->style & WS_VISIBLE) || w->style & WS_MINIMIZE)
            return false;
    return true;
}

bool IsWithin(const WindowRecord& parent, const WindowRecord& window) {
    for (const WindowRecord* w = &window; w; w = w->parent)
        if (w == &parent)
            return true;
    return false;
}

Point CornerOnScreen(const WindowRecord& window) {
    Point corner = window.place.corner();
    for (const WindowRecord* w = &window; w->parent; w = w->parent)
        corner = corner + w->parent->place.corner() + w->parent->client.corner();
    return corner;
}

Point ClientOnScreen(const WindowRecord& window) {
    return CornerOnScreen(window) + window.client.corner();
}

// ---- What callers ask

WindowHandle GetDesktopWindow() {
    return desktop_window;
}

bool IsWindow(WindowHandle window) {
    const TreeLock tree;
    return tree.Find(window) || window == desktop_window;
}

std::thread::id GetWindowThread(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->queue->thread() : std::thread::id();
}

WindowHandle GetOwner(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window && window->owner ? window->owner->handle : 0;
}

WindowHandle GetParent(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    if (!window)
        return 0;
    if (IsTopLevel(*window))
        return window->owner ? window->owner->handle : 0;
    return window->parent->handle;
}

WindowHandle GetAncestor(WindowHandle handle, Ancestor kind) {
    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    if (!window)
        return 0;
    if (kind == Ancestor::parent)
        return window->parent->handle;
    window = &RootOf(*window);
    while (kind == Ancestor::root_owner && window->owner)
        window = &RootOf(*window->owner);
    return window->handle;
}

bool IsChild(WindowHandle parent, WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* above = tree.Find(parent);
    const WindowRecord* window = tree.Find(handle);
    return above && window && above != window && IsWithin(*above, *window);
}

std::vector<WindowHandle> GetChildren(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = handle == desktop_window ? &tree.desktop() : tree.Find(handle);
    std::vector<WindowHandle> found;
    if (window)
        for (const WindowRecord* child : window->children)
            found.push_back(child->handle);
    return found;
}

WindowHandle GetPreviousSibling(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    if (!window)
        return 0;
    const auto& siblings = window->parent->children;
    const auto at = std::find(siblings.begin(), siblings.end(), window);
    return at != siblings.begin() ? (*std::prev(at))->handle : 0;
}

std::vector<WindowHandle> EnumWindows() {
    return GetChildren(desktop_window);
}

std::vector<WindowHandle> EnumThreadWindows(std::thread::id thread) {
    const TreeLock tree;
    std::vector<WindowHandle> found;
    for (const WindowRecord* window : tree.desktop().children)
        if (window->queue->thread() == thread)
            found.push_back(window->handle);
    return found;
}

std::vector<WindowHandle> GetDescendants(WindowHandle handle) {
    const TreeLock tree;
    std::vector<WindowHandle> found;
    if (const WindowRecord* window = tree.Find(handle))
        CollectDescendants(*window, found);
    return found;
}

WindowHandle GetDlgItem(WindowHandle parent, uintptr_t id) {
    const TreeLock tree;
    if (const WindowRecord* window = tree.Find(parent))
        for (const WindowRecord* child : window->children)
            if (child->id == id)
                return child->handle;
    return 0;
}

} // namespace platform
