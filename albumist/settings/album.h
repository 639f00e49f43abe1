// The album, as its settings see it. The album's model stands on this library and fills this in.
#pragma once

#include "ici/ici.h"

// Of a cover, or of the page numbers. Albums of a type that has no such thing say `none`.
enum class ASG_ItemState { on = 0, off = 1, none = 2 };

class ASG_Album {
public:
    virtual ~ASG_Album() = default;

    // The album's own structures; NULL when it has none or its script fails.
    virtual ici::Root GetFixedSettings() = 0;
    virtual ici::Root GetBookletSettings() = 0;
    virtual ici::Root GetContactSheetSettings() = 0;
    virtual ici::Root GetPrinterSettings() = 0;
    virtual ici::Root GetMarginSettings() = 0;

    // The album may keep the structure and add to it. NULL stands for none. False when its script
    // fails.
    virtual bool SetFixedSettings(const ici::Value& settings) = 0;
    virtual bool SetBookletSettings(const ici::Value& settings) = 0;
    virtual bool SetContactSheetSettings(const ici::Value& settings) = 0;
    virtual bool SetPrinterSettings(const ici::Value& settings) = 0;
    virtual bool SetMarginSettings(const ici::Value& settings) = 0;

    virtual ASG_ItemState GetFrontCoverState() = 0;
    virtual ASG_ItemState GetBackCoverState() = 0;
    virtual ASG_ItemState GetPageNumberingState() = 0;
    virtual void SetCovers(ASG_ItemState front, ASG_ItemState back) = 0;
    virtual void SetPageNumbering(ASG_ItemState state) = 0;

    // All settings are stored; the pages have to follow them.
    virtual void UpdateToNewSettings() = 0;

    // The application's printer has been set for this album. Its media type may be another one,
    // which the automatic correction of photos has to know.
    virtual void NotePrinterMedia() {}
};
