// Offers the names of files and folders below a field in which a path is typed. The arrow keys,
// Tab and the mouse take one; Esc closes the offer. The field keeps the focus throughout.
//
//     FD_AutoComplete completion_;                       // A member of the dialog.
//     completion_.Attach(GetDlgItem(window(), IDC_PATH));
#pragma once

#include <future>
#include <string>
#include <vector>

#include "albumist/toolkit/scene/window_hook.h"
#include "platform/classes/window_object.h"

class FD_AutoComplete : private UT_WindowHook {
public:
    bool Attach(platform::WindowHandle edit);
    // Where relative names count from; empty for the current directory.
    void SetCurrentDirectory(std::string folder) { folder_ = std::move(folder); }

private:
    class Popup : public platform::CWnd {
    public:
        explicit Popup(FD_AutoComplete& owner) : owner_(owner) {}
        void Show();
        void Mark(int row);

    private:
        const platform::MessageMap& GetMessageMap() const override;
        void OnPaint();
        int OnMouseActivate() { return platform::MA_NOACTIVATE; }
        void OnMouseMove(uint32_t keys, platform::Point point);
        void OnLButtonUp(uint32_t keys, platform::Point point);
        int RowAt(platform::Point point) const;

        FD_AutoComplete& owner_;
        int top_row_ = 0;
    };

    // The offer does not follow a dialog that moves.
    class DialogWatch : public UT_WindowHook {
    public:
        explicit DialogWatch(FD_AutoComplete& owner) : owner_(owner) {}

    private:
        bool WindowProc(platform::WindowHandle, uint32_t message, platform::WParam,
                        platform::LParam, platform::LResult&) override;
        FD_AutoComplete& owner_;
    };

    bool WindowProc(platform::WindowHandle edit, uint32_t message, platform::WParam wparam,
                    platform::LParam lparam, platform::LResult& result) override;
    bool WantsKey(platform::WParam key) const;
    void PressKey(platform::WParam key);
    int CountOffer() const { return static_cast<int>(offer_.size()); }
    void MakeOffer();
    std::vector<std::string> LookFor(const std::string& typed);
    void Try(int row);
    void Take(int row);
    void Close();

    platform::WindowHandle edit_ = 0;
    std::string folder_;
    std::vector<std::string> offer_;
    std::future<void> search_; // The latest, which may still be waiting for its disk.
    int marked_ = -1;
    bool writing_ = false; // The new text of the field is one of the offer.
    Popup popup_{*this};
    DialogWatch watch_{*this};
};
