// Somebody who is signed in, though no service knows of it.
#pragma once

#include "settings/prefs_system.h"
#include "ui/pictures/picture_cache.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>

namespace reader {

// Draws a figure of two ellipses on a gradient, puts it into PictureCache under the avatar's
// address, and then sets a user with that address in the preferences. The picture is stored first,
// so that it is there once the user is.
inline void signInSampleUser()
{
    const QString avatar = QStringLiteral("http://account.test/avatar.jpg");
    QImage picture(512, 512, QImage::Format_RGB32);
    QPainter painter(&picture);
    painter.fillRect(picture.rect(), QGradient(QGradient::SunnyMorning));
    painter.setBrush(QColor(0x33, 0x66, 0x55));
    painter.drawEllipse(QPointF(256, 360), 200, 180);
    painter.drawEllipse(QPointF(256, 160), 100, 110);
    // The painter has to let go of the picture before it is saved.
    painter.end();
    QBuffer file;
    picture.save(&file, "JPEG");
    PictureCache::put(avatar, file.data());
    PrefsSystem::casdoorUser.set(
        Json {{"owner", "reader"}, {"name", "xiaoli"}, {"id", "7"}, {"displayName", "爱看书的小李"}, {"avatar", avatar},
            {"phone", "13812345678"}, {"email", "xiaoli@example.com"}, {"realName", "李四"}, {"idCard", "11010119900307123X"}});
}

}
