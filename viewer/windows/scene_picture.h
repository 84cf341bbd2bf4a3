#pragma once

#include <QImage>
#include <QTimer>
#include <memory>
#include <optional>

#include "viewer/rendering/scene_renderer.h"
#include "viewer/windows/bitmap_context.h"
#include "viewer/windows/document.h"
#include "viewer/windows/progress_dialog.h"

namespace viewer {

/// The document's scene as a bitmap of the scene's own size, kept up to date from the event loop.
///
/// A change brings a draft at once. The final picture, which takes seconds for a large grid without a graphics card,
/// is then drawn in slices and replaces the draft when it is ready. Any further change drops the work under way.
/// On the screen it has as many nodes as its pixels can show; one that is saved or printed has all of them.
class ScenePicture : public QObject {
    Q_OBJECT

public:
    explicit ScenePicture(CTsDoc& document);

    /// The latest picture; null while there is none.
    const QImage& image() const { return image_; }
    /// Whether a better picture is still to come.
    bool Rendering() const { return stage_ != Stage::Done; }

    /// Draws a quick picture, for a camera that the user is moving.
    void preview();
    /// Draws the final picture once the camera rests. No progress dialog gets in the way of the next move.
    void refine();

    /// Returns when the picture shows every node, or with false when it cannot be drawn or the user cancels the wait.
    bool finish();

signals:
    void updated();

private:
    enum class Stage { Done, Preview, Draft, Final };

    void restart(Stage stage, bool showsProgress);
    void stop();
    void advance();
    void drawAtOnce(Detail detail, QSize size);
    void drawSlice();
    void publish();

    CTsDoc& document_;
    QImage image_;
    std::optional<BitmapContext> context_;  ///< made when the first scene needs it
    SceneRenderer renderer_;
    QTimer timer_;
    Stage stage_ = Stage::Done;
    Detail finalDetail_ = Detail::Screen;
    bool showsProgress_ = false;
    bool isWhole_ = false;
    std::unique_ptr<CProgressDlg> progress_;
};

}  // namespace viewer
