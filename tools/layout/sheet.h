// A sheet of small pages as SVG.
#pragma once

#include "albumist/document/layout/layout.h"

#include <string>

inline constexpr const char* layoutNames[] = {"0 none",
                                              "1 the album's boxes",
                                              "2 columns",
                                              "3 rows",
                                              "4 casual",
                                              "5 tilted",
                                              "6 radial",
                                              "7 ring",
                                              "8 curve",
                                              "9 full page",
                                              "10 two",
                                              "11 two by two",
                                              "12 four small",
                                              "13 to the edge",
                                              "14 contact sheet",
                                              "15 band of four",
                                              "16 band of three",
                                              "17 zigzag of four",
                                              "18 zigzag of three",
                                              "19 six",
                                              "20 eight"};

class Sheet {
public:
    Sheet(double pageWidth, double pageHeight) : width_(pageWidth), height_(pageHeight) {}

    void add(const std::string& name, const std::vector<AL_Rect>& photos);
    std::string text() const;

private:
    static constexpr int columns = 6;
    double cellWidth() const { return 1.15 * width_; }
    double cellHeight() const { return 1.15 * height_ + 0.08 * width_; }

    double width_;
    double height_;
    int pages_ = 0;
    std::string body_;
};
