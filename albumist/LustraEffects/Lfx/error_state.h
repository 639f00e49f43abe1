// Why something failed. The engine has one pending error for all threads, and keeps the first until
// it is cleared. Texts are found by code in ranges, of which the one added last answers first.
#pragma once

#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <vector>

enum LFX_ErrorCode {
    LFX_error_general = 7100000,
    LFX_error_out_of_memory = 7100001,
    LFX_error_writing = 7100004,
    LFX_error_loading = 7100006,
    LFX_error_parsing = 7100007,
    LFX_error_generating = 7100008,
    LFX_error_rendering = 7100009,

    LFX_error_fill_module = 7101000, // Particle, Knotwork and Image share these.
    LFX_error_no_graphics = 7101005,
    LFX_error_reference_height = 7101006,
    LFX_error_packing = 7101008,
    LFX_error_outline_too_small = 7101009,
    LFX_error_outline_packing = 7101011,

    LFX_error_ripple = 7102000,
    LFX_error_fill = 7103000,

    LFX_error_generation = 7199000,
    LFX_error_generation_argument = 7199001,
    LFX_error_generation_overflow = 7199002,
    LFX_error_generation_value = 7199003,
};

// One text for each code from the lowest on. A text may ask for %d, %s and %f.
struct LFX_ErrorRange {
    int lowest = 0;
    std::span<const std::string_view> texts;

    bool Covers(int code) const { return code >= lowest && code < lowest + std::ssize(texts); }
    std::string_view GetText(int code) const { return texts[code - lowest]; }
};

class LFX_ErrorState {
public:
    LFX_ErrorState();

    void Set(int code, std::string_view text = {}) { Format(code, 0, text, 0); }
    void Set(int code, int integer) { Format(code, integer, {}, 0); }
    void Set(int code, double real) { Format(code, 0, {}, real); }
    void Set(int code, std::string_view text, int integer) { Format(code, integer, text, 0); }
    void Set(int code, std::string_view text, double real) { Format(code, 0, text, real); }
    void Format(int code, int integer, std::string_view text, double real);
    // Takes the place of a pending error, whose message follows the text after an empty line.
    void SetAround(int code, std::string text);
    // Takes the place of a pending error with this thread's error of the composition library.
    void TakeRendrixError();
    void Clear();

    bool IsSet() const;
    int GetCode() const;
    std::string GetMessage() const;

    void AddErrorRange(const LFX_ErrorRange& range);

private:
    mutable std::recursive_mutex mutex_;
    std::vector<LFX_ErrorRange> ranges_;
    bool pending_ = false;
    int code_ = 0;
    std::string message_;
};

LFX_ErrorState& LFX_Errors();
