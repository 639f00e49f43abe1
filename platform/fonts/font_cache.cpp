#include "platform/fonts/font_cache.h"

#include <algorithm>
#include <list>
#include <mutex>
#include <tuple>

namespace platform {
namespace {

// The most recently used entry is first, and the last one goes when there are too many. The lists
// are short, so looking through them costs less than keeping an index.
template <typename Key, typename Value>
class RecentlyUsed {
public:
    explicit RecentlyUsed(size_t most) : most_(most) {}

    std::shared_ptr<const Value> Find(const Key& key) {
        std::lock_guard guard(mutex_);
        auto entry = std::find_if(entries_.begin(), entries_.end(),
                                  [&key](const Entry& each) { return each.first == key; });
        if (entry == entries_.end())
            return nullptr;
        entries_.splice(entries_.begin(), entries_, entry);
        return entry->second;
    }

    void Add(const Key& key, std::shared_ptr<const Value> value) {
        std::lock_guard guard(mutex_);
        entries_.emplace_front(key, std::move(value));
        if (entries_.size() > most_)
            entries_.pop_back();
    }

    void Compact() {
        std::lock_guard guard(mutex_);
        entries_.remove_if([](const Entry& entry) { return entry.second.use_count() == 1; });
    }

private:
    using Entry = std::pair<Key, std::shared_ptr<const Value>>;
    std::mutex mutex_;
    std::list<Entry> entries_;
    size_t most_;
};

using FontKey = std::tuple<const InstalledFont*, bool, bool>;
using SizeKey = std::pair<const Font*, int>;

struct Cache {
    RecentlyUsed<FontKey, Font> fonts{64};
    RecentlyUsed<SizeKey, SizedFont> sizes{
        128}; // A size keeps its font alive, so the key stays its own.
};

Cache& GetCache() {
    static Cache cache;
    return cache;
}

std::shared_ptr<const Font> Open(const FontChoice& choice) {
    FontKey key(choice.font, choice.make_bold, choice.make_italic);
    std::shared_ptr<const Font> font = GetCache().fonts.Find(key);
    if (!font) {
        std::error_code error;
        font = Font::FromFile(choice.font->path, choice.font->index,
                              {choice.make_bold, choice.make_italic}, error);
        if (font)
            GetCache().fonts.Add(key, font);
    }
    return font;
}

} // namespace

std::shared_ptr<const Font> OpenFont(const FontRequest& request) {
    std::optional<FontChoice> choice = ChooseFont(request);
    return choice ? Open(*choice) : nullptr;
}

std::shared_ptr<const Font> OpenFontOrSubstitute(const FontRequest& request) {
    if (std::shared_ptr<const Font> font = OpenFont(request))
        return font;
    FontRequest other = request;
    other.face = SubstituteFace(request.character_set);
    return OpenFont(other);
}

std::shared_ptr<const SizedFont> OpenSizedFont(const FontRequest& request, int pixels) {
    std::shared_ptr<const Font> font = OpenFontOrSubstitute(request);
    if (!font)
        return nullptr;
    SizeKey key(font.get(), pixels);
    std::shared_ptr<const SizedFont> sized = GetCache().sizes.Find(key);
    if (!sized) {
        sized = std::make_shared<SizedFont>(font, pixels);
        GetCache().sizes.Add(key, sized);
    }
    return sized;
}

void CompactFonts() {
    GetCache().sizes.Compact();
    GetCache().fonts.Compact();
}

} // namespace platform
