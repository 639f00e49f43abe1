// Makes the web album's buttons and web pages, once its pictures are there.
//
// The pages come from the files in `templates`, which the album script alb_ewfm.ici fills in. It
// calls EWFM_generate_token for each [token] that it lists for a page, and the maker answers from
// where it stands: which page, photo or thumbnail is being written. frame_tokens.cpp has them all.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "albumist/export/file_names.h"
#include "albumist/export/writing.h"
#include "albumist/foundation/geometry.h"
#include "ici/ici.h"

class AB_AlbumDoc;

class EW_FrameMaker {
public:
    explicit EW_FrameMaker(AB_AlbumDoc& document) : document_(document) {}

    // The folder ends in a backslash. The scale is that of the pages' pictures, which show
    // `bounds`.
    void Setup(const std::string& folder, const std::string& stamp, int level, double page_scale,
               const UT_Rect& bounds);
    // Makes the next few files, so that the window has its turn in between. False after the last.
    // Throws what the person is to read.
    bool GenerateNext();
    void AddFile(EW_SmallFile file) { files_.push_back(std::move(file)); }
    std::vector<EW_SmallFile> TakeFiles() { return std::exchange(files_, {}); }
    std::string GetMainPagePath() const;

    static std::vector<EW_FilePattern> BuildFileLists(); // All that it makes.

    ici::Value ToScript() const;                    // Scripts know it as `frame_maker`.
    std::string ExpandToken(std::string_view name); // Throws when it cannot.

private:
    struct Tokens;

    void MakeFrameset();
    void MakeAlbumPage();
    void MakeFrames();

    AB_AlbumDoc& document_;
    std::string root_;
    std::string stamp_;
    int level_ = 1;
    double page_scale_ = 1;
    UT_Rect bounds_;
    int page_count_ = 1;
    std::vector<EW_SmallFile> files_; // Made, and not yet taken.

    // What is being made. Numbers count from 1, those of photos through the whole album.
    ici::Root page_;
    ici::Root photo_;
    int page_number_ = 0;
    int photo_number_ = 1;
    int thumbnail_index_ = 1;
};

// Gives the album scripts EWFM_generate_token.
void EWFM_RegisterScriptFunctions();
