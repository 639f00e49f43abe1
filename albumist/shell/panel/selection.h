// What is selected in an album view, as the panel needs it: as script objects, which outlast the
// view's items. All lists are in the order of the view's selection.
#pragma once

#include <vector>

#include "albumist/document/album_records.h"

class AB_AlbumDoc;
class AB_AlbumView;

using ScriptObjects = std::vector<ici::Root>;

// Those that can wear artwork of a kind. Page numbers wear none.
ScriptObjects GetSelectedObjects(const AB_AlbumView& view, ArtKind kind);
// The pages, and then the photos: what a new text or new clip art can go onto. That is for the page
// that was clicked, and not for those that its layout has added.
ScriptObjects GetSelectedParents(const AB_AlbumView& view);
// Those whose look a person can change: page numbers too, but not what the camera says.
ScriptObjects GetSelectedTexts(const AB_AlbumView& view);
// A change of the look reaches those on the selected photos, too, but for what the camera says. A
// single photo is the place of a new text, and the look is for that.
ScriptObjects WithTextsOnPhotos(const AB_AlbumView& view, ScriptObjects selected_texts);
// The selected pages and those of the selected photos, each once.
ScriptObjects GetPagesOfSelection(const AB_AlbumView& view);

// False for what was deleted or undone, lies on such a thing, or belongs to an album before.
bool IsInAlbum(const ici::Value& item, const AB_AlbumDoc& album);
bool Contains(const ScriptObjects& objects, const ici::Value& wanted);
bool AreSameObjects(const ScriptObjects& a, const ScriptObjects& b);

// And goes to them when none is in sight. The selection stays when the view does not have them.
void SelectScriptObjects(AB_AlbumView& view, const ScriptObjects& objects);
