// What the five computers share: the way a setting is computed and set.
//
// Each setting has a routine in the computer that owns it, which the orchestrator calls when the
// setting is wanted and not valid. The routine names what it reads and says how to get the value:
//
//     Compute(DuplexOn, {DuplexAvailable, PrintDuplexPref}, on_, [&] {
//         return available_ && requested_;
//     });
//
// The prerequisites are made valid first. If none of them has changed, that is all. Otherwise the
// value is computed, and only a value that differs from the old one disturbs what follows from it.
//
// Computers are plain values. They find each other through the orchestrator.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <type_traits>

#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/record.h"

class ASG_Computer {
public:
    explicit ASG_Computer(ASG_Orchestrator& orchestrator) : orchestrator_(&orchestrator) {}

protected:
    using Setting = ASG_SettingsEnum;
    using Settings = std::initializer_list<Setting>;
    using enum ASG_SettingsEnum;

    ASG_Orchestrator& settings() const { return *orchestrator_; }
    ASG_DepGraph& graph() const { return orchestrator_->graph(); }
    ASG_Album& album() const { return orchestrator_->album(); }

    // ---- Computing

    void Ensure(Settings wanted) const;

    // `recompute` answers whether anything changed; without an answer it has.
    template <class Recompute>
    void Compute(Setting setting, Settings prerequisites, Recompute recompute) {
        Ensure(prerequisites);
        if (graph().ClearStale(setting))
            return;
        bool changed = true;
        if constexpr (std::is_void_v<decltype(recompute())>)
            recompute();
        else
            changed = recompute();
        graph().SetValidIf(setting, changed || !graph().WasComputed(setting));
    }

    template <class T, class NewValue>
    void Compute(Setting setting, Settings prerequisites, T& value, NewValue new_value) {
        Compute(setting, prerequisites, [&] { return Update(value, T(new_value())); });
    }

    // For a setting whose value only its setter, or one of its prerequisites, writes.
    void Hold(Setting setting, Settings prerequisites = {}) {
        Compute(setting, prerequisites, [] {});
    }

    // For a setting that reads something from further up its chain than its own rules reach: a
    // change of that makes it only stale.
    void DistrustStale(Setting setting) const { graph().MarkChangedIfPending(setting); }

    // Answers whether the value differs now. Lengths have a tolerance.
    template <class T>
    static bool Update(T& value, T new_value) {
        bool same = false;
        if constexpr (is_length<T>)
            same = IsNearlyEqual(value, new_value);
        else
            same = value == new_value;
        value = std::move(new_value);
        return !same;
    }

    // ---- Setting. Both answer whether the value was taken.

    template <class T>
    bool Store(Setting setting, T& value, const T& new_value) {
        Ensure({setting});
        if (!Update(value, new_value))
            return false;
        graph().SetValid(setting);
        return true;
    }

    // The index's list is one of its prerequisites. What the index chooses is computed at once,
    // since that is what is looked for when the list changes.
    template <class List>
    bool Choose(Setting setting, int& index, int new_index, const List& list, Setting chosen) {
        Ensure({setting});
        if (new_index < 0 || new_index >= std::ssize(list) || !Store(setting, index, new_index))
            return false;
        Ensure({chosen});
        return true;
    }

    // ---- Where values come from

    // What an album keeps under this key is for its own printer, while another stands in.
    static constexpr std::string_view own_settings_key = "when_back";

    bool IsNewAlbum() const;
    bool IsOpeningAlbum() const;
    bool IsStartingUp() const;
    ASG_Record Preferences() const; // Of the album settings.
    ASG_Record PreferencesForWriting() const;

    bool IsFixedLayout() const { return settings().GetAlbumType() == ASG_AlbumType::fixed_layout; }
    const ASG_FixedLayout& LayoutInEffect() const; // Throws an ASG_AlbumTypeException for none.

    template <class List, class T, class Projection = std::identity>
    static std::optional<int> IndexOf(const List& list, const T& value, Projection project = {}) {
        const auto found = std::ranges::find(list, value, project);
        if (found == std::end(list))
            return std::nullopt;
        return static_cast<int>(found - std::begin(list));
    }

    template <class List>
    static ASG_Names NamesOf(const List& list) {
        ASG_Names names;
        for (const auto& entry : list)
            names.push_back(entry.name);
        return names;
    }

private:
    template <class T>
    static constexpr bool is_length =
        std::is_same_v<T, double> || std::is_same_v<T, ASG_Size> || std::is_same_v<T, ASG_Margins>;

    ASG_Orchestrator* orchestrator_;
};
