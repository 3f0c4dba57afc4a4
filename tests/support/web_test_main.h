// The main function of a test that opens web pages.
#pragma once

#include <QApplication>
#include <QTest>

namespace reader {

template <typename T> int runWebTest(int argc, char** argv)
{
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    T test;
    return QTest::qExec(&test, argc, argv);
}

}
