// The album-mode computer's booklets: pages a side, binding, and where pages lie on the sheets.
#include "albumist/settings/album_mode_computer.h"

namespace {

// In albums, by binding.
constexpr const char* album_binding_words[] = {nullptr, "left", "top", "left_intlv", "top_intlv"};
static_assert(std::size(album_binding_words) == static_cast<size_t>(ASG_Binding::count));

// What a binding leaves of the page at least.
constexpr double unbound_width = 15;

// Those of the printer's values that are possible, in the printer's order.
template <class T>
std::vector<T> Among(const std::vector<T>& allowed, const std::vector<T>& possible) {
    std::vector<T> both;
    for (const T& value : allowed) {
        if (std::ranges::count(possible, value) > 0 && std::ranges::count(both, value) == 0)
            both.push_back(value);
    }
    return both;
}

} // namespace

// ---- Pages a side

void ASG_AlbModeComputer::ComputePagesPerSideList() {
    DistrustStale(PagesPerSideList); // The printer's options are by album type.
    Compute(PagesPerSideList, {DuplexOn, AlbumTypeOptions, AlbumMode}, pages_per_side_list_, [&] {
        const std::vector<int> possible = {1, 2};
        const ASG_BindingOptions* options = settings().GetAlbumTypeOptions();
        return options ? Among(options->pages_per_side, possible) : possible;
    });
}

void ASG_AlbModeComputer::ComputePagesPerSideIndex() {
    Compute(PagesPerSideIndex, {PagesPerSideList, AlbumBookletSettings}, pages_per_side_index_,
            [&] {
                const std::optional<int> stored =
                    IsNewAlbum() ? Preferences().Int("booklet_pages_per_side")
                                 : ASG_Record(album_booklet_).Int("pages_per_side");
                const int wanted = graph().WasComputed(PagesPerSideValue) ? pages_per_side_value_
                                                                          : stored.value_or(1);
                // Four were offered once.
                return IndexOf(pages_per_side_list_, wanted == 4 ? 2 : wanted).value_or(0);
            });
}

void ASG_AlbModeComputer::ComputePagesPerSideValue() {
    Compute(PagesPerSideValue, {PagesPerSideList, PagesPerSideIndex}, pages_per_side_value_,
            [&] { return pages_per_side_list_[pages_per_side_index_]; });
}

void ASG_AlbModeComputer::ComputePagesPerSide() {
    Compute(PagesPerSide, {AlbumMode, PagesPerSideValue}, pages_per_side_,
            [&] { return IsBooklet() ? pages_per_side_value_ : 1; });
}

void ASG_AlbModeComputer::SetPagesPerSideIndex(int index) {
    Choose(PagesPerSideIndex, pages_per_side_index_, index, pages_per_side_list_,
           PagesPerSideValue);
}

// ---- Binding

void ASG_AlbModeComputer::ComputeBindingList() {
    const Settings prerequisites = {AlbumMode, DuplexOn, PagesPerSide, Orientation,
                                    AlbumTypeOptions};
    Compute(BindingList, prerequisites, bindings_, [&] {
        using enum ASG_Binding;
        std::vector<ASG_Binding> possible;
        if (!IsBooklet())
            return possible;
        if (pages_per_side_ == 1)
            possible = {none, left, top};
        else if (!settings().IsDuplexOn())
            possible = {left, top};
        else // The fold is the spine.
            possible = {settings().GetOrientation() == PP_Orientation::portrait ? left : top};
        const ASG_BindingOptions* options = settings().GetAlbumTypeOptions();
        return options ? Among(options->bindings, possible) : possible;
    });
}

ASG_Binding ASG_AlbModeComputer::WantedBinding() const {
    if (graph().WasComputed(Binding))
        return binding_;
    if (IsNewAlbum())
        return static_cast<ASG_Binding>(Preferences().Int("booklet_binding").value_or(0));
    const std::optional<std::string> word = ASG_Record(album_booklet_).Text("binding");
    if (word == "left" || word == "left_intlv")
        return ASG_Binding::left;
    return word == "top" || word == "top_intlv" ? ASG_Binding::top : ASG_Binding::none;
}

void ASG_AlbModeComputer::ComputeBindingIndex() {
    Compute(BindingIndex, {BindingList, AlbumBookletSettings}, binding_index_,
            [&] { return IndexOf(bindings_, WantedBinding()).value_or(0); });
}

void ASG_AlbModeComputer::ComputeBinding() {
    Compute(Binding, {BindingList, BindingIndex}, binding_,
            [&] { return bindings_.empty() ? ASG_Binding::none : bindings_[binding_index_]; });
}

void ASG_AlbModeComputer::SetBindingIndex(int index) {
    Choose(BindingIndex, binding_index_, index, bindings_, Binding);
}

void ASG_AlbModeComputer::ComputeBindingDistLimit() {
    Compute(BindingDistLimit, {Binding, PageSize}, distance_limit_, [&] {
        if (binding_ == ASG_Binding::none)
            return 0.0;
        const ASG_Size page = settings().GetPageSize();
        return (ASG_IsBoundTop(binding_) ? page.height : page.width) - unbound_width;
    });
}

// Nobody asks for a distance: the margins make room for the binding.
void ASG_AlbModeComputer::ComputeBindingDist() {
    Compute(BindingDist, {BindingDistLimit, AlbumBindingDist}, distance_,
            [&] { return std::min(0.0, distance_limit_); });
}

// ---- The sheets

void ASG_AlbModeComputer::ComputeRenderMap() {
    Compute(RenderMap, {PagesPerSide, DuplexOn, Orientation, Binding, PrinterPageSize}, [&] {
        const PRT_RenderMap::Booklet booklet{pages_per_side_, settings().IsDuplexOn(),
                                             settings().GetOrientation(), binding_};
        render_map_ = PRT_RenderMap::Make(booklet, settings().GetPrinterPageSize());
    });
}

void ASG_AlbModeComputer::ComputeBookletSettings() {
    Compute(BookletSettings, {AlbumMode, PagesPerSide, Binding, BindingDist, RenderMap}, [&] {
        booklet_settings_.reset();
        if (!IsBooklet())
            return;
        ASG_Record booklet = ASG_Record::Make();
        if (pages_per_side_ != 1)
            booklet.Set("pages_per_side", pages_per_side_);
        booklet.Set("binding", album_binding_words[static_cast<int>(binding_)]);
        booklet.Set("binding_dist", distance_);
        if (render_map_)
            booklet.Set("render_page_map_", render_map_->MakeScriptHandle());
        booklet_settings_ = ICI_Hold(booklet.ToScript());
    });
}
