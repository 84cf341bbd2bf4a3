#pragma once

#include <QObject>
#include <QString>
#include <deque>
#include <functional>
#include <string>

class QDialog;

namespace desk {

/// Takes the user's place while it lives: does prepared steps in the modal dialogs that come up, cancels those for
/// which it has none, and gives every message its default answer. So nothing waits for a person who isn't there.
class StandInUser : public QObject {
public:
    explicit StandInUser(std::function<void(const std::string&)> showMessage);
    ~StandInUser() override;

    /// Adds a step that presses a button, known by its object name or by its caption without "&". Where there is none,
    /// it opens the page of that caption.
    void willPress(const QString& button);
    /// Adds a step that types into a field, or chooses from a list, of that object name.
    void willEnter(const QString& text, const QString& control);

    /// Throws HostError when steps and dialogs did not fit each other. It then starts afresh.
    void requireAllWentWell();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void serve(QDialog* shown);
    void noteFailure(const std::string& reason);

    std::deque<std::function<void(QDialog&)>> steps_;
    std::string failure_;
};

}  // namespace desk
