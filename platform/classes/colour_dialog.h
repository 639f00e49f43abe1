// Lets a person choose a colour: from a palette, from the colours kept before, or freely.
#pragma once

#include <array>

#include "platform/classes/dialog_object.h"

namespace platform {

using ColourDialogFlags = uint32_t;
constexpr ColourDialogFlags CC_RGBINIT = 1; // Always so here, like the next one.
constexpr ColourDialogFlags CC_FULLOPEN = 2;

class CColorDialog : public CDialog {
public:
    static constexpr std::string_view class_name = "CColorDialog";

    explicit CColorDialog(Colour colour = black, uint32_t flags = CC_FULLOPEN,
                          WindowHandle parent = 0);
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CColorDialog>(); }

    intptr_t DoModal() override;
    Colour GetColor() const { return colour_; }
    void SetCurrentColor(Colour colour);

    // The colours that a person keeps, for all dialogs of the process.
    static std::array<Colour, 16>& GetSavedCustomColors();

protected:
    bool OnInitDialog() override;

    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void OnLButtonDown(uint32_t keys, Point point);
    void OnMouseMove(uint32_t keys, Point point);
    void OnLButtonUp(uint32_t keys, Point point);
    void OnNumberChanged(uint32_t id);
    void OnAddOwn();

private:
    void Arrange();
    void Pick(Point point);
    void ShowNumbers();

    Colour colour_;
    WindowHandle owner_ = 0;
    double hue_ = 0; // Of the last colour that had one, so that grey does not lose it.
    double saturation_ = 0;
    size_t next_own_ = 0;
    bool showing_ = false; // The numbers change because the colour did.
};

} // namespace platform
