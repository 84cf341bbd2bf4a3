#pragma once

#include <QImage>
#include <QWidget>

#include "platform/door.h"
#include "ui/interpolation/modelling/modelling_wizard.h"

namespace gridman LU_DOOR {

/// A sketch of the surface that a model makes around a few sites.
class ModelPicture : public QWidget {
public:
    explicit ModelPicture(QWidget* parent = nullptr);

    void setModel(Model model);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    Model model_ = Model::LocationProfile;
    QImage cells_;
};

}  // namespace gridman
