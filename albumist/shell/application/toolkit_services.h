// What the toolkit asks of the program: pictures from the image worker, preferences and help.
#pragma once

#include <map>
#include <memory>

#include "albumist/toolkit/look/services.h"

class AB_App;

class AB_ToolkitServices : public VQK_Services {
public:
    explicit AB_ToolkitServices(AB_App& app);
    ~AB_ToolkitServices() override;

    void RequestPicture(uint64_t number, const VQK_PictureOrder& order,
                        VQK_PictureReply reply) override;
    void CancelPicture(uint64_t number) override;
    APP_Prefs* GetPreferences() override;
    void ShowHelp(uint32_t topic, uint32_t command) override;
    std::array<int, 4> GetProgramVersion() override;

private:
    class AwaitedPicture;

    AB_App& app_;
    std::map<uint64_t, std::unique_ptr<AwaitedPicture>> awaited_;
    std::unique_ptr<AwaitedPicture> answered_; // The last one cannot end while it is being told.
};
