#include "ui/interpolation/points/simple_aggregation_form.h"

#include "engines/tin/luTIN.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

constexpr int helpTopic = 8402;

}  // namespace

SimpleAggregationPage::SimpleAggregationPage(WizardForm& form, AggregationTablePage& table)
    : CoincidentPage(form, {.name = "Panel4",
                            .caption = "Aggregation Technique and Distance",
                            .meanDistanceName = "Panel1",
                            .averagingName = "RadioGroup1",
                            .sumCaption = "S&um of values"}),
      table_(table) {
    form.bindBrowse(Button11, Edit1);
    setContent("Points within the coincident point distance of each other become one.",
               {extentsAndAveraging(), distanceGroup(), panel(fields({{"File &name:", Edit1, Button11}}))},
               buttonRow({backButton("Button1", [this] { table_.open(); }), Button8, cancelButton()}));
    refuseUpTo(DoubleEdit1, 0, "Distance must be greater than 0");
    platform::ui::setHelpTopic(this, helpTopic);
}

void SimpleAggregationPage::setDefaults() {
    CoincidentPage::setDefaults();
    Edit1->setText(table_.proposedName("_simpleAgg.tab"));
}

void SimpleAggregationPage::Button8Click() {
    std::optional<std::string> output = form.outputTable(Edit1);
    if (!output) return;
    const PointInput& points = table_.points;
    const RunOutcome outcome = runEngine<decltype(tin::luSimpleAggregationVarA)>(
        "luTIN.dll", "luSimpleAggregationVarA", "Aggregating Points", [&](auto* aggregate) {
            return aggregate(points.PointFileName().c_str(), output->data(), DoubleEdit1->Value(),
                             Averaging->ItemIndex(), /*toPointFile=*/0, points.source().path.c_str(), luUpdateProgress);
        });
    form.finishRun(outcome, *output);
    if (outcome == RunOutcome::Done) table_.tellResult(HostTable(0).integer(TableInfo::RowCount));
}

TSimplePointAgg::TSimplePointAgg(const QStringList& tables)
    : Panel2(new AggregationTablePage(*this, {.page = "Panel2", .ignoreZero = "CheckBox1", .next = "Button6"},
                                      [this](bool areNew) { Button6Click(areNew); })),
      Panel4(new SimpleAggregationPage(*this, *Panel2)) {
    Panel2->offerTables(tables);
}

void TSimplePointAgg::Button6Click(bool pointsAreNew) {
    if (pointsAreNew) Panel4->setData(Panel2->points.extents());
    Panel4->open(Panel4->Averaging->buttons()->checkedButton());
}

}  // namespace gridman

LU_EXPORT void callSimplePointAgg() {
    using namespace gridman;
    runEntry("Error in Simple Point Aggregation: ", [] {
        const QStringList tables = tableNames({.needsObjects = true});
        if (tables.isEmpty()) return tellNoTables();
        TSimplePointAgg(tables).showModal();
    });
}
