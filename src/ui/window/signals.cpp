#include "ui/window/signals.h"

#include <QMetaMethod>

namespace reader {

namespace {
// Qt lets only the object itself ask.
struct Listened : QObject {
    static bool to(const QObject& object, const QMetaMethod& signal) { return (object.*(&Listened::isSignalConnected))(signal); }
};
}

bool Signals::hasListener(QObject* object, const QString& signal)
{
    const QByteArray name = signal.toLatin1();
    const QMetaObject* type = object->metaObject();
    for (int i = type->methodCount() - 1; i >= 0; --i) {
        const QMetaMethod method = type->method(i);
        if (method.methodType() == QMetaMethod::Signal && method.name() == name)
            return Listened::to(*object, method);
    }
    return false;
}

}
