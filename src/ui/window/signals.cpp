#include "ui/window/signals.h"

#include <QMetaMethod>

namespace reader {

namespace {
// Qt lets only the object itself ask.
struct Listened : QObject {
    // `isSignalConnected` takes one signal of a view for another when it has more than 64.
    static bool to(const QObject& object, const QMetaMethod& signal)
    {
        const QByteArray name = QByteArray::number(QSIGNAL_CODE) + signal.methodSignature();
        return (object.*(&Listened::receivers))(name.constData()) > 0;
    }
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
