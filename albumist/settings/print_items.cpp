#include "albumist/settings/print_items.h"

#include "albumist/settings/printer/record.h"

ici::Value PRT_PrintItem::ToScript() const {
    ASG_Record item = ASG_Record::Make();
    item.Set("igob", igob);
    if (!matrix.ApproxEqual({}))
        item.Set("mx", matrix);
    if (clip != PRT_Clip())
        item.Set("bounds", PRT_RenderMap::SlotBounds(clip));
    return item.ToScript();
}

ici::Value PRT_PrintSidesToScript(std::span<const PRT_PrintSide> sides) {
    const ici::Value all = Scripting().make_array(sides.size());
    for (const PRT_PrintSide& side : sides) {
        const ici::Value items = Scripting().make_array(side.size());
        for (const PRT_PrintItem& item : side)
            Scripting().push(items, item.ToScript());
        Scripting().push(all, items);
    }
    return all;
}
