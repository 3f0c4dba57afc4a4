/*
 * Checks that the device id is a digest of 32 lowercase hex digits, differs from the raw machine
 * id, and is remembered once it has been asked for.
 */
#include "settings/device_info_ext.h"
#include "settings/folder.h"
#include "support/outcome.h"

#include <QCoroTask>
#include <QTest>

using namespace reader;

class DeviceInfoTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { FsEntities::initDirs(); }

    void identifier()
    {
        // Has to come before getDeviceId, after which the id is known.
        QVERIFY(DeviceInfoExt::knownDeviceId().isEmpty());
        const QString id = await(DeviceInfoExt::getDeviceId());
        const QRegularExpression digest(QStringLiteral("^[0-9a-f]{32}$"));
        QVERIFY(digest.match(id).hasMatch());
        QVERIFY(id != QString::fromUtf8(QSysInfo::machineUniqueId()));
        QCOMPARE(DeviceInfoExt::knownDeviceId(), id);

        // Without one from the system, it stays what it was.
        const QString random = DeviceInfoExt::deviceIdOf({});
        QVERIFY(digest.match(random).hasMatch());
        // Empty input gives a random id, so only a stored one can match on the second call.
        QCOMPARE(DeviceInfoExt::deviceIdOf({}), random);
    }
};

QTEST_GUILESS_MAIN(DeviceInfoTest)
#include "device_info_test.moc"
