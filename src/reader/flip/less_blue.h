// What less_blue.frag does, for a window that Qt Quick draws by itself: it knows no shaders. Lies over what is to have less.
#pragma once

#include <qqmlregistration.h>
#include <QQuickItem>

namespace reader {

class LessBlue : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT

public:
    explicit LessBlue(QQuickItem* parent = nullptr);

protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData* data) override;
};

}
