// Which device this is: its name, and an identifier that scripts of sources and the account see.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader::DeviceInfoExt {

// Both ask the system once.
Task<QString> getDeviceName();
Task<QString> getDeviceId();
// Empty until getDeviceId() was called.
const QString& knownDeviceId();

// The identifier of a machine, which other programs can't recognise by it. Systems without one get a random identifier,
// which stays in the support folder.
QString deviceIdOf(const QByteArray& machineId);

}
