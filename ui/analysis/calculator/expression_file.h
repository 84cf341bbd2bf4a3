#pragma once

#include <QStringList>
#include <string>

#include "platform/door.h"

/// Expression lists (".exp"): one expression a line, in the system's ANSI code page. Failures throw `FileError`.
namespace gridman LU_DOOR {

QStringList readExpressions(const std::string& path);

/// Adds a line and makes the file if need be. The earlier lines stay as they are, also when the disk is full.
void appendExpression(const std::string& path, const QString& expression);

}  // namespace gridman
