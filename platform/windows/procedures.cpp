// Window classes, and the chain of procedures that a message runs through.

#include <algorithm>
#include <utility>

#include "platform/base/scoped_value.h"
#include "platform/windows/host.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

// A message on its way through a window's chain.
struct Passage {
    WindowHandle window = 0;
    const ProcedureChain* chain = nullptr;
    size_t left = 0; // How many procedures have not seen it yet.
    Passage* outer = nullptr;
};
thread_local Passage* newest_passage = nullptr;

LResult CallNext(Passage& passage, uint32_t message, WParam wparam, LParam lparam) {
    const ScopedValue left(passage.left, passage.left);
    while (passage.left > 0) {
        const ProcedureEntry& entry = *(*passage.chain)[--passage.left];
        if (!entry.removed)
            return entry.call(passage.window, message, wparam, lparam);
    }
    return DefWindowProc(passage.window, message, wparam, lparam);
}

} // namespace

bool RegisterClass(const WindowClass& window_class) {
    const TreeLock tree;
    return tree.tree()
        .classes.try_emplace(window_class.name, std::make_shared<const WindowClass>(window_class))
        .second;
}

bool IsClassRegistered(std::string_view name) {
    const TreeLock tree;
    return tree.tree().classes.contains(name);
}

std::string GetClassName(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->window_class->name : std::string();
}

LResult CallWindow(WindowHandle window, std::shared_ptr<const ProcedureChain> procedures,
                   uint32_t message, WParam wparam, LParam lparam) {
    TreeLock::CheckIsFree();
    Host& host = GetHost();
    if (host.watches_messages)
        host.Received(window, message, wparam, lparam);
    Passage passage = {window, procedures.get(), procedures->size(), newest_passage};
    const ScopedValue newest(newest_passage, &passage);
    return CallNext(passage, message, wparam, lparam);
}

LResult CallNextProcedure(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    for (Passage* passage = newest_passage; passage; passage = passage->outer)
        if (passage->window == window)
            return CallNext(*passage, message, wparam, lparam);
    return DefWindowProc(window, message, wparam, lparam);
}

ProcedureId AddProcedure(WindowHandle handle, WindowProcedure procedure) {
    static std::atomic<ProcedureId> newest_id = 0;
    auto entry = std::make_shared<ProcedureEntry>();
    entry->id = ++newest_id;
    entry->call = std::move(procedure);

    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    if (!window)
        return 0;
    auto chain = std::make_shared<ProcedureChain>(*window->procedures);
    chain->push_back(entry);
    window->procedures = std::move(chain);
    return entry->id;
}

void RemoveProcedure(WindowHandle handle, ProcedureId id) {
    std::shared_ptr<const ProcedureChain> old; // May end objects, which must not happen locked.
    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    if (!window || id == 0)
        return;
    auto chain = std::make_shared<ProcedureChain>(*window->procedures);
    const auto found = std::find_if(chain->begin(), chain->end(),
                                    [&](const auto& entry) { return entry->id == id; });
    if (found == chain->end())
        return;
    (*found)->removed = true;
    chain->erase(found);
    old = std::exchange(window->procedures, std::move(chain));
}

} // namespace platform
