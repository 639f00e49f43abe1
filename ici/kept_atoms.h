// Remembers the atoms that whole trees were turned into, until something in them is written. So the
// next atom of a large tree costs what has changed, not what there is.
//
// A container whose atom is kept carries the flag `Kept`, and its `hash` tells the place here. Who
// writes to a container calls `written` first: that forgets its atom and those of all that hold it.
#pragma once

#include "ici/object.h"

#include <vector>

namespace ici {

class KeptAtoms {
public:
    using Place = uint32_t;
    static constexpr Place Nowhere = 0;

    void written(Object* container) {
        if (container->has(Object::Kept)) [[unlikely]]
            forget(container);
    }

    // The kept atom, on which the atom of `holder` will rely; none when it has to be made. That
    // happens between `begin` and `keep`, or `forget` when nobody would hear of every change in it.
    Object* find(Object* container, Place holder);
    Place begin(Object* container, Place holder);
    void keep(Place place, Object* atom) { all_[place].atom = atom; }
    void forget(Object* container);

    // Between marking and sweeping of a collection: nothing stays alive for being kept here.
    void leave_the_dead();

private:
    // Hardly anything that several containers hold is ever written. When it is, all is forgotten.
    static constexpr Place Several = UINT32_MAX;
    struct Kept {
        Object* container = nullptr; // none: this place is free
        Object* atom = nullptr;      // none while it is being made
        Place holder = Nowhere;
    };
    bool is_held(const Kept& kept) const {
        return kept.holder == Several || all_[kept.holder].container;
    }
    void forget_all();

    std::vector<Kept> all_ = {Kept()}; // The first one is `Nowhere`.
};

} // namespace ici
