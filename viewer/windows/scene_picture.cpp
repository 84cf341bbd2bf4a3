/*
 * Draws the scene in steps from a single-shot timer, so that the event loop runs between them.
 * restart() drops the work under way and sets the first stage; advance() does one step and starts
 * the timer again while a stage is left. finish() runs the same steps in a loop of its own until
 * the picture is whole. finalDetail_ tells how fine the last stage draws, and isWhole_ whether
 * image_ has every node.
 */
#include "viewer/windows/scene_picture.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <algorithm>

#include "platform/ui/message_box.h"
#include "viewer/rendering/scene_setup.h"

namespace viewer {
namespace {

constexpr std::chrono::milliseconds sliceTime{25};

}  // namespace

ScenePicture::ScenePicture(CTsDoc& document) : document_(document) {
    timer_.setSingleShot(true);
    connect(&timer_, &QTimer::timeout, this, &ScenePicture::advance);
    connect(&document, &CTsDoc::changed, this, [this] { restart(Stage::Draft, true); });
    connect(&document, &CTsDoc::loadingEnded, &timer_, qOverload<>(&QTimer::start));
}

void ScenePicture::preview() {
    restart(Stage::Preview, false);
}

void ScenePicture::refine() {
    restart(Stage::Draft, false);
}

bool ScenePicture::finish() {
    // Read before restart(), which makes Rendering() true.
    const bool wasAtRest = !Rendering();
    // A preview, what a cancel has left or what the screen needs is not the picture.
    if (!isWhole_ && (finalDetail_ != Detail::Full || wasAtRest)) {
        restart(Stage::Draft, true);
        // Set after restart(), which puts it back to Screen.
        finalDetail_ = Detail::Full;
    }
    showsProgress_ = true;
    while (Rendering() && !document_.LoadingScene()) {
        advance();
        const bool isShielded = progress_ && progress_->isVisible();
        // Without a visible dialog the user's input waits, so it cannot change the scene in the
        // middle of this loop. With one, input must get through for its cancel button to work.
        QCoreApplication::processEvents(isShielded ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
    }
    if (isWhole_) return true;
    if (wasAtRest) refine();  // brings back what the user saw before
    return false;
}

void ScenePicture::restart(Stage stage, bool showsProgress) {
    stop();
    isWhole_ = false;
    finalDetail_ = Detail::Screen;
    if (!document_.scene.master()) {
        image_ = {};
        emit updated();
        return;
    }
    stage_ = stage;
    showsProgress_ = showsProgress;
    // The interval is 0, so drawing begins once control is back in the event loop, and several
    // changes in a row lead to one drawing.
    timer_.start();
}

void ScenePicture::stop() {
    stage_ = Stage::Done;
    progress_.reset();
}

void ScenePicture::advance() {
    // During loading this returns without starting the timer again; the loadingEnded signal does
    // that.
    if (!Rendering() || document_.LoadingScene()) return;
    Scene& scene = document_.scene;
    const QSize size(scene.Properties.BitmapWidth, scene.Properties.BitmapHeight);
    if (!context_) context_.emplace();
    if (!context_->makeCurrent(size)) {
        stop();
        platform::ui::messageBox({.text = "Failed to initialize OpenGL.", .kind = platform::ui::MessageKind::Error});
        return;
    }

    if (stage_ == Stage::Final) {
        drawSlice();
    } else {
        drawAtOnce(stage_ == Stage::Preview ? Detail::Preview : Detail::Draft, size);
    }
    if (Rendering()) timer_.start();
}

void ScenePicture::drawAtOnce(Detail detail, QSize size) {
    Scene& scene = document_.scene;
    SetupScene(scene, size.width(), size.height());
    renderer_.RenderScene(scene, detail);
    stage_ = detail == Detail::Draft && lacksNodes(scene, detail, finalDetail_) ? Stage::Final : Stage::Done;
    isWhole_ = detail == Detail::Draft && !lacksNodes(scene, detail, Detail::Full);
    // The draft is copied out before begin() starts on the final picture, and the stage is already
    // set for slots that ask Rendering().
    publish();
    if (stage_ == Stage::Final) renderer_.begin(scene, finalDetail_);
}

void ScenePicture::drawSlice() {
    if (showsProgress_ && !progress_) progress_ = std::make_unique<CProgressDlg>();
    if (progress_ && progress_->takeCancel()) return stop();

    const QDeadlineTimer slice(sliceTime);
    while (!slice.hasExpired()) {
        if (renderer_.drawNextBand()) continue;
        stop();
        isWhole_ = !lacksNodes(document_.scene, finalDetail_, Detail::Full);
        return publish();
    }
    if (!progress_) return;
    if (document_.AppProperties.UpdateWhileRendering) publish();
    // Held at 99, since the dialog goes away when the last band is done.
    progress_->showPosition(std::min(static_cast<int>(100 * renderer_.shareDone()), 99));
}

void ScenePicture::publish() {
    context_->copyTo(image_);
    emit updated();
}

}  // namespace viewer
