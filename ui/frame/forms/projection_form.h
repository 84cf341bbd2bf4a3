#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QListWidget>
#include <QPushButton>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"
#include "ui/frame/forms/projection_list.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Choose Projection": turns a member of the host's projection list into a CoordSys clause. It opens at the choice
/// that was confirmed last, in any such dialog and also in an earlier session.
class TProjection : public ToolForm {
public:
    TProjection();

    /// The chosen projection's name and clause. Both change only with OK. The clause is empty until then.
    QString ProjectionName = "Longitude / Latitude";
    std::string CoordSysClause;

    /// Opens at the member with these parameters instead, if the list has it. What is then chosen suits one table, and
    /// no other dialog opens there.
    bool propose(std::string_view parameters);

    void CategoryChange();

    QComboBox* Category = control<QComboBox>("Category");
    QListWidget* Members = control<QListWidget>("Members");
    /// Hidden unless the owner shows it.
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "&Use for all imports of similar type");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

protected:
    void FormShow() override;
    void FormClose() override;

private:
    /// Where a member stands in the list.
    struct Place {
        int category;
        int member;
    };

    std::optional<Place> placeOf(std::string_view parameters) const;

    std::vector<ProjectionCategory> categories_;
    std::optional<Place> proposal_;
};

}  // namespace gridman
