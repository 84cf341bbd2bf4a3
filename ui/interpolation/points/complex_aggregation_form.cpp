#include "ui/interpolation/points/complex_aggregation_form.h"

#include "engines/natneigh/luNatNeigh.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/session/session.h"
#include "ui/interpolation/points/technique_page.h"

namespace gridman {
namespace {

constexpr int coincidentTopic = 9433;

}  // namespace

CoincidentChoicePage::CoincidentChoicePage(TComplexPointAgg& owner)
    : CoincidentPage(owner, {.name = "Panel4",
                             .caption = "Select Coincident Point Technique",
                             .meanDistanceName = "Panel2",
                             .averagingName = "RadioGroup3",
                             .sumCaption = "&Sum of values"}) {
    QPushButton* back = backButton("Button16", [&owner] { owner.Panel3->open(); });
    QPushButton* next = nextButton("Button14", [&owner] { owner.Panel1->open(); });
    setContent("Points at nearly the same place can be merged first, so that they count as one in their group.",
               {CheckBox1, extentsAndAveraging(), distanceGroup()}, buttonRow({back, next, cancelButton()}));
    refuseUpTo(DoubleEdit1, 0, "Coincident point distance must be greater than 0");
    form.on(CheckBox1, &QCheckBox::toggled, [this] { CheckBox1Click(); });
    CheckBox1->setChecked(true);
    platform::ui::setHelpTopic(this, coincidentTopic);
}

int CoincidentChoicePage::method() const {
    return CheckBox1->isChecked() ? natneigh::Statistic::None : Averaging->ItemIndex();
}

void CoincidentChoicePage::CheckBox1Click() {
    for (QWidget* field : QWidgetList{Averaging, DoubleEdit1}) enableField(field, !CheckBox1->isChecked());
}

TComplexPointAgg::TComplexPointAgg(const QStringList& tables)
    : Panel3(new AggregationTablePage(*this, {.page = "Panel3", .ignoreZero = "CheckBox12", .next = "Button11"},
                                      [this](bool areNew) { Button11Click(areNew); })),
      Panel4(new CoincidentChoicePage(*this)),
      Panel1(new TechniquePage(*this)) {
    Panel3->offerTables(tables);
}

void TComplexPointAgg::Button11Click(bool pointsAreNew) {
    if (pointsAreNew) {
        Panel4->setData(Panel3->points.extents());
        Panel1->setData(Panel3->points.extents());
    }
    Panel4->open();
}

}  // namespace gridman

LU_EXPORT void callComplexPointAgg() {
    using namespace gridman;
    runEntry("Error in Complex Point Aggregation: ", [] {
        const QStringList tables = tableNames({.needsObjects = true, .offersSelection = false});
        if (tables.isEmpty()) return tellNoTables();
        TComplexPointAgg(tables).showModal();
    });
}
