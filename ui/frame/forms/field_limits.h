#pragma once

#include <QString>

#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"

/// The limits of number fields, each with what the user is told. A message is translated, and one that ends with a
/// blank is followed by the limit. Without a message the number is refused silently.
///
///     refuseUpTo(edit, 0, "Cell Size must be greater than 0");
///     refuseFrom(edit, diagonal / 2, "Cell Size must be less than ");
namespace gridman LU_DOOR {

void refuseBelow(TDoubleEdit* edit, double least, const QString& message = {});
void refuseAbove(TDoubleEdit* edit, double most, const QString& message = {});
/// These two refuse the limit itself too.
void refuseUpTo(TDoubleEdit* edit, double limit, const QString& message = {});
void refuseFrom(TDoubleEdit* edit, double limit, const QString& message = {});

/// Puts a default into the field, without checks or events, with the decimals of `decimalsFor`.
void propose(TDoubleEdit* edit, double value);

}  // namespace gridman
