#include "viewer/windows/bitmap_context.h"

#include <QOpenGLFramebufferObject>
#include <utility>

namespace viewer {

BitmapContext::BitmapContext() {
    QSurfaceFormat format;
    format.setRenderableType(QSurfaceFormat::OpenGL);
    format.setProfile(QSurfaceFormat::CompatibilityProfile);
    context_.setFormat(format);
    if (!context_.create()) return;
    surface_.setFormat(context_.format());
    surface_.create();
}

BitmapContext::~BitmapContext() {
    if (bitmap_) context_.makeCurrent(&surface_);
}

bool BitmapContext::makeCurrent(QSize size) {
    if (size.isEmpty() || !context_.isValid() || !context_.makeCurrent(&surface_)) return false;
    if (!bitmap_ || bitmap_->size() != size) {
        bitmap_.reset();
        bitmap_ = std::make_unique<QOpenGLFramebufferObject>(size, QOpenGLFramebufferObject::CombinedDepthStencil);
    }
    return bitmap_->isValid() && bitmap_->bind();
}

void BitmapContext::copyTo(QImage& picture) const {
    // The picture's memory serves frame after frame, and has the format that the screen takes without conversion.
    if (picture.size() != bitmap_->size()) picture = QImage(bitmap_->size(), QImage::Format_RGB32);
    if (picture.isNull()) return;
    glReadPixels(0, 0, picture.width(), picture.height(), GL_BGRA, GL_UNSIGNED_BYTE, picture.bits());
    picture = std::move(picture).mirrored();
}

}  // namespace viewer
