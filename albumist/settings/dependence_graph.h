// Knows which of many settings have to be computed again. It holds no values, only a state for each
// setting and the rules that say which follows from which.
//
// When a setting takes a new value, those that follow from it directly are `changed`, and all that
// follow from these are `stale`. A stale setting is valid again without any work if all it follows
// from come out as they were. So a change travels exactly as far as it makes a difference.
//
// A graph is a small value: a copy keeps all states for going back.
#pragma once

#include <array>
#include <bitset>
#include <cstddef>
#include <cstdint>

enum class STG_State : uint8_t { uncomputed, valid, changed, stale };

template <class Setting, size_t count>
class STG_DependenceGraph {
public:
    // ---- The rules, which all graphs of these settings share

    static void AddDependency(Setting prerequisite, Setting dependent) {
        direct_[Index(prerequisite)].set(Index(dependent));
        reached_[Index(prerequisite)].set(Index(dependent));
    }
    // After the last rule: finds what follows through chains of rules.
    static void CloseDependencies() {
        for (size_t between = 0; between < count; between++) {
            for (Dependents& dependents : reached_) {
                if (dependents[between])
                    dependents |= reached_[between];
            }
        }
    }
    static bool FollowsDirectly(Setting dependent, Setting prerequisite) {
        return direct_[Index(prerequisite)][Index(dependent)];
    }
    static bool Follows(Setting dependent, Setting prerequisite) {
        return reached_[Index(prerequisite)][Index(dependent)];
    }

    // ---- The states

    STG_State State(Setting setting) const { return states_[Index(setting)]; }
    bool IsValid(Setting setting) const { return State(setting) == STG_State::valid; }
    bool WasComputed(Setting setting) const { return State(setting) != STG_State::uncomputed; }

    void ResetStates() { states_.fill(STG_State::uncomputed); }

    void MarkChanged(Setting setting) {
        states_[Index(setting)] = STG_State::changed;
        for (size_t other = 0; other < count; other++) {
            if (reached_[Index(setting)][other] && states_[other] == STG_State::valid)
                states_[other] = STG_State::stale;
        }
    }
    void MarkChangedIfPending(Setting setting) {
        if (State(setting) == STG_State::valid || State(setting) == STG_State::stale)
            MarkChanged(setting);
    }

    // The setting has taken a new value.
    void SetValid(Setting setting) {
        for (size_t other = 0; other < count; other++) {
            if (direct_[Index(setting)][other])
                MarkChangedIfPending(static_cast<Setting>(other));
        }
        states_[Index(setting)] = STG_State::valid;
    }
    void SetValidIf(Setting setting, bool changed) {
        if (changed)
            SetValid(setting);
        else
            states_[Index(setting)] = STG_State::valid;
    }

    // For a setting whose prerequisites are all valid: true when it was only stale.
    bool ClearStale(Setting setting) {
        if (State(setting) != STG_State::stale)
            return false;
        states_[Index(setting)] = STG_State::valid;
        return true;
    }

    void InvalidateAll() {
        for (STG_State& state : states_) {
            if (state != STG_State::uncomputed)
                state = STG_State::changed;
        }
    }

private:
    using Dependents = std::bitset<count>;

    static constexpr size_t Index(Setting setting) { return static_cast<size_t>(setting); }

    static inline std::array<Dependents, count> direct_;
    static inline std::array<Dependents, count> reached_;
    std::array<STG_State, count> states_{};
};
