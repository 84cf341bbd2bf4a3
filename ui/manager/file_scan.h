#pragma once

#include <QDateTime>
#include <QDir>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QStringList>
#include <functional>
#include <stdexcept>

#include "platform/door.h"
#include "ui/manager/content_search.h"

class QLabel;

namespace gridman LU_DOOR {

class EInvalidStartEndDate : public std::invalid_argument {
public:
    using std::invalid_argument::invalid_argument;
};

enum Comparison { fctNone, fctEqual, fctGreaterThan, fctLessThan, fctGreaterThanOrEqual, fctLessThanOrEqual };

/// One end of a range of days, set piece by piece from the year down. 0 unsets a piece; what can be no date is refused
/// with `EInvalidStartEndDate`.
class ScanDate {
public:
    enum class End { Start, Last };

    explicit ScanDate(End end) : end_(end) {}

    void setYear(int year);
    void setMonth(int month);
    void setDay(int day);

    bool hasYear() const { return year_ != 0; }
    /// The beginning of that day; invalid while a piece is missing.
    QDateTime midnight() const { return QDate(year_, month_, day_).startOfDay(); }

private:
    EInvalidStartEndDate refusal(const char* reason) const;

    End end_;
    int year_ = 0;
    int month_ = 0;
    int day_ = 0;
};

/// Finds files by name, size, age and contents, folder by folder in the order of their names. Links to folders are not
/// followed. A long scan keeps the windows alive.
///
///     TFileScan scan;
///     scan.Directory = folder;
///     scan.FileSpecs = "*.grd;*.grc";
///     scan.StartScan();
///     list->addItems(scan.results());
class TFileScan : public ContentSearch {
public:
    QString Directory = "/";
    QString FileSpecs = "*.*";  ///< patterns parted by ";"
    /// `QDir::Hidden` and `QDir::System` let in such files, and such folders.
    QDir::Filters FileType = {};
    QDir::Filters DirType = {};
    bool IncSubDir = true;
    bool SearchAllDrives = false;  ///< in place of `Directory`

    qint64 FileSize = 0;
    Comparison FileSizeComp = fctNone;
    int FileAge = 0;  ///< in days; 0 for a file of today
    Comparison FileAgeComp = fctNone;
    /// The range of days, which counts only when the end has a year. A start without one is the beginning of 1900.
    ScanDate StartDate{ScanDate::End::Start};
    ScanDate EndDate{ScanDate::End::Last};
    int MatchLimit = 0;  ///< 0: none

    /// What a result holds beside the file's name.
    bool IncDirName = true;
    bool ShowSize = false;
    bool ShowDate = false;
    bool ShowAttr = false;
    bool AppendItems = false;  ///< to the results of earlier scans

    QLabel* CurrInfoLabel = nullptr;  ///< shows the file that is being looked at
    std::function<void()> OnStartSearch;
    std::function<void()> OnEndSearch;
    std::function<void(const QFileInfo& file)> OnFoundFile;
    std::function<void(const QFileInfo& folder)> OnFoundDirectory;
    /// Asked after each file and folder; true ends the scan.
    std::function<bool()> isAbandoned;

    void StartScan();
    /// A line for each file that was found or could not be read, and one for reaching the `MatchLimit`.
    const QStringList& results() const { return results_; }

private:
    /// These scan a folder, and ask whether to go on. Both are false when the whole scan is to end.
    bool scanFolder(const QDir& folder);
    bool goesOn();
    void examine(const QFileInfo& file);
    bool passesFilters(const QFileInfo& file) const;
    QString lineFor(const QFileInfo& file) const;

    QStringList results_;
    QElapsedTimer sinceEvents_;
};

}  // namespace gridman
