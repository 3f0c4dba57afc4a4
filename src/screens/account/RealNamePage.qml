// Who the user is by the identity card: a form, or what the account service knows.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property RealNameLogic logic

    title: Trans.tr(logic.verified ? "account_realNameInfoTitle" : "account_realName")

    ScrollArea {
        anchors.fill: parent
        focus: true
        padding: 16

        Loader {
            focus: true
            sourceComponent: page.logic.verified ? known : form
            width: Math.min(parent.width, 640)
            x: (parent.width - width) / 2
        }
    }
    Component {
        id: known
        Column {
            Repeater {
                model: [["account_realNameLabel", page.logic.knownName], ["account_idCardLabel", page.logic.knownIdCard]]

                Item {
                    required property var modelData

                    height: 44
                    width: parent.width

                    AppText {
                        id: label
                        anchors.verticalCenter: parent.verticalCenter
                        font.pixelSize: 15
                        text: Trans.tr(modelData[0])
                    }
                    AppText {
                        anchors.left: label.right
                        anchors.leftMargin: 16
                        anchors.right: parent.right
                        anchors.verticalCenter: parent.verticalCenter
                        elide: Text.ElideRight
                        horizontalAlignment: Text.AlignRight
                        text: modelData[1]
                    }
                }
            }
        }
    }
    Component {
        id: form
        Form {
            id: fields
            function submit() {
                if (!page.logic.saving && fields.isValid())
                    page.logic.commit();
            }

            AppText {
                color: Theme.secondary
                font.pixelSize: 12
                text: Trans.tr("account_realName")
            }
            FormField {
                check: text => page.logic.checkName(text)
                focus: true
                hint: Trans.tr("account_pleaseInputRealName")
                label: Trans.tr("account_realNameLabel")

                onEdited: text => page.logic.name = text
                onSubmitted: fields.submit()
            }
            FormField {
                check: text => page.logic.checkIdCard(text)
                hint: Trans.tr("account_pleaseInputIdCard")
                label: Trans.tr("account_idCardLabel")
                maximumLength: 18
                note: text.length + "/" + maximumLength

                onEdited: text => page.logic.idCard = text
                onSubmitted: fields.submit()
            }
            AppButton {
                enabled: !page.logic.saving
                height: 44
                kind: "filled"
                text: Trans.tr("account_submitVerify")

                onClicked: fields.submit()
            }
        }
    }
}
