// Tells the skin resources what the words of skin files mean to the toolkit.
#pragma once

namespace zn {

// Call this before a skin is loaded. A second call changes nothing.
void SkinVocabularyTables();

}  // namespace zn
