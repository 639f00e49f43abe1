#include "albumist/screen/soft/layer.h"

#include <atomic>

#include "albumist/screen/soft/area_tools.h"
#include "albumist/screen/soft/group_rules.h"
#include "albumist/screen/soft/reach.h"

uint64_t vwd_new_item_id() {
    static std::atomic<uint64_t> last = 0;
    return ++last;
}

// Repairs the result of a combination where its operands changed: takes out what stands there and
// puts it together again.
class vwd_layer_repair {
public:
    vwd_layer_repair(vwd_context& context, vwd_combination& combination, int kind,
                     const vwd_layer& a, const vwd_layer& b, vwd_area damage_a, vwd_area damage_b)
        : context_(context), result_(*combination.result_), places_(combination.places_),
          rule_(vwd_group_kind_rules[static_cast<size_t>(kind)]),
          a_(a, std::move(damage_a), rule_.keeps_a), b_(b, std::move(damage_b), rule_.keeps_b),
          damage_(vwd_area_unite(context, a_.damage, b_.damage)), changed_(context) {}

    // Answers where the result changed.
    vwd_area Run() {
        if (rule_.keeps_a && rule_.keeps_b && IsNewThroughout(a_) && IsNewThroughout(b_))
            return MakeAnew();
        CutOut();
        Collect(a_);
        Collect(b_);
        ShowPieces();
        UpdateArea();
        RemoveEmptyItems();
        return changed_.Finish();
    }

private:
    // A part of an operand's item that lies in the damage.
    struct Piece {
        const vwd_layer_item* item;
        vwd_area area;
        std::vector<vwd_area> taken; // Where something else is shown instead.
        std::vector<vwd_area> shown; // For operands that are shown nowhere alone.
        vwd_striped_area strips;     // Of a long area that many pieces meet.
    };
    struct Operand {
        Operand(const vwd_layer& of, vwd_area changed, bool keep)
            : layer(of), damage(std::move(changed)), kept(keep) {}

        const vwd_layer& layer;
        vwd_area damage;
        bool kept; // Where the other one is not.
        std::vector<Piece> pieces;
        vwd_area covered; // By the pieces.
    };

    // It pays to cut a long area into strips, once, when many others meet it.
    vwd_area IntersectLong(const vwd_area& area, vwd_striped_area& strips, const vwd_area& other,
                           size_t others) {
        constexpr size_t many = 100;
        if (area.bands.size() < vwd_striped_area::worth_it || other.complemented || others < many)
            return vwd_area_intersect(context_, area, other);
        if (strips.empty())
            strips.Cut(context_, area);
        return strips.Intersect(context_, other);
    }

    // ---- When all has changed, as on a contact sheet from which one of thousands of photos goes

    bool IsNewThroughout(const Operand& operand) const {
        const vwd_area& area = operand.layer.area;
        const vwd_area& damage = operand.damage;
        return !area.complemented && (damage.complemented || vwd_covers(damage.box, area.box)) &&
               vwd_area_subtract(context_, area, damage).empty();
    }

    // Only what lies over or under something else needs a closer look.
    vwd_area MakeAnew() {
        const vwd_area before =
            std::exchange(result_.area, vwd_area_unite(context_, a_.layer.area, b_.layer.area));
        result_.items.clear();
        places_.clear();
        damage_ = vwd_area_intersect(context_, a_.layer.area, b_.layer.area);
        TakeWhatStandsAlone(a_, [](uint64_t id) { return vwd_item_key{id, 0}; });
        TakeWhatStandsAlone(b_, [](uint64_t id) { return vwd_item_key{0, id}; });
        ShowPieces();
        if (!voids_.empty())
            vwd_area_subtract_in_place(context_, result_.area, Unite(voids_));
        return vwd_area_unite(context_, before, result_.area);
    }

    template <typename MakeKey>
    void TakeWhatStandsAlone(Operand& operand, MakeKey make_key) {
        vwd_area_sum covered(context_);
        for (const vwd_layer_item& from : operand.layer.items) {
            if (!InDamage(from.area).empty()) {
                covered.Add(from.area);
                operand.pieces.push_back({&from, from.area, {}, {}, {}});
                continue;
            }
            vwd_layer_item& item = Find(make_key(from.id));
            item.area = from.area;
            item.shown.surface = from.shown.surface;
            item.opaque = from.opaque;
        }
        operand.covered = covered.Finish();
    }

    // ---- Everything else

    // When a thousand items have changed, the damage is a long list that each of them meets.
    vwd_area InDamage(const vwd_area& area) {
        if (!vwd_may_meet(area, damage_))
            return {};
        return IntersectLong(damage_, damage_strips_, area,
                             a_.layer.items.size() + b_.layer.items.size());
    }

    void CutOut() {
        for (size_t i = 0; i < result_.items.size(); ++i) {
            vwd_layer_item& item = result_.items[i];
            vwd_area cut = InDamage(item.area);
            if (cut.empty())
                continue;
            vwd_area_subtract_in_place(context_, item.area, cut);
            cuts_.emplace(i, std::move(cut));
        }
    }

    void Collect(Operand& operand) {
        vwd_area_sum covered(context_);
        for (const vwd_layer_item& item : operand.layer.items) {
            vwd_area part = InDamage(item.area);
            if (part.empty())
                continue;
            covered.Add(part);
            operand.pieces.push_back({&item, std::move(part), {}, {}, {}});
        }
        operand.covered = covered.Finish();
    }

    void ShowPieces() {
        JoinAll();
        for (Piece& a : a_.pieces)
            ShowAlone(a, a_, b_, {a.item->id, 0});
        for (Piece& b : b_.pieces)
            ShowAlone(b, b_, a_, {0, b.item->id});
    }

    // Walks both operands from the top down, so that a piece is held only against those beside it.
    void JoinAll() {
        const auto top = [](const Piece& piece) { return vwd_area_get_bounds(piece.area).y0; };
        for (Operand* operand : {&a_, &b_})
            std::sort(operand->pieces.begin(), operand->pieces.end(),
                      [top](const Piece& p, const Piece& q) { return top(p) < top(q); });
        std::vector<Piece*> beside_a; // Pieces of b that reach down to the next one of a,
        std::vector<Piece*> beside_b; // and the other way round.
        auto a = a_.pieces.begin();
        auto b = b_.pieces.begin();
        while (a != a_.pieces.end() || b != b_.pieces.end()) {
            const bool is_a = b == b_.pieces.end() || (a != a_.pieces.end() && top(*a) <= top(*b));
            Piece& piece = is_a ? *a++ : *b++;
            std::vector<Piece*>& others = is_a ? beside_a : beside_b;
            std::erase_if(others, [y = top(piece)](const Piece* other) {
                return vwd_area_get_bounds(other->area).y1 <= y;
            });
            for (Piece* other : others)
                if (vwd_may_meet(piece.area, other->area))
                    is_a ? Join(piece, *other) : Join(*other, piece);
            (is_a ? beside_b : beside_a).push_back(&piece);
        }
    }

    void Join(Piece& a, Piece& b) {
        const vwd_meeting meeting = rule_.meetings[a.item->opaque][b.item->opaque];
        if (meeting == vwd_meeting::only_a && a_.kept) {
            b.taken.push_back(a.area); // More than where they meet, but the rest is not b's.
            return;
        }
        vwd_area overlap = Intersect(a, b);
        if (overlap.empty())
            return;
        if (meeting == vwd_meeting::only_a)
            a.shown.push_back(overlap);
        else if (meeting == vwd_meeting::nothing)
            voids_.push_back(overlap);
        else
            ShowBlend(*a.item, *b.item, overlap, meeting == vwd_meeting::opaque_blend);
        if (a_.kept && meeting != vwd_meeting::only_a)
            a.taken.push_back(overlap);
        if (b_.kept)
            b.taken.push_back(std::move(overlap));
    }

    vwd_area Intersect(Piece& a, Piece& b) {
        Piece& longer = a.area.bands.size() > b.area.bands.size() ? a : b;
        const vwd_area& other = &longer == &a ? b.area : a.area;
        return IntersectLong(longer.area, longer.strips, other,
                             std::max(a_.pieces.size(), b_.pieces.size()));
    }

    void ShowBlend(const vwd_layer_item& a, const vwd_layer_item& b, const vwd_area& area,
                   bool opaque) {
        vwd_layer_item& item = Find({a.id, b.id});
        vwd_area_unite_in_place(context_, item.area, area);
        vwd_composite_surfaces(context_, rule_.op, *a.shown.surface, *b.shown.surface, item.area,
                               area, item.shown);
        item.opaque = opaque;
        changed_.Add(area);
    }

    void ShowAlone(Piece& piece, const Operand& own, const Operand& other, vwd_item_key key) {
        const vwd_area area = own.kept ? Remainder(piece, other.covered) : Unite(piece.shown);
        if (area.empty())
            return;
        vwd_layer_item& item = Find(key);
        vwd_area_unite_in_place(context_, item.area, area);
        item.shown.surface = piece.item->shown.surface;
        item.opaque = piece.item->opaque;
        // Where it was shown before and did not change itself, nothing is to be seen.
        const auto cut = cuts_.find(static_cast<size_t>(&item - result_.items.data()));
        if (cut == cuts_.end())
            changed_.Add(area);
        else
            changed_.Add(vwd_area_subtract(context_, area,
                                           vwd_area_subtract(context_, cut->second, own.damage)));
    }

    vwd_area Remainder(Piece& piece, const vwd_area& other) {
        constexpr size_t few = 4;
        if (piece.taken.size() > few && !CanBeVoid())
            return vwd_area_subtract(context_, piece.area, other);
        vwd_area rest = std::move(piece.area);
        if (piece.taken.size() > few)
            return vwd_area_subtract(context_, rest, Unite(piece.taken));
        for (const vwd_area& taken : piece.taken)
            vwd_area_subtract_in_place(context_, rest, taken);
        return rest;
    }

    vwd_area Unite(const std::vector<vwd_area>& areas) {
        if (areas.size() == 1)
            return areas[0];
        vwd_area_sum sum(context_);
        for (const vwd_area& area : areas)
            sum.Add(area);
        return sum.Finish();
    }

    bool CanBeVoid() const { return rule_.op == VWD_COMPOSE_OUT || rule_.op == VWD_COMPOSE_XOR; }

    // The item with this key, which is new when there is none.
    vwd_layer_item& Find(vwd_item_key key) {
        const auto [place, fresh] = places_.try_emplace(key, result_.items.size());
        if (fresh) {
            try {
                result_.items.emplace_back();
            } catch (...) {
                places_.erase(place);
                throw;
            }
            result_.items.back().id = vwd_new_item_id();
            result_.items.back().key = key;
        }
        return result_.items[place->second];
    }

    // The areas of whole layers can be long lists: they are touched only where they change.
    void UpdateArea() {
        vwd_area now = rule_.keeps_a && rule_.keeps_b
                           ? vwd_area_unite(context_, a_.covered, b_.covered)
                       : rule_.keeps_a ? a_.covered
                       : rule_.keeps_b ? b_.covered
                                       : vwd_area_intersect(context_, a_.covered, b_.covered);
        if (!voids_.empty())
            vwd_area_subtract_in_place(context_, now, Unite(voids_));
        vwd_area_sum cuts(context_);
        for (const auto& [index, cut] : cuts_)
            cuts.Add(cut);
        const vwd_area before = cuts.Finish();
        const vwd_area lost = vwd_area_subtract(context_, before, now);
        const vwd_area gained = vwd_area_subtract(context_, now, before);
        if (!lost.empty())
            vwd_area_subtract_in_place(context_, result_.area, lost);
        if (!gained.empty())
            vwd_area_unite_in_place(context_, result_.area, gained);
        changed_.Add(lost);
    }

    // The last item takes the place of one that goes.
    void RemoveEmptyItems() {
        auto& items = result_.items;
        for (size_t i = 0; i < items.size();) {
            if (!items[i].area.empty()) {
                ++i;
                continue;
            }
            places_.erase(items[i].key);
            if (i + 1 < items.size()) {
                items[i] = std::move(items.back());
                places_[items[i].key] = i;
            }
            items.pop_back();
        }
    }

    vwd_context& context_;
    vwd_layer& result_;
    decltype(vwd_combination::places_)& places_;
    const vwd_group_kind_rule& rule_;
    Operand a_;
    Operand b_;
    vwd_area damage_;
    vwd_striped_area damage_strips_;
    std::unordered_map<size_t, vwd_area> cuts_; // What items of the result had in the damage.
    std::vector<vwd_area> voids_;
    vwd_area_sum changed_;
};

namespace {

// One colour without end, such as a fill, looks the same wherever it is moved.
bool IsUniform(const vwd_layer& layer) {
    return layer.items.empty() ||
           (layer.items.size() == 1 && layer.area.complemented && layer.area.bands.empty());
}

// How much there is to do when all of a layer is repaired, beyond its pixels.
size_t Intricacy(const vwd_layer& layer) {
    size_t bands = 0;
    for (const vwd_layer_item& item : layer.items)
        bands += item.area.bands.size();
    return bands;
}

int64_t CountPixels(const vwd_area& area) {
    std::vector<vwd_rect> rects;
    if (!vwd_area_get_rects(area, rects))
        return INT64_MAX;
    int64_t count = 0;
    for (const vwd_rect& rect : rects)
        count += vwd_pixel_count(rect);
    return count;
}

} // namespace

vwd_area vwd_seen_layer::DamageOf(const vwd_layer_ref& layer) const {
    if (IsCurrent(layer))
        return {};
    if (IsPrevious(layer))
        return layer->damage;
    if (!box_ || layer->area.complemented)
        return vwd_area_everything();
    vwd_area both;
    vwd_area_set_rect(both, vwd_around(*box_, layer->area.box));
    return both;
}

vwd_area vwd_seen_layer::DamageAfterMove(vwd_context& context, const vwd_layer_ref& layer, int dx,
                                         int dy) const {
    if (Moved(layer) && layer->dx == dx && layer->dy == dy)
        return layer->unmoved;
    if (IsCurrent(layer) && IsUniform(*layer))
        return {};
    vwd_area before = vwd_area_unite(context, layer->area, DamageOf(layer));
    vwd_area_offset(before, dx, dy);
    return vwd_area_unite(context, before, layer->area);
}

// Moves the result along with one of its operands and repairs the rest, when that is less work than
// to repair it where it stands.
bool vwd_combination::MoveAlong(vwd_context& context, int kind, const vwd_layer_ref& a,
                                const vwd_layer_ref& b, const vwd_layer& mover) {
    const int dx = mover.dx;
    const int dy = mover.dy;
    const vwd_layer& other = &mover == a.get() ? *b : *a;
    // A glance is enough when one thing moves among many that stay.
    constexpr int64_t far_larger = 8;
    const bool stays = (&other == a.get() ? a_.IsCurrent(a) : b_.IsCurrent(b)) && !IsUniform(other);
    if (std::max(std::abs(dx), std::abs(dy)) > vwd_largest_picture / 2 ||
        (stays && vwd_pixel_count(other.area.box) / far_larger >
                      vwd_pixel_count(vwd_area_get_bounds(mover.damage))))
        return false;
    // What stays is repaired twice, where it was carried to and where it belongs: too much for a
    // panel full of letters beside a view that scrolls.
    if (stays && 2 * Intricacy(other) > Intricacy(mover))
        return false;
    vwd_area damage = vwd_area_unite(context, a_.DamageOf(a), b_.DamageOf(b));
    vwd_area rest_a = a_.DamageAfterMove(context, a, dx, dy);
    vwd_area rest_b = b_.DamageAfterMove(context, b, dx, dy);
    vwd_area rest = vwd_area_unite(context, rest_a, rest_b);
    if (!rest.empty() && CountPixels(rest) >= CountPixels(damage))
        return false;
    vwd_shift_items(*result_, dx, dy);
    if (!rest.empty())
        rest = vwd_layer_repair(context, *this, kind, *a, *b, std::move(rest_a), std::move(rest_b))
                   .Run();
    vwd_area_unite_in_place(context, damage, rest);
    vwd_note_move(*result_, dx, dy, std::move(damage), std::move(rest));
    return true;
}

const vwd_layer_ref& vwd_combination::Update(vwd_context& context, int kind, const vwd_layer_ref& a,
                                             const vwd_layer_ref& b) {
    if (kind >= vwd_unswapped_kinds)
        return Update(context, kind - vwd_unswapped_kinds, b, a);
    if (!result_)
        result_ = std::make_shared<vwd_layer>();
    if (a_.IsCurrent(a) && b_.IsCurrent(b))
        return result_;
    const bool moved = (a_.Moved(a) && MoveAlong(context, kind, a, b, *a)) ||
                       (b_.Moved(b) && MoveAlong(context, kind, a, b, *b));
    if (!moved)
        result_->Change(
            vwd_layer_repair(context, *this, kind, *a, *b, a_.DamageOf(a), b_.DamageOf(b)).Run());
    a_.See(a);
    b_.See(b);
    return result_;
}

void vwd_shift_items(vwd_layer& layer, int dx, int dy) {
    for (vwd_layer_item& item : layer.items) {
        vwd_area_offset(item.area, dx, dy);
        if (item.blended())
            vwd_surface_offset(*item.shown.surface, dx, dy);
    }
    vwd_area_offset(layer.area, dx, dy);
}

void vwd_note_move(vwd_layer& layer, int dx, int dy, vwd_area damage, vwd_area unmoved) {
    layer.Change(std::move(damage));
    layer.unmoved = std::move(unmoved);
    layer.moved = true;
    layer.dx = dx;
    layer.dy = dy;
}

void vwd_move_layer(vwd_context& context, vwd_layer& layer, int dx, int dy) {
    const vwd_area before = layer.area;
    vwd_shift_items(layer, dx, dy);
    vwd_note_move(layer, dx, dy, vwd_area_unite(context, before, layer.area), {});
}

void vwd_layer_get_memory_usage(const vwd_layer& layer, vwd_memory_usage& usage) {
    usage.backend += sizeof layer + layer.items.capacity() * sizeof(vwd_layer_item);
    vwd_area_get_memory_usage(layer.area, usage, false);
    vwd_area_get_memory_usage(layer.damage, usage, false);
    for (const vwd_layer_item& item : layer.items) {
        vwd_area_get_memory_usage(item.area, usage, false);
        if (item.blended())
            vwd_surface_get_memory_usage(*item.shown.surface, usage, true);
    }
}
