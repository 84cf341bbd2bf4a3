/*
 * Reads expression lists line by line, and adds to them by writing the whole file anew with one
 * more line at the end.
 */
#include "ui/analysis/calculator/expression_file.h"

#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/app.h"

namespace gridman {

QStringList readExpressions(const std::string& path) {
    QStringList expressions;
    platform::TextFile file(path);
    for (std::string line; file.readLine(line);) expressions << platform::ui::fromAnsi(line);
    return expressions;
}

void appendExpression(const std::string& path, const QString& expression) {
    std::string lines = platform::fileExists(platform::resolvePath(path)) ? platform::readWholeFile(path) : "";
    // Without this, the new expression would join a last line that lacks its line break.
    if (!lines.empty() && !lines.ends_with('\n')) lines += "\r\n";
    platform::writeWholeFile(path, lines + platform::ui::toAnsi(expression) + "\r\n");
}

}  // namespace gridman
