#include "settings/device_info_ext.h"

#include "base/string_ext.h"
#include "settings/box.h"
#include "settings/folder.h"

#include <QSysInfo>
#include <QUuid>

namespace reader {

namespace {

const auto boxName = QStringLiteral("5d1c0a6f3be84f27a9c2d07e41b8f6a3");
const auto idKey = QStringLiteral("e07b92c45a1d4c8f8b36f0a1d2e57c94");

QString& cachedId()
{
    static QString id;
    return id;
}

}

Task<QString> DeviceInfoExt::getDeviceName()
{
    static const QString name = QSysInfo::machineHostName();
    co_return name;
}

Task<QString> DeviceInfoExt::getDeviceId()
{
    if (cachedId().isEmpty())
        cachedId() = deviceIdOf(QSysInfo::machineUniqueId());
    co_return QString(cachedId());
}

const QString& DeviceInfoExt::knownDeviceId() { return cachedId(); }

QString DeviceInfoExt::deviceIdOf(const QByteArray& machineId)
{
    if (!machineId.isEmpty())
        return StringExt::md5Code(QStringLiteral("reader ") + QString::fromUtf8(machineId));
    Box& box = Box::open(boxName, FsEntities::supportPath());
    const auto stored = box.read<QString>(idKey);
    if (stored && !stored->isEmpty())
        return *stored;
    const QString id = StringExt::md5Code(QUuid::createUuid().toString(QUuid::WithoutBraces));
    box.write(idKey, Json(id));
    return id;
}

}
