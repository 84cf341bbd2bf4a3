#include "ui/manager/file_scan.h"

#include <QLabel>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/number_text.h"

namespace gridman {
namespace {

using platform::ui::toUtf8;

constexpr int earliestYear = 1900;
constexpr int millisecondsBetweenEvents = 30;

bool compares(qint64 value, Comparison comparison, qint64 limit) {
    switch (comparison) {
        case fctEqual: return value == limit;
        case fctGreaterThan: return value > limit;
        case fctLessThan: return value < limit;
        case fctGreaterThanOrEqual: return value >= limit;
        case fctLessThanOrEqual: return value <= limit;
        default: return true;
    }
}

}  // namespace

EInvalidStartEndDate ScanDate::refusal(const char* reason) const {
    return EInvalidStartEndDate(std::string(end_ == End::Start ? "Invalid Start " : "Invalid End ") + reason);
}

void ScanDate::setYear(int year) {
    if (year != 0 && year <= earliestYear) {
        throw refusal(end_ == End::Start ? "Year: Year Must be > 1900 - Or Equal 0"
                                         : "Year: Year Must be > 1900 or Equal 0");
    }
    year_ = year;
}

void ScanDate::setMonth(int month) {
    if (month < 0 || month > 12) throw refusal("Month: Month Must be 0 < Month > 13 - Or Equal to 0");
    month_ = month;
}

void ScanDate::setDay(int day) {
    if (day != 0 && day != day_ && !QDate::isValid(hasYear() ? year_ : earliestYear, month_, day)) {
        throw refusal("Day: Day Must be 0 > Day < (Max for Month)");
    }
    day_ = day;
}

void TFileScan::StartScan() {
    if (!AppendItems) results_.clear();
    sinceEvents_.start();
    if (OnStartSearch) OnStartSearch();
    for (const QFileInfo& start : SearchAllDrives ? QDir::drives() : QFileInfoList{QFileInfo(Directory)}) {
        if (!scanFolder(start.filePath())) break;
    }
    if (OnEndSearch) OnEndSearch();
}

bool TFileScan::scanFolder(const QDir& folder) {
    constexpr QDir::SortFlags byName = QDir::Name | QDir::IgnoreCase;
    const QFileInfoList files = folder.entryInfoList(QDir::Files | FileType, byName);
    for (const QString& typed : FileSpecs.split(';', Qt::SkipEmptyParts)) {
        const std::string pattern = typed == "*.*" ? "*" : toUtf8(typed);
        for (const QFileInfo& file : files) {
            if (!platform::matchesPattern(toUtf8(file.fileName()), pattern)) continue;
            examine(file);
            if (!goesOn()) return false;
        }
    }
    if (!IncSubDir) return true;
    const QDir::Filters folders = QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks | DirType;
    return std::ranges::all_of(folder.entryInfoList(folders, byName), [this](const QFileInfo& inner) {
        if (OnFoundDirectory) OnFoundDirectory(inner);
        return goesOn() && scanFolder(inner.filePath());
    });
}

bool TFileScan::goesOn() {
    if (sinceEvents_.hasExpired(millisecondsBetweenEvents)) {
        platform::ui::pumpEvents();
        sinceEvents_.start();
    }
    if (MatchLimit > 0 && results_.size() >= MatchLimit) {
        results_ << "  *** Search Match Limit has been meet!  Search Stopped.";
        return false;
    }
    return !isAbandoned || !isAbandoned();
}

void TFileScan::examine(const QFileInfo& file) {
    if (CurrInfoLabel) CurrInfoLabel->setText(file.filePath());
    if (!passesFilters(file)) return;
    try {
        if (!SearchStrings.empty() && !accepts(toUtf8(file.filePath()))) return;
    } catch (const platform::FileError&) {
        results_ << "*** Error Scanning: " + file.filePath();
        return;
    }
    if (OnFoundFile) OnFoundFile(file);
    results_ << lineFor(file);
}

bool TFileScan::passesFilters(const QFileInfo& file) const {
    const QDateTime written = file.lastModified();
    if (!compares(file.size(), FileSizeComp, FileSize)) return false;
    if (!compares(written.date().daysTo(QDate::currentDate()), FileAgeComp, FileAge)) return false;
    const QDateTime start = StartDate.hasYear() ? StartDate.midnight() : QDate(earliestYear, 1, 1).startOfDay();
    const QDateTime end = EndDate.midnight();
    return !start.isValid() || !end.isValid() || (written > start && written < end);
}

QString TFileScan::lineFor(const QFileInfo& file) const {
    QString line = IncDirName ? file.filePath() : file.fileName();
    if (ShowSize) line += "  " + platform::ui::groupedText(static_cast<double>(file.size()), 0).rightJustified(12);
    if (ShowDate) line += file.lastModified().toString("  yyyy/MM/dd  HH:mm:ss");
    if (ShowAttr) {
        // Of volume, folder and archive a file here has none.
        line += QString("  ") + (platform::isReadOnly(toUtf8(file.filePath())) ? 'R' : '-') +
                (file.isHidden() ? 'H' : '-') + (file.isFile() ? '-' : 'S') + "---";
    }
    return line;
}

}  // namespace gridman
