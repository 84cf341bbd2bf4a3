#pragma once

#include "about/banner.h"

namespace viewer {

/// The picture at the program's start. It goes after some seconds, or with a key or click that then does nothing else.
class CSplashWnd : public about::Banner {
public:
    /// Shows the window, which frees itself.
    static void ShowSplashScreen(QWidget& frame);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    explicit CSplashWnd(QWidget& frame);
};

}  // namespace viewer
