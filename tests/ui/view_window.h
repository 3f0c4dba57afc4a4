// A window for tests of views: makes them from QML text and presses them as a user does.
#pragma once

#include "settings/folder.h"
#include "settings/prefs.h"
#include "support/outcome.h"
#include "support/read_question.h"
#include "support/settle.h"
#include "ui/qml_module.h"

#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>
#include <QTest>

#include <functional>

namespace reader {

class ViewWindow : public QQuickView {
public:
    explicit ViewWindow(QSize size = {400, 600})
    {
        static const bool once = [] {
            FsEntities::initDirs();
            await(Prefs::setup());
            return true;
        }();
        Q_UNUSED(once)
        ui::setupQml(*engine());
        resize(size);
        show();
    }

    // In place of what was there before. Null, with the errors printed, when the text is wrong.
    QQuickItem* load(const QByteArray& text, const QVariantMap& properties = {})
    {
        delete m_item;
        QQmlComponent component(engine());
        component.setData("import QtQuick\nimport Reader.Ui\n" + text, QUrl(QStringLiteral("qrc:/View.qml")));
        m_item = qobject_cast<QQuickItem*>(component.createWithInitialProperties(properties));
        if (!m_item) {
            qWarning().noquote() << component.errorString();
            return nullptr;
        }
        m_item->setParentItem(contentItem());
        // Positioners and views arrange themselves before the next frame.
        QTest::qWait(20);
        return m_item;
    }

    // The first one below the item whose property has the value.
    static QQuickItem* find(QQuickItem* root, const char* property, const QVariant& value)
    {
        if (root->property(property) == value)
            return root;
        for (QQuickItem* child : root->childItems()) {
            if (QQuickItem* found = find(child, property, value))
                return found;
        }
        return nullptr;
    }

    static int count(const QQuickItem* root, const char* property, const QVariant& value)
    {
        int found = root->property(property) == value;
        for (const QQuickItem* child : root->childItems())
            found += count(child, property, value);
        return found;
    }

    static QPoint centre(const QQuickItem* item) { return item->mapToScene({item->width() / 2, item->height() / 2}).toPoint(); }
    void click(const QQuickItem* item)
    {
        readQuestion();
        QTest::mouseClick(this, Qt::LeftButton, {}, centre(item));
    }
    // Until holding it has done that.
    void hold(const QQuickItem* item, const std::function<bool()>& done)
    {
        QTest::mousePress(this, Qt::LeftButton, {}, centre(item));
        QTRY_VERIFY(done());
        QTest::mouseRelease(this, Qt::LeftButton, {}, centre(item));
        QTest::qWait(10);
    }

private:
    QPointer<QQuickItem> m_item;
};

}
