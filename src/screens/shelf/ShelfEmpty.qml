// What the shelf says when it has no books to show, and what leads to some.
import QtQuick
import Reader.Screens
import Reader.Ui

Loader {
    id: view

    required property ShelfLogic logic

    sourceComponent: {
        if (logic.upgrade >= 0)
            return upgrading;
        if (logic.reload.pending || logic.reload.failure !== "")
            return loading;
        if (logic.keyword !== "")
            return notFound;
        if (logic.filter.active)
            return filtered;
        return logic.group > 0 ? emptyGroup : emptyShelf;
    }

    Component {
        id: upgrading
        EmptyWidget {
            title: Trans.tr("shelf_optimizeDb")

            ProgressRing {
                anchors.horizontalCenter: parent.horizontalCenter
                implicitWidth: 56
                progress: view.logic.upgrade
            }
        }
    }
    Component {
        id: loading
        EmptyWidget {
            load: view.logic.reload
        }
    }
    Component {
        id: notFound
        EmptyWidget {
            icon: "search_off"
            title: Trans.tr("book_empty")

            EmptyButton {
                text: Trans.tr("empty_button_search")

                onClicked: Navigator.open("/search", null, {
                        "keyword": view.logic.keyword
                    })
            }
        }
    }
    Component {
        id: filtered
        EmptyWidget {
            icon: "filter_alt_off"
            title: Trans.tr("book_empty")

            EmptyButton {
                text: Trans.tr("shelf_filter_redo")

                onClicked: view.logic.openFilter()
            }
            EmptyButton {
                text: Trans.tr("shelf_filter_clean")
                tonal: true

                onClicked: view.logic.filter.clear()
            }
        }
    }
    Component {
        id: emptyGroup
        EmptyWidget {
            icon: "folder_open"
            title: Trans.tr("book_emptyTips")
        }
    }
    Component {
        id: emptyShelf
        EmptyWidget {
            icon: "auto_stories"
            subtitle: Trans.tr("shelf_importTips")
            title: Trans.tr("empty_title_shelf")

            EmptyButton {
                preset: "search"
            }
            EmptyButton {
                preset: "resource"
            }
            EmptyButton {
                preset: "book"
            }
        }
    }
}
