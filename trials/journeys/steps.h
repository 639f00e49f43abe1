// What people do in Albumist, in the words in which they would tell it.
#pragma once

#include "trials/journeys/desk.h"

// Copies of the sample photos, as 01.jpg, 02.jpg and so on in a new folder.
std::vector<std::string> FillFolder(const std::string& folder, int count);

// The large view with three pages side by side; `across` and `down` count from 0 to 1 on a page.
void ShowThreeColumns(Desk& desk);
std::vector<platform::Rect> FirstRowOfPages(Desk& desk);
platform::Point OnPage(Desk& desk, size_t page, double across, double down);

void SelectAllPhotosOf(Desk& desk, const std::string& folder); // The picker stays open.
void WaitForPhotos(Desk& desk);
void ChoosePrinter(Desk& desk, const std::string& name);
void ChooseTheme(Desk& desk, const std::string& name); // One that is in sight at first.
void WriteOn(Desk& desk, platform::Point item, const std::string& text);
void OpenEditorAndCrop(Desk& desk, platform::Point photo);
void SaveAs(Desk& desk, const std::string& path);
void Print(Desk& desk); // Returns when the printer has it all.
void ExportPictures(Desk& desk, const std::string& folder);
