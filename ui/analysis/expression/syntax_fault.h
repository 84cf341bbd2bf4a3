#pragma once

#include "ui/analysis/expression/expression_text.h"

namespace gridman {

/// Reads a text that is not well formed from the left, as a person would, and tells the first place at which it cannot
/// go on. The grammar itself only knows that no split fits.
ExpressionFault findSyntaxFault(const ExpressionText& text);

}  // namespace gridman
