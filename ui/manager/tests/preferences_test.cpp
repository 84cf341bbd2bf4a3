/*
 * Checks how the preferences form, the values in memory and the stored settings keep in step. A
 * test hands `use` a step that works the open form, and looks at memory, settings and messages
 * once the entry has returned. Restarting the session in between shows what was really stored.
 * Colour profiles are added and removed through the same form.
 */
#include <QScreen>

#include "gridfile/format/colour_profile.h"
#include "platform/path.h"
#include "platform/system.h"
#include "ui/manager/preferences_form.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using platform::RegKey;
using testing::ElementsAre;

class PreferencesTest : public StartedSession {
protected:
    // The step is queued before the entry is called, because it has to run while the entry has the
    // form open.
    void use(const std::function<void(TPreferences&)>& step) {
        user.willUse<TPreferences>(step);
        entry("callPreferences")();
    }

    void add(TPreferences& form, const std::string& name, const std::string& content) {
        user.willChooseFile(folder.write(name, content));
        press(form, "Add...");
    }

    static RegKey settings() { return RegKey::create(platform::RegRoot::User, platform::lumatraKey); }
};

TEST_F(PreferencesTest, OkStoresThemForTheNextStart) {
    use([](TPreferences& form) {
        savePicture(form, "preferences");
        EXPECT_GE(form.ComboBox2->width(), form.ComboBox2->sizeHint().width()) << "for the longest unit";
        EXPECT_EQ(form.DoubleEdit2->text() + " " + form.DoubleEdit1->text() + " " + form.ComboBox2->currentText(),
                  "4 100 Meters");
        EXPECT_FALSE(form.ComboBox1->isEnabled() || form.Button4->isEnabled());
        press(form, "CheckBox2");
        press(form, "checkBoxTrimNullBoundary");
        form.ComboBox2->setCurrentText("Feet");
        // 2000 is the greatest distance the form accepts, and the 0 below is the smallest number
        // of decimals, so both limits are stored as valid values.
        enterInto(form.DoubleEdit1, "2000");
        typeInto(form.DoubleEdit2, "0");
        press(form, "OK");
    });
    EXPECT_EQ(DecimalPlaces, 0);
    for (const auto& [name, value] :
         {std::pair("GI1", 0), {"GI2", 1}, {"TrimNullBoundary", 1}, {"CrossUnit", 2}, {"DEC", 0}}) {
        EXPECT_EQ(settings().number(name), value) << name;
    }
    // This distance is kept as the eight bytes of a double, unlike the settings above, which are
    // numbers.
    EXPECT_EQ(platform::getF64(settings().binary("Cross")->data()), 2000);

    const Preferences before = preferences();
    clearDll();
    // The values in memory are put back to the defaults, so the comparison can hold only if the
    // next start loads the stored ones.
    setPreferences({});
    ASSERT_EQ(initDll(true, &host), 0);
    EXPECT_TRUE(preferences() == before);
}

TEST_F(PreferencesTest, WhatAnotherProgramHasChangedMeanwhileStays) {
    settings().setNumber("GI1", 1);
    clearDll();
    EXPECT_EQ(settings().number("GI1"), 1);

    ASSERT_EQ(initDll(true, &host), 0);
    // The session has loaded GI1 as 1 before this change from outside. OK must therefore write
    // what the user altered, here DEC, and not the whole set, or the old 1 would return.
    settings().setNumber("GI1", 0);
    use([](TPreferences& form) {
        enterInto(form.DoubleEdit2, "7");
        press(form, "OK");
    });
    EXPECT_EQ(settings().number("DEC"), 7);
    EXPECT_EQ(settings().number("GI1"), 0);
}

TEST_F(PreferencesTest, CancelUndoesEvenWhatWasAppliedAtOnce) {
    int relabellings = 0;
    // This object ties the connection to the test's scope. It is declared after the counter and so
    // destroyed first, which ends the connection before the captured reference goes stale.
    const QObject listener;
    QObject::connect(&openGrids(), &OpenGrids::labelsChanged, &listener, [&] { ++relabellings; });
    use([&](TPreferences& form) {
        press(form, "Show grid path names");
        EXPECT_EQ(relabellings, 1);
        enterInto(form.DoubleEdit2, "2");
        for (const auto& [field, text] : {std::pair(form.DoubleEdit2, "15"), {form.DoubleEdit1, "0"}}) {
            showActive(form);
            enterInto(field, text);
        }
        // Closing the form counts as Cancel. The path names were applied at once, so undoing them
        // relabels the grids a second time, and the valid 2 entered for the decimals is dropped
        // too.
        form.close();
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre("Value cannot be greater than 14 or smaller than 0.",
                                                 "Value cannot be greater than 2000 or smaller than 1."));
    EXPECT_EQ(relabellings, 2);
    EXPECT_EQ(DecimalPlaces, 4);
    EXPECT_EQ(preferencesWindow.get()->DoubleEdit2->text(), "4");
}

TEST_F(PreferencesTest, StoredValuesOutOfRangeGiveTheDefaults) {
    for (const char* name : {"CrossUnit", "DEC", "Cross"}) settings().setNumber(name, 40000);
    EXPECT_TRUE(Preferences::load() == Preferences{});
}

TEST_F(PreferencesTest, ProfilesAreAddedWholeOrNotAtAll) {
    use([&](TPreferences& form) {
        add(form, "text.lcp", "Dear all\n");
        add(form, "green.lcp", "VKTR_LUCP_AA_QoLeSt\n2\n0 0 0 0\n1 0 300 0\n");
        add(form, "count.lcp", "VKTR_LUCP_AA_QoLeSt\nmany\n");
        add(form, "gap.lcp", "VKTR_LUCP_AA_QoLeSt\n\n2\n\n0 0 0 0\n\n1 0 300 0\n");
        // Two of the refused files have a valid first stop, so an empty store shows that nothing
        // is kept from a file that fails later on.
        EXPECT_TRUE(gridfile::storedProfiles().empty());
        add(form, "relief.lcp", "VKTR_LUCP_AB_QOLEST\n2\n0 0 0 255\n87.5 255 0 0\n");
        EXPECT_EQ(form.ComboBox1->currentText(), "relief.lcp");
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre("Not a Lumatra Colour Profile",
                                                 "green.lcp cannot be added: line 4 is missing or not valid.",
                                                 "count.lcp cannot be added: line 2 is missing or not valid.",
                                                 "gap.lcp cannot be added: line 7 is missing or not valid."));
    const gridfile::ColourProfile profile = gridfile::defaultProfile();
    EXPECT_TRUE(profile.byPercentile);
    EXPECT_EQ(profile.stops.at(1).value, 87.5);
    EXPECT_EQ(LastOutputDirectory, folder.path());
}

TEST_F(PreferencesTest, ProfilesAreChosenAndRemovedByTheirKeys) {
    for (const char* name : {"Twin", "Twin", "Land/Sea"}) gridfile::storeProfile({name, false, {{}}});
    use([](TPreferences& form) {
        for (int step = 0; step < 2; ++step) QTest::keyClick(form.ComboBox1, Qt::Key_Down);
        // The form is still open, so stepping through the box changes the default profile without
        // OK. Two profiles share a name, which is why the choice is checked by number.
        EXPECT_EQ(gridfile::defaultProfileNumber(), 1U);
        QTest::keyClick(form.ComboBox1, Qt::Key_Down);
        press(form, "Remove");
        EXPECT_EQ(form.ComboBox1->count(), 2);
    });
    EXPECT_EQ(gridfile::storedProfiles().back().profile.name, "Twin");
}

TEST_F(PreferencesTest, OkAppliesThemAndClosesAlthoughTheyCannotBeSaved) {
    const std::string file = platform::settingsFolder() + "user.settings";
    ASSERT_TRUE(platform::setReadOnly(file, true));
    use([](TPreferences& form) {
        typeInto(form.DoubleEdit2, "1");
        press(form, "OK");
        EXPECT_FALSE(form.isVisible());
    });
    // The file is made writable again before the checks, so that later tests can store their
    // settings.
    platform::setReadOnly(file, false);
    EXPECT_EQ(DecimalPlaces, 1);
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::HasSubstr("could not be saved")));
}

TEST_F(PreferencesTest, DamagedSettingsAreToldOnce) {
    platform::writeWholeFile(platform::settingsFolder() + "user.settings", "\x01 no settings");
    // The form is opened twice, but the damage may be reported in one round only.
    for (int round = 0; round < 2; ++round) use([](TPreferences& form) { press(form, "Cancel"); });
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::HasSubstr("were damaged")));
}

}  // namespace
}  // namespace gridman
