#pragma once

#include <QImage>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <memory>

class QOpenGLFramebufferObject;

namespace viewer {

/// An OpenGL context that draws into a bitmap of its own, whatever the windows do meanwhile.
class BitmapContext {
public:
    BitmapContext();
    ~BitmapContext();

    /// Makes the context current, with a bitmap of that size; one that has the size keeps what it shows.
    /// False when the machine has no OpenGL or no room for the bitmap.
    [[nodiscard]] bool makeCurrent(QSize size);

    /// What has been drawn. The context must be current.
    void copyTo(QImage& picture) const;

private:
    QOffscreenSurface surface_;
    QOpenGLContext context_;
    std::unique_ptr<QOpenGLFramebufferObject> bitmap_;
};

}  // namespace viewer
