// The dialog for the filter's two numbers, for callers that have none of their own.
#include <QPushButton>
#include <cmath>

#include "engines/analysis/classfilter/luClassFilter.h"
#include "engines/dialogs/engine_form.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"
#include "platform/ui/number_text.h"

namespace classfilter {
namespace {

using namespace platform::ui;

// The dialog works on the caller's own parameters through a reference, and only OnOK writes to
// them, so a cancel leaves both as they were.
class CTresHoldDialog : public enginedialogs::EngineForm {
public:
    explicit CTresHoldDialog(ClassFilterParams& parameters)
        : EngineForm("GRC Filtering Parameters "), parameters_(parameters) {
        Area->setText(QString::number(parameters.area));
        Level->setText(exactText(parameters.level));
        setContent(column({fields({{"&Area (in grid cells)", Area}, {"&Level of Uniformity (in %)", Level}}), stretch(),
                           buttonRow({OkButton, CancelButton})}),
                   {340, 0});
        bindOk(OkButton, [this] { OnOK(); });
        bindCancel(CancelButton);
    }

private:
    void OnOK() {
        // Text that is no number becomes -1, which lies below both permitted ranges, so one range
        // test refuses unreadable and unsuitable input alike.
        const double area = parseUserNumber(Area->text()).value_or(-1);
        // Comparing with the floor refuses fractions such as 2.5, and the upper limit keeps the
        // later cast to 32 bits exact.
        if (area < 1 || area > 1'000'000 || area != std::floor(area))
            return refuse("Please enter an integer between 1 and 1000000.", Area);
        const double level = parseUserNumber(Level->text()).value_or(-1);
        if (level < 0 || level > 100) return refuse("Please enter a number between 0 and 100.", Level);
        // Both numbers are stored together after both tests, so a refused level doesn't leave a
        // new area behind.
        parameters_ = {static_cast<std::int32_t>(area), level};
    }

    QLineEdit* Area = control<QLineEdit>("Area");
    QLineEdit* Level = control<QLineEdit>("Level");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

    ClassFilterParams& parameters_;
};

}  // namespace

void SetFilterParameters(ClassFilterParams* parameters) {
    if (!parameters) return;
    // Qt widgets need an application object, so this has to come before the dialog is constructed.
    ensureApplication();
    runReported([parameters] { CTresHoldDialog(*parameters).showModal(); });
}

}  // namespace classfilter
