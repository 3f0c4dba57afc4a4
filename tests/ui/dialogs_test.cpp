/*
 * Opens dialogs and sheets in a real window, presses them by mouse, key and touch, and checks what
 * each hands back and what stays open. One view, loaded once, shows what the shared Navigator
 * holds. A test shows a route, waits for the window to settle, finds a control by one of its
 * properties and presses it. The answer arrives in a Deferred<QVariant>, where an invalid QVariant
 * means closed without an answer. Navigator and window outlive the single test, so routes have to
 * be closed after each one.
 */
#include "settings/prefs_other.h"
#include "ui/books/book_group_panel.h"
#include "ui/dialogs/toast.h"
#include "ui/dialogs/verification_code_dialog.h"
#include "ui/navigation/navigator.h"
#include "view_window.h"

using namespace reader;

class DialogsTest : public QObject {
    Q_OBJECT

private slots:
    // The page is opened before the view loads. The window has to be active because the tests send
    // it keys and ask which item holds the active focus.
    void initTestCase()
    {
        Navigator::shared().open(QStringLiteral("/page"));
        QVERIFY(m_window.load("NavigatorView { width: 400; height: 600; focus: true }"));
        m_window.requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(&m_window));
    }
    void cleanup()
    {
        // The predicate accepts no route, so the closing doesn't stop early at one. Settling
        // afterwards matters because several tests look for the same text, "Sure?", and would find
        // a dialog that is still leaving.
        Navigator::shared().closeUntil([](const Route&) { return false; });
        settle(m_window);
    }

    // The answer is the trimmed text: " old " with "er " typed behind it becomes " old er " and
    // comes back as "old er".
    void input()
    {
        const Deferred<QVariant> entered = show("InputDialog", {{"text", " old "}});
        // Puts the cursor behind the trailing space, so the letters neither land elsewhere nor
        // replace a selection.
        QTest::keyClick(&m_window, Qt::Key_End);
        for (const char key : {'e', 'r', ' '})
            QTest::keyClick(&m_window, key);
        QTest::keyClick(&m_window, Qt::Key_Return);
        QCOMPARE(resultOf(entered), QVariant("old er"));

        const Deferred<QVariant> blank = show("InputDialog", {{"text", "  "}});
        QTest::keyClick(&m_window, Qt::Key_Return);
        // Confirming a blank text gives an empty but valid string, which callers can tell from the
        // invalid value of a cancelled dialog.
        QCOMPARE(resultOf(blank), QVariant(""));

        const Deferred<QVariant> cancelled = show("InputDialog", {{"text", "old"}});
        m_window.click(button("common_cancel"));
        QVERIFY(!resultOf(cancelled).isValid());
    }

    // Presses beside its controls stay with a dialog, and so does the focus.
    void isolation()
    {
        show("CommonSheet", {{"closeType", "cancel"}}, Route::Sheet);
        const Deferred<QVariant> answer = show("ConfirmDialog", {{"message", "Sure?"}});
        m_window.click(ViewWindow::find(m_window.contentItem(), "text", "Sure?"));
        QVERIFY(!answer.isDone());
        const QQuickItem* dialog = ViewWindow::find(m_window.contentItem(), "message", "Sure?");
        // Three steps forward and three back, checked after each key, so a focus that slips out at
        // either end and returns later is noticed too.
        for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Backtab, Qt::Key_Backtab, Qt::Key_Backtab}) {
            QTest::keyClick(&m_window, key);
            QVERIFY(m_window.activeFocusItem() && dialog->isAncestorOf(m_window.activeFocusItem()));
        }
        // The second click on the button that has opened it.
        constexpr QPoint beside(5, 5);
        QTest::mousePress(&m_window, Qt::LeftButton, {}, beside);
        // Qt reports the second half of a double click as a press, a double-click event and a
        // release. The event is built by hand because the first half fell on something else,
        // before the dialog was there.
        QMouseEvent twice(QEvent::MouseButtonDblClick, beside, beside, Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&m_window, &twice);
        QTest::mouseRelease(&m_window, Qt::LeftButton, {}, beside);
        QVERIFY(!answer.isDone());
        // A plain click at the same place does close the dialog, without an answer.
        QTest::mouseClick(&m_window, Qt::LeftButton, {}, beside);
        QVERIFY(!resultOf(answer).isValid());
    }

    // The player floats over pages: Tab leads there, though not out of a dialog. The pages get their keys all the same.
    void floating()
    {
        QQmlComponent component(m_window.engine());
        component.setData("import Reader.Ui\nPressArea { width: 40; height: 40 }", QUrl(QStringLiteral("qrc:/Player.qml")));
        // setParentItem() only sets the visual parent, so this pointer stays the owner and takes
        // the player out of the window when the test ends.
        const std::unique_ptr<QQuickItem> player(qobject_cast<QQuickItem*>(component.create()));
        QVERIFY(player);
        player->setParentItem(m_window.contentItem());
        // Stops at the first Tab that gets there and sends none if the player has the focus
        // already. A second call therefore proves something only after the focus has been seen to
        // leave.
        const auto isReached = [&] {
            for (int i = 0; i < 5 && !player->hasActiveFocus(); ++i)
                QTest::keyClick(&m_window, Qt::Key_Tab);
            return player->hasActiveFocus();
        };
        QVERIFY(isReached());
        QTest::keyClick(&m_window, Qt::Key_Down);
        QVERIFY(!player->hasActiveFocus());
        QVERIFY(isReached());
        // Hidden while it holds the focus: the next key must not find it there. It is shown again
        // before the dialog opens, so that the last check fails on the dialog's account and not
        // for want of a visible player.
        player->setVisible(false);
        QTest::keyClick(&m_window, Qt::Key_Space);
        QVERIFY(!player->hasActiveFocus());
        player->setVisible(true);
        show("ConfirmDialog", {{"message", "Sure?"}});
        QVERIFY(!isReached());
    }

    // A sheet shows parts of the page below it, and takes longer to leave.
    void leavingTogether()
    {
        Navigator::shared().open(QStringLiteral("/page"));
        const QPointer<Route> page(Navigator::shared().top());
        show("CommonSheet", {}, Route::Sheet);
        const QPointer<Route> sheet(Navigator::shared().top());
        settle(m_window);
        bool isEarly = false;
        // Runs at the moment the page is destroyed. If the sheet's pointer isn't null by then, the
        // page has gone first and the sheet would be leaving over nothing.
        connect(page, &QObject::destroyed, this, [&] { isEarly = !sheet.isNull(); });
        Navigator::shared().closeUntil([](const Route&) { return false; });
        QTRY_VERIFY(page.isNull());
        QVERIFY(!isEarly);
    }

    // Walks through the dialog's states: not sent, refused, sent and counting down, ready to send
    // again, confirmed. The calls recorded at the end show which attempts got as far as the
    // callbacks.
    void verificationCode()
    {
        QStringList calls;
        bool accepts = false;
        VerificationCodeDialog::Options options {QStringLiteral("Email"), {}, {}};
        options.validator = [](const QString& target) { return target.contains('@') ? QString() : QStringLiteral("no address"); };
        options.onSend = [&](QString target) { return answer(&calls, target, &accepts); };
        options.onConfirm = [&](QString target, QString code) { return answer(&calls, target + ' ' + code, &accepts); };
        // Keeps the wait for the count from 1 to 0 short.
        options.countdown = 1;
        const Deferred<QVariant> result = VerificationCodeDialog::open(std::move(options));
        settle(m_window);
        // The logic is called directly, without the view's buttons. The pointer isn't used after
        // the last confirm(), which closes the dialog.
        auto* dialog = dynamic_cast<VerificationCodeDialog*>(Navigator::shared().top()->logic());

        // Neither attempt reaches a callback: the validator's text becomes the toast, and a code
        // can't be confirmed before one has been sent.
        dialog->send(QStringLiteral("a.b"));
        QCOMPARE(Toast::shared().message(), QStringLiteral("no address"));
        dialog->confirm(QStringLiteral("a@b"), QStringLiteral("123"));
        QCOMPARE(Toast::shared().message(), QStringLiteral("account_pleaseSendFirst"));
        QCOMPARE(calls, QStringList());

        // A refusal changes nothing.
        dialog->send(QStringLiteral(" a@b "));
        QVERIFY(dialog->isBusy());
        // Ignored, since the first request is still running; otherwise the list at the end would
        // hold one more "a@b".
        dialog->send(QStringLiteral("a@b"));
        QTRY_VERIFY(!dialog->isBusy());
        QVERIFY(!dialog->isSent());

        accepts = true;
        dialog->send(QStringLiteral("a@b"));
        QTRY_COMPARE(dialog->remaining(), 1);
        // Ignored as well, because the countdown still stands at 1. That the code was sent remains
        // true after the count has run out.
        dialog->send(QStringLiteral("a@b"));
        QTRY_COMPARE(dialog->remaining(), 0);
        QVERIFY(dialog->isSent());

        dialog->confirm(QStringLiteral("a@b"), QStringLiteral(" "));
        QCOMPARE(Toast::shared().message(), QStringLiteral("account_pleaseInputCode"));
        dialog->confirm(QStringLiteral(" a@b"), QStringLiteral(" 123 "));
        QCOMPARE(resultOf(result), QVariant("a@b"));
        // Of five sends and three confirms only three got through: the refused send, the accepted
        // one and the last confirm, with the spaces around address and code removed.
        QCOMPARE(calls, QStringList({"a@b", "a@b", "a@b 123"}));
    }

    // The sheet closes before it acts, and the list of groups below hands the group on.
    void defaultGroup()
    {
        const BookGroupPtr group = BookGroup::empty();
        group->groupId = 7;
        const Deferred<QVariant> list = show("CommonSheet", {}, Route::Sheet);
        // The panel lies over the list, so one click has to close two sheets: the panel itself,
        // and the list with the group as its answer.
        BookGroupPanel::open(group);
        settle(m_window);
        m_window.click(ViewWindow::find(m_window.contentItem(), "label", "group_menu_default"));
        QCOMPARE(resultOf(list).value<BookGroupPtr>(), group);
        QCOMPARE(PrefsOther::shelfGroup(), 7);
    }

    // Before the first frame of its entrance.
    void closedAtOnce()
    {
        // Shown directly, without the show() below, which would wait until the entrance is over.
        Navigator::shared().show(Route::Dialog, {"Ui/ConfirmDialog.qml", {{"message", "Sure?"}}});
        QVERIFY(button("Sure?"));
        Navigator::shared().close();
        QTRY_VERIFY(!button("Sure?"));

        // Closes itself while it is being set up. The answer 5 must still reach the Deferred, and
        // nothing of the dialog may be found once show() has returned.
        struct Hasty : Logic {
            void onInit() override { close(5); }
        };
        Overlay overlay {"Ui/ConfirmDialog.qml", {{"message", "Sure?"}}};
        overlay.logic = std::make_unique<Hasty>();
        const auto result = Navigator::shared().show(Route::Dialog, std::move(overlay));
        QVERIFY(!button("Sure?"));
        QCOMPARE(resultOf(result), QVariant(5));
    }

    // The second click finds the sheet on its way out.
    void clickingTwice()
    {
        show("CommonSheet", {}, Route::Sheet);
        const BookGroupPtr group = BookGroup::empty();
        group->groupId = 3;
        BookGroupPanel::open(group);
        settle(m_window);
        // The place is worked out beforehand, as the second press falls on the same spot when the
        // sheet is already leaving.
        const QPoint button = ViewWindow::centre(ViewWindow::find(m_window.contentItem(), "label", "group_menu_rename"));
        QTest::mouseDClick(&m_window, Qt::LeftButton, {}, button);
        QTest::qWait(20);
        QVERIFY(group->flag);
        QCOMPARE(Navigator::shared().routes().size(), 2);
    }

    // What a press brings isn't pressed by its second half, nor by a key that is held.
    void pressedOnce_data()
    {
        // 0 stands for the mouse, the other values for the key to hold down.
        QTest::addColumn<int>("key");
        QTest::newRow("double click") << 0;
        QTest::newRow("Enter") << int(Qt::Key_Return);
        QTest::newRow("Space") << int(Qt::Key_Space);
    }
    void pressedOnce()
    {
        QFETCH(int, key);
        const Deferred<QVariant> list = show("CommonSheet", {}, Route::Sheet);
        // Brings up a question from within the panel's action, so the rest of the same press could
        // fall on the question.
        const auto remove = [] {
            const QVariantList answers {QVariantMap {{"label", "no"}, {"tone", 0}}, QVariantMap {{"label", "yes"}, {"tone", 2}}};
            Navigator::shared().show(Route::Dialog, {"Ui/QuestionDialog.qml", {{"message", "Sure?"}, {"answers", answers}}});
        };
        ActionPanel::open({{"common_delete", "delete", remove}});
        settle(m_window);
        QQuickItem* button = ViewWindow::find(m_window.contentItem(), "label", "common_delete");
        if (key == 0) {
            QTest::mouseDClick(&m_window, Qt::LeftButton, {}, ViewWindow::centre(button));
        } else {
            button->forceActiveFocus();
            // As the desktop repeats it.
            QTest::keyPress(&m_window, Qt::Key(key));
            // Each round is a release and a press, both marked as repeats and 10 ms apart, so the
            // key is held for about 600 ms.
            for (int i = 0; i < 30; ++i) {
                QTest::simulateEvent(&m_window, false, key, {}, {}, true, 10);
                QTest::simulateEvent(&m_window, true, key, {}, {}, true, 10);
            }
            QTest::keyRelease(&m_window, Qt::Key(key));
        }
        settle(m_window);
        // The question is there and still open: neither the second click nor a repeated key has
        // answered it.
        QVERIFY(this->button("Sure?"));
        QTest::qWait(500);
        readQuestion();
        // Enter leaves things as they are.
        QTest::keyClick(&m_window, Qt::Key_Return);
        settle(m_window);
        QVERIFY(!this->button("Sure?"));
        // Enter closed the question alone; the list below still waits for its answer.
        QVERIFY(!list.isDone());
    }

    // Whoever clicks on and on means what lay there before the question came.
    void hastyPresses_data()
    {
        QTest::addColumn<QString>("view");
        QTest::addColumn<Route::Kind>("kind");
        QTest::addColumn<QString>("answer");
        QTest::newRow("dialog") << "InputDialog" << Route::Dialog << "common_confirm";
        QTest::newRow("sheet") << "ClearSheet" << Route::Sheet << "time_all";
    }
    void hastyPresses()
    {
        QFETCH(QString, view);
        QFETCH(Route::Kind, kind);
        QFETCH(QString, answer);
        // Not settled on purpose of the test: the first press comes while the view is entering.
        const Deferred<QVariant> answered = Navigator::shared().show(kind, {"Ui/" + view + ".qml", {}});
        const auto press = [&](QPoint place) { QTest::mouseClick(&m_window, Qt::LeftButton, {}, place); };
        press({5, 5});
        readQuestion();
        const QPoint button = ViewWindow::centre(this->button(answer.toUtf8()));
        // A test's clicks lie half a second apart.
        QTest::lastMouseTimestamp -= 300;
        press(button);
        QVERIFY(!answered.isDone());
        press(button);
        QVERIFY(answered.isDone());
    }

    void hastyKeys()
    {
        const Deferred<QVariant> answered
            = Navigator::shared().show(Route::Dialog, {"Ui/ConfirmDialog.qml", {{"message", "Sure?"}}});
        // By a clock of their own: a busy machine would put them further apart.
        const auto press = [&](quint64 time) {
            for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
                // Sent with a time set by hand: 1400 is 400 ms after the first press and too soon,
                // while 1900 is 500 ms after the refused one and answers.
                QKeyEvent event(type, Qt::Key_Return, {});
                event.setTimestamp(time);
                QCoreApplication::sendEvent(&m_window, &event);
            }
        };
        press(1000);
        readQuestion();
        settle(m_window);
        press(1400);
        QVERIFY(!answered.isDone());
        press(1900);
        QVERIFY(answered.isDone());
        // While a screen reader runs, keys come without their time.
        const Deferred<QVariant> heard = show("ConfirmDialog", {{"message", "Sure?"}});
        press(0);
        QVERIFY(!heard.isDone());
        // With 0 for a time there is nothing to compare, so real time has to pass here before the
        // key counts.
        QTest::qWait(600);
        readQuestion();
        press(0);
        QVERIFY(heard.isDone());
    }

    // Only what answers has to wait.
    void quickKeys()
    {
        const Deferred<QVariant> sure = show("ConfirmDialog", {{"message", "Sure?"}});
        QTest::keyClick(&m_window, Qt::Key_Tab);
        QTest::qWait(600);
        readQuestion();
        QTest::keyClick(&m_window, Qt::Key_Return);
        QCOMPARE(resultOf(sure), QVariant(true));

        const Deferred<QVariant> entered = show("InputDialog", {});
        readQuestion();
        // The three keys follow each other without a pause. A letter and a Tab answer nothing, so
        // they don't hold up the Return behind them.
        for (const Qt::Key key : {Qt::Key_A, Qt::Key_Tab, Qt::Key_Return})
            QTest::keyClick(&m_window, key);
        QVERIFY(entered.isDone());
    }

    // Two thumbs take turns, and the first one still rests on the page.
    void anotherFinger()
    {
        QPointingDevice* fingers = QTest::createTouchDevice();
        // Finger 0 stays down until the end. Each later event lists it as stationary, since a
        // touch event describes all the points on the screen.
        QTest::touchEvent(&m_window, fingers).press(0, {5, 5});
        const Deferred<QVariant> answered = Navigator::shared().show(Route::Dialog, {"Ui/InputDialog.qml", {}});
        const QPoint confirm = ViewWindow::centre(button("common_confirm"));
        // Finger 1 taps before the question could be read and is ignored, which the check at the
        // start of the next round confirms. Finger 2 taps the same button and answers.
        for (int finger = 1; finger < 3; ++finger) {
            QVERIFY(!answered.isDone());
            QTest::touchEvent(&m_window, fingers).stationary(0).press(finger, confirm);
            QTest::touchEvent(&m_window, fingers).stationary(0).release(finger, confirm);
            readQuestion();
        }
        QTest::touchEvent(&m_window, fingers).release(0, {5, 5});
        QVERIFY(answered.isDone());
    }

    void draggingASheetDown()
    {
        const Deferred<QVariant> closed = show("CommonSheet", {{"title", "Sheet"}}, Route::Sheet);
        // The middle of the 400 wide window, 4 below the top edge of the item that bears the
        // title.
        const QPoint handle(
            200, ViewWindow::find(m_window.contentItem(), "title", "Sheet")->mapToScene({0, 0}).toPoint().y() + 4);
        const auto drag = [&](int way) {
            QTest::mousePress(&m_window, Qt::LeftButton, {}, handle);
            for (int y = 0; y <= way; y += 5)
                QTest::mouseMove(&m_window, handle + QPoint(0, y));
            QTest::mouseRelease(&m_window, Qt::LeftButton, {}, handle + QPoint(0, way));
        };
        // A pull of 15 leaves the sheet open; one of 60 closes it without an answer.
        drag(15);
        QVERIFY(Navigator::shared().top()->kind() == Route::Sheet);
        drag(60);
        QVERIFY(!resultOf(closed).isValid());
    }

private:
    // Stands in for a request that takes 20 ms. The call is passed by value because the coroutine
    // outlives the expression that started it; what the pointers refer to must live until it ends.
    // The verdict is read after the wait, not at the start.
    static Task<bool> answer(QStringList* calls, QString call, const bool* accepts)
    {
        calls->append(call);
        co_await sleepFor(std::chrono::milliseconds(20));
        co_return *accepts;
    }
    // Returns once the window has settled. Tests about a view's first moments call the Navigator
    // themselves.
    Deferred<QVariant> show(const QString& view, const QVariantMap& properties, Route::Kind kind = Route::Dialog)
    {
        const Deferred<QVariant> result = Navigator::shared().show(kind, {"Ui/" + view + ".qml", properties});
        settle(m_window);
        return result;
    }
    static QVariant resultOf(const Deferred<QVariant>& result)
    {
        // Captures nothing and takes the Deferred by value, so the coroutine keeps its own. The
        // time limit keeps a dialog that never closes from blocking the whole run.
        const auto wait = [](Deferred<QVariant> result) -> Task<QVariant> { co_return co_await result; };
        return await(withTimeout(wait(result), std::chrono::seconds(30)));
    }
    // Finds whatever has this text, a message as well as a button, and gives null if there is
    // none, which the tests use to see that a dialog has gone.
    QQuickItem* button(const char* text) { return ViewWindow::find(m_window.contentItem(), "text", text); }

    ViewWindow m_window;
};

QTEST_MAIN(DialogsTest)
#include "dialogs_test.moc"
