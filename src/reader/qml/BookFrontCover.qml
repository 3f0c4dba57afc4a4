// The page before a book's first chapter.
import QtQuick
import Reader.Ui
import Reader.Reading

Item {
    required property var logic
}
