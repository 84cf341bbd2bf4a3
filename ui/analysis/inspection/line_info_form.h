#pragma once

#include "platform/door.h"
#include "ui/analysis/inspection/object_info_form.h"

namespace gridman LU_DOOR {

/// "Line Info": what the current grid holds along a clicked line.
class TLineInfo : public ObjectInfoForm {
public:
    explicit TLineInfo(const QStringList& lines);

    QPushButton* Buttonok = control<QPushButton>("Buttonok", "&Close");
};

}  // namespace gridman
