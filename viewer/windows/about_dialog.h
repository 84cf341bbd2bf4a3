#pragma once

#include "platform/ui/form.h"

namespace viewer {

class CTSAboutDlg : public platform::ui::Form {
public:
    CTSAboutDlg();
};

}  // namespace viewer
