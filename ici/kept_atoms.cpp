#include "ici/kept_atoms.h"

#include <algorithm>
#include <utility>

namespace ici {

Object* KeptAtoms::find(Object* container, Place holder) {
    if (!container->has(Object::Kept))
        return nullptr;
    Kept& kept = all_[container->hash];
    if (kept.atom && holder != Nowhere && kept.holder != holder)
        kept.holder = is_held(kept) ? Several : holder;
    return kept.atom;
}

KeptAtoms::Place KeptAtoms::begin(Object* container, Place holder) {
    if (container->has(Object::Kept)) // An error has ended an earlier attempt.
        all_[container->hash] = {};
    all_.push_back({container, nullptr, holder});
    container->hash = Place(all_.size() - 1);
    container->flags |= Object::Kept;
    return container->hash;
}

void KeptAtoms::forget(Object* container) {
    while (container && container->has(Object::Kept)) {
        container->flags &= uint8_t(~Object::Kept);
        const Kept gone = std::exchange(all_[container->hash], {});
        if (gone.holder == Several)
            return forget_all();
        container = all_[gone.holder].container;
    }
}

void KeptAtoms::forget_all() {
    for (const Kept& kept : all_)
        if (kept.container)
            kept.container->flags &= uint8_t(~Object::Kept);
    all_.resize(1);
}

void KeptAtoms::leave_the_dead() {
    Place count = 1;
    for (Kept& kept : all_) {
        if (!kept.container)
            continue;
        if (kept.container->has(Object::Marked) && kept.atom && kept.atom->has(Object::Marked)) {
            kept.container->hash = count++;
        } else {
            kept.container->flags &= uint8_t(~Object::Kept);
            kept = {};
        }
    }
    // The others move up. Each knows its new place already.
    for (Kept& kept : all_)
        if (kept.container && kept.holder != Several)
            kept.holder = all_[kept.holder].container ? all_[kept.holder].container->hash : Nowhere;
    const auto is_free = [](const Kept& kept) { return !kept.container; };
    all_.erase(std::remove_if(all_.begin() + 1, all_.end(), is_free), all_.end());
}

} // namespace ici
