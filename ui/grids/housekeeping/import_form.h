#pragma once

#include <QCheckBox>
#include <QPushButton>
#include <QTabWidget>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "import/luImp.h"
#include "platform/door.h"
#include "platform/module.h"
#include "ui/frame/controls/string_grid.h"
#include "ui/frame/forms/projection_form.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/grids/housekeeping/import_info_form.h"

namespace gridman LU_DOOR {

/// "Grid Import": turns a list of foreign grid and elevation files into grids. A file is described when it is added,
/// and the user is asked then for what its format leaves open.
class TImport : public ToolForm {
public:
    TImport();

    void Button2Click();              ///< Add
    void Button3Click();              ///< Remove
    void Button6Click();              ///< Projection
    void Button1Click();              ///< OK
    void AdvStringGrid1SelectCell();  ///< another file
    void Edit1Change();               ///< another output name
    void Edit2Change();               ///< another description

    TAdvStringGrid* AdvStringGrid1 = control<TAdvStringGrid>("AdvStringGrid1");  ///< the files
    QPushButton* Button2 = control<QPushButton>("Button2", "&Add...");
    QPushButton* Button3 = control<QPushButton>("Button3", "&Remove");
    QTabWidget* PageControl1 = control<QTabWidget>("PageControl1");  ///< describes the selected file
    ValueLabel* Pathname = control<ValueLabel>("Pathname");
    ValueLabel* CellSize = control<ValueLabel>("CellSize");
    ValueLabel* Dimensions = control<ValueLabel>("Dimensions");
    ValueLabel* ProjectionName = control<ValueLabel>("ProjectionName");
    QLabel* Label4 = control<QLabel>("Label4");  ///< the CoordSys clause
    QPushButton* Button6 = control<QPushButton>("Button6", "&Projection...");
    ValueLabel* XMin = control<ValueLabel>("XMin");
    ValueLabel* XMax = control<ValueLabel>("XMax");
    ValueLabel* YMin = control<ValueLabel>("YMin");
    ValueLabel* YMax = control<ValueLabel>("YMax");
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");  ///< description
    ValueLabel* ZUnits = control<ValueLabel>("ZUnits");
    ValueLabel* NullValue = control<ValueLabel>("NullValue");
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< the selected file's output table
    QCheckBox* CheckBox2 = control<QCheckBox>("CheckBox2", "&Open all grids after import");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button4 = control<QPushButton>("Button4", "Cancel");

protected:
    void FormShow() override;

private:
    using IMPORTINFO = gridimport::IMPORTINFO;
    using Importer = decltype(gridimport::luImportVarA);

    struct ListedFile {
        IMPORTINFO info{};
        std::string source;
        std::string output;
    };

    /// The answers that are to hold for all further files of a type.
    struct StandingAnswers {
        std::optional<std::string> clause;
        std::optional<double> nullValue;
        std::optional<ImportedUnit> zUnits;
    };

    void layOut();
    void loadLibrary();
    /// The import library's procedure; null after a notice.
    Importer* findImporter() const;

    /// Reads a file's description. Nothing when it cannot be read (the user is told) or they cancel a question.
    std::optional<ListedFile> describe(Importer& importer, const std::string& source);
    bool completeDescription(IMPORTINFO& info, const QString& fileName);
    /// Asks for a file's projection, and sets or clears the standing answer.
    std::optional<std::string> askProjection(const IMPORTINFO& info, const QString& caption);
    StandingAnswers& answersFor(const IMPORTINFO& info);

    void list(ListedFile file);
    void unlist(int row);
    /// The file of the selected row; null while the list is empty.
    ListedFile* selectedFile();
    void showDescription(const ListedFile& file);
    void showProjection(const ListedFile& file);
    /// Checks all output names. False, with the row selected, at the first output that cannot be written.
    bool checkOutputs();

    platform::Module library_;
    std::vector<ListedFile> files_;
    /// Has an entry for each type that the library lists; answers for any other go to `unremembered_`.
    std::map<std::uint32_t, StandingAnswers> ImportTypeMemory;
    StandingAnswers unremembered_;
    TProjection chooser_;
    TGridImportInfo question_;
};

/// Shows the form; should that fail, the user is told `failure`.
void showGridImport(const QString& failure);

}  // namespace gridman
