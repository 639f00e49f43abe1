#include "platform/controls/list_items.h"

#include <algorithm>

#include "platform/base/text.h"

namespace platform {

int ListItems::SortedPlace(std::string_view text) const {
    const auto place = std::upper_bound(items_.begin(), items_.end(), text,
                                        [](std::string_view a, const std::unique_ptr<ListItem>& b) {
                                            return CompareNoCase(a, b->text) < 0;
                                        });
    return static_cast<int>(place - items_.begin());
}

int ListItems::Find(std::string_view text, int after, bool whole) const {
    const int start = Has(after) ? after + 1 : 0;
    for (int i = 0; i < size(); i++) {
        const int index = (start + i) % size();
        const std::string& one = (*this)[index].text;
        if (whole ? EqualNoCase(one, text) : StartsWithNoCase(one, text))
            return index;
    }
    return -1;
}

} // namespace platform
