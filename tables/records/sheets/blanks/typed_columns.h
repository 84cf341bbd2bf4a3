#pragma once

#include "tables/records/sheets/blanks/text_reading.h"
#include "tables/records/sheets/blanks/title_words.h"

namespace tabrix {

/// The cheapest way to read a text whose cells just follow each other, as people type them. It costs less than `most`,
/// or is `impossible`.
Reading readAsTyped(const BlankText& text, const TitleWords& titles, double most);

}  // namespace tabrix
