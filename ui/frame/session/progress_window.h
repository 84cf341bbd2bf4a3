#pragma once

#include <QElapsedTimer>
#include <QWidget>
#include <cstddef>
#include <vector>

#include "platform/door.h"

class QLabel;
class QProgressBar;
class QPushButton;
class QSystemTrayIcon;

namespace gridman LU_DOOR {

/// Shows the progress window with a translated text for as long as it lives. Inside another use it only changes the
/// text, which comes back afterwards.
class ProgressScope {
public:
    explicit ProgressScope(const QString& text);
    ~ProgressScope();
    ProgressScope(const ProgressScope&) = delete;
    ProgressScope& operator=(const ProgressScope&) = delete;

private:
    std::size_t outerUses_;
};

/// The callbacks for engines: 1 to go on, 0 when the user has cancelled. They work without a window, too.
int luUpdateProgress(int percent) noexcept;
int luUpdateProgressText(const char* text) noexcept;

/// For other libraries, which show the window themselves. `kind` 0 to 2 chooses its picture. Both answer 1, or 0 when
/// they failed.
int luInitProgress(const char* text, int kind) noexcept;
int luDestroyProgress() noexcept;

/// The window "Processing". While it shows, all other windows are painted but take no input.
class TProgress : public QWidget {
public:
    TProgress();

    /// Begins a use with this text. Uses may lie inside each other. A cancel holds until the outermost has heard of it.
    void begin(const QString& text);
    /// Ends all uses but that many of the outermost.
    void endDownTo(std::size_t remainingUses);
    std::size_t uses() const { return texts_.size(); }

    void showLogo(int kind);
    /// These show a percentage or a text. False when the user has cancelled; the window is then hidden.
    bool report(int percent);
    bool report(const QString& text);

    void Button1Click();  ///< Cancel

    QLabel* Label1;        ///< what is being done
    QLabel* Image1;        ///< the picture of kind 0
    QLabel* Image2;        ///< of kind 1
    QLabel* Image3;        ///< of kind 2
    QProgressBar* Gauge1;  ///< the percentage
    QPushButton* Button1;  ///< Cancel
    /// The icon in the system tray, on a desktop that has one.
    QSystemTrayIcon* TBNArea1;

protected:
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;

private:
    void FormShow();
    void FormHide();
    void showPercent(int percent);
    void handleEvents();
    bool goesOn();

    std::vector<QString> texts_;
    QElapsedTimer sinceEvents_;
    int percent_ = 0;
    bool isCancelled_ = false;
    bool isHandlingEvents_ = false;
    bool keyWasPressed_ = false;
};

/// The one such window, made when it is first needed.
TProgress& progressWindow();

}  // namespace gridman
