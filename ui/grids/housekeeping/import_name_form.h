#pragma once

#include <QPushButton>
#include <string>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// Whether a table or a continuous grid of that name exists, whatever extension the name has.
bool isGridNameTaken(const std::string& path);

/// Asks for another name when the one that an import would give is taken. It ends with OK only on a free name.
class TGridImportFileName : public ToolForm {
public:
    TGridImportFileName(const std::string& source, const std::string& proposal);

    /// What `Edit1` names, as a table.
    std::string TabName() const;

    void Button2Click();  ///< Browse
    void Button1Click();  ///< OK

    ValueLabel* Panel1 = control<ValueLabel>("Panel1");  ///< the source file
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");      ///< the output table
    QPushButton* Button2 = control<QPushButton>("Button2", "&Browse...");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button3 = control<QPushButton>("Button3", "Cancel");

protected:
    void FormShow() override;

private:
    void checkFileName();
};

}  // namespace gridman
