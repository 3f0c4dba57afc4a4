// The page after a book's last chapter.
import QtQuick
import Reader.Ui
import Reader.Reading

Item {
    required property var logic
}
