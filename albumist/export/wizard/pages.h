// The four pages of the export wizard, in their order.
#pragma once

#include "albumist/export/wizard/page.h"

class EW_Choose : public EW_WizardPage {
public:
    explicit EW_Choose(EW_Orchestrator& job);
    void Refresh() override;

private:
    const platform::MessageMap& GetMessageMap() const override;
    void OnKind(uint32_t button);
    void ShowKind();
};

class EW_Path : public EW_WizardPage {
public:
    explicit EW_Path(EW_Orchestrator& job);
    void Refresh() override;
    bool CanLeave() override;
    bool CanGoNext() override { return true; }

private:
    const platform::MessageMap& GetMessageMap() const override;
    void OnFolderTyped();
    void OnBrowse();
};

class EW_Resolution : public EW_WizardPage {
public:
    explicit EW_Resolution(EW_Orchestrator& job);
    void Refresh() override;
    bool CanLeave() override;
    bool CanGoNext() override { return true; }

private:
    bool OnInitDialog() override;
    const platform::MessageMap& GetMessageMap() const override;
    void OnLevelChosen();
};

class EW_Progress : public EW_WizardPage {
public:
    explicit EW_Progress(EW_Orchestrator& job);
    void Refresh() override;
    bool StartsExport() const override { return true; }
    bool CanLeave() override { return !job_.IsStarted(); }
    bool CanGoBack() override { return !job_.IsStarted(); }
    bool CanCancel() override { return job_.IsStarted(); }
    std::string GetNextButtonText() override;

private:
    void ShowFolder(const std::string& folder);
};
