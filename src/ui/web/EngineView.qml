// The browser engine's own view. Its import loads the engine: InAppWebView.qml makes it when it may.
import QtQuick
import QtWebEngine
import Reader.Ui

WebEngineView {
    id: view

    // How large what was marked by finger was when its menu came.
    property size asked
    // Something of a page has come.
    property bool begun: false
    // So often the page was to give way to another one.
    property int departures: 0

    // The page's elements that lie on top in some places.
    readonly property string look: "[.1, .3, .5, .7, .9].map(part => document.elementFromPoint(part * innerWidth, part * innerHeight))"
    required property InAppWebViewLogic page
    // The window's own, kept while this view fills the screen.
    property int usualVisibility: Window.Windowed

    // The page says that it has no use for Escape. What the user has typed isn't lost by that.
    function endEscape() {
        runJavaScript(`(() => {
            const field = document.activeElement;
            const hasText = field && (field.isContentEditable || (field.value && field.selectionStart != null));
            if (hasText)
                field.blur();
            return !hasText && ${look}.every((element, i) => element === shown[i]);
        })()`, WebEngineScript.ApplicationWorld, isUnused => isUnused && page.input.leave());
    }
    function entry(label, symbol, action, enabled) {
        return {
            "label": label,
            "symbol": symbol,
            "enabled": !!enabled,
            "run": () => triggerWebAction(action)
        };
    }

    // Like a link of the page: `url` names it once it has come, and not at once as what is set there. With `location` it would take
    // the place of a page that still loads, and nobody would get back there. Some pages want a new window for every link.
    function follow(address) {
        runJavaScript(`Object.assign(document.createElementNS("http://www.w3.org/1999/xhtml", "a"), {href: ${JSON.stringify(address)}, target: "_self"}).click()`, WebEngineScript.ApplicationWorld);
    }

    // There is one window. A request for another one has an address alone: what a form sends would be lost. Scripts send forms, too,
    // and nothing tells of that: each click finds all of them ready.
    function keepInWindow() {
        userScripts.collection = [{
                "name": "one window",
                "injectionPoint": WebEngineScript.DocumentCreation,
                "worldId": WebEngineScript.ApplicationWorld,
                "sourceCode": `const keep = () => {
                    for (const name of ["target", "formtarget"])
                        document.querySelectorAll(":not(a)[" + name + "=_blank i]").forEach(element => element.setAttribute(name, "_top"));
                };
                addEventListener("submit", keep, true);
                // A frame may hear in its place that the button went up: nobody asks for ever.
                addEventListener("pointerdown", () => Object.assign(globalThis, {held: 50, click: null}), true);
                for (const end of ["pointerup", "pointercancel"])
                    addEventListener(end, () => globalThis.held = 0, true);
                addEventListener("click", event => {
                    keep();
                    globalThis.click = event.isTrusted ? event : globalThis.click;
                }, true);
                // An advert has taken the one window that a click may open: the link would open none.
                addEventListener("click", event => {
                    if (!navigator.userActivation.isActive)
                        event.target.closest?.("a[target=_blank i]")?.setAttribute("target", "_top");
                })`
            }];
    }

    // Some of what Escape closes only shows by its going.
    function offerEscape() {
        runJavaScript(`globalThis.shown = ${look}; 0`, WebEngineScript.ApplicationWorld, () => page.input.passEscape());
    }
    function openMenu(x, y, actions) {
        pointer.x = x;
        pointer.y = y;
        Navigator.openPopover(menu, pointer, {
                "actions": actions
            });
    }
    function readStory(script, call) {
        const world = WebEngineScript.ApplicationWorld;
        runJavaScript("typeof parseStory", world, type => {
                if (type !== "function")
                    runJavaScript(script, world);
                runJavaScript(call, world, told => page.onStory(told));
            });
    }

    // Pages count on white.
    backgroundColor: begun ? "white" : Theme.surface
    profile: page.profile
    // For pages that name no encoding.
    settings.defaultTextEncoding: "UTF-8"
    settings.fullScreenSupportEnabled: true
    settings.javascriptCanOpenWindows: false
    settings.localContentCanAccessFileUrls: false
    settings.playbackRequiresUserGesture: false

    // The engine's own are in a package apart. Without any, a long press would end the program.
    touchHandleDelegate: Rectangle {
        color: Theme.primary
        radius: width / 2
    }

    Component.onCompleted: {
        keepInWindow();
        page.onWebViewCreated(view);
    }
    Component.onDestruction: {
        if (isFullScreen && Window.window)
            Window.window.visibility = usualVisibility;
    }
    onAuthenticationDialogRequested: request => {
        request.accepted = true;
        page.questions.signIn(request.url, given => given ? request.dialogAccept(given.user, given.password) : request.dialogReject());
    }
    onCanGoForwardChanged: page.onUpdateVisitedHistory()
    onColorDialogRequested: request => {
        request.accepted = true;
        page.questions.pickColor(request.color, color => color ? request.dialogAccept(color) : request.dialogReject());
    }
    onContextMenuRequested: request => {
        request.accepted = true;
        const can = request.editFlags;
        const text = request.selectedText;
        const logText = {
            "label": "Special",
            "symbol": "info",
            "run": () => {
                console.log("Menu item Special clicked!", text);
                focus = false;
            }
        };
        openMenu(request.position.x, request.position.y, [entry("common_back", "arrow_back", WebEngineView.Back, canGoBack), entry("web_forward", "arrow_forward", WebEngineView.Forward, canGoForward), entry("web_refresh", "refresh", WebEngineView.Reload, true), entry("web_menu_cut", "content_cut", WebEngineView.Cut, can & ContextMenuRequest.CanCut), entry("common_copy", "content_copy", WebEngineView.Copy, text !== ""), entry("web_menu_paste", "content_paste", WebEngineView.Paste, can & ContextMenuRequest.CanPaste), entry("backup_chosen_selectAll", "select_all", WebEngineView.SelectAll, can & ContextMenuRequest.CanSelectAll), entry("common_copyLink", "link", WebEngineView.CopyLinkToClipboard, String(request.linkUrl) !== ""), entry("web_menu_copyImage", "image", WebEngineView.CopyImageToClipboard, request.mediaType === ContextMenuRequest.MediaTypeImage), logText]);
    }
    onFeaturePermissionRequested: (site, feature) => {
        const texts = {
            [WebEngineView.MediaAudioCapture]: "web_ask_microphone",
            [WebEngineView.MediaVideoCapture]: "web_ask_camera",
            [WebEngineView.MediaAudioVideoCapture]: "web_ask_cameraAndMicrophone",
            [WebEngineView.Geolocation]: "web_ask_location"
        };
        if (texts[feature])
            page.questions.confirm(site, Trans.tr(texts[feature]), yes => grantFeaturePermission(site, feature, yes === true));
        else
            grantFeaturePermission(site, feature, false);
    }
    onFileDialogRequested: request => {
        request.accepted = true;
        const canBeMany = request.mode === FileDialogRequest.FileModeOpenMultiple;
        if (canBeMany || request.mode === FileDialogRequest.FileModeOpen)
            page.questions.pickFiles(url, request.acceptedMimeTypes, canBeMany, files => files?.length ? request.dialogAccept(files) : request.dialogReject());
        else
            request.dialogReject();
    }
    onFileSystemAccessRequested: request => request.reject()
    onFullScreenRequested: request => request.accept()
    onIsFullScreenChanged: {
        const shown = Window.window;
        if (isFullScreen) {
            usualVisibility = shown.visibility;
            shown.visibility = Window.FullScreen;
            // No page may pass for the desktop.
            Toast.show(Trans.tr("web_fullScreen"));
        } else {
            shown.visibility = usualVisibility;
        }
        page.onUpdateVisitedHistory();
    }
    onJavaScriptDialogRequested: request => {
        const site = request.securityOrigin;
        request.accepted = true;
        if (request.type === JavaScriptDialogRequest.DialogTypeAlert)
            page.questions.alert(site, request.message, () => request.dialogAccept());
        else if (request.type === JavaScriptDialogRequest.DialogTypeConfirm)
            page.questions.confirm(site, request.message, yes => yes === true ? request.dialogAccept() : request.dialogReject());
        else if (request.type === JavaScriptDialogRequest.DialogTypePrompt)
            page.questions.prompt(site, request.message, request.defaultText, text => text === undefined ? request.dialogReject() : request.dialogAccept(text));
        else
            // Nobody is held back.
            request.dialogAccept();
    }
    onLoadProgressChanged: begun = begun || loadProgress > 10
    onLoadingChanged: info => {
        if (info.status === WebEngineView.LoadStartedStatus)
            page.onLoadStart();
        else if (info.status === WebEngineView.LoadStoppedStatus)
            page.onLoadStop();
        else
            page.onLoadEnd();
    }
    onNavigationRequested: request => {
        // A link to the page itself only carries a script.
        const pageOf = address => String(address).replace(/\??(#.*)?$/, "");
        if (request.isMainFrame && pageOf(request.url) !== pageOf(url))
            ++departures;
        const isOld = [WebEngineNavigationRequest.BackForwardNavigation, WebEngineNavigationRequest.ReloadNavigation, WebEngineNavigationRequest.FormSubmittedNavigation].includes(request.navigationType);
        if (page.shouldOverrideUrlLoading(request.url, request.isMainFrame, !isOld))
            request.reject();
    }
    // Many a site opens an advert beside the link that was clicked, or opens the link and leads the page itself to the advert. The
    // link has the window, unless the page's script has stopped it; without one, the page's own way has it. Some adverts come before
    // the click, as soon as the button is down, and then the link no longer counts as the user's wish.
    onNewWindowRequested: request => {
        const address = request.requestedUrl, isUserInitiated = request.userInitiated, before = departures;
        const clicked = `(() => {
            if (globalThis.held-- > 0)
                return "soon";
            const pageOf = address => address.split("#")[0].replace(/[?]$/, "");
            const link = globalThis.click?.target?.closest?.("a[href]");
            const href = link?.href ?? "";
            // What opens in a window or frame leaves the page where it is.
            const isHere = /^(_self|_top|_parent)?$/i.test(link?.target);
            return {href, leadsOn: isHere && href.startsWith("http") && pageOf(href) !== pageOf(location.href) && !click.defaultPrevented};
        })()`;
        const decide = () => runJavaScript(clicked, WebEngineScript.ApplicationWorld, clicked => {
                    // The page has yet to hear that the button went up.
                    if (clicked === "soon")
                        return decide();
                    // The page may write an address in another way: "%e5" for "%E5".
                    const isClicked = String(Qt.url(clicked?.href ?? "")) === String(address);
                    if (isClicked || (!clicked?.leadsOn && departures === before))
                        page.openWindow(address, isUserInitiated || isClicked);
                });
        page.input.whenReleased(decide);
    }
    onRenderProcessTerminated: page.onProcessGone()
    onScrollPositionChanged: position => page.input.onScrollChanged(position.y)
    onTitleChanged: page.onUpdateVisitedHistory()
    onTouchSelectionMenuRequested: request => {
        request.accepted = true;
        const marked = request.selectionBounds;
        // While something is marked, the engine asks again each time that the page has scrolled. Who scrolls on wants no menu.
        if (page.input.hasScrolled() && marked.width === asked.width && marked.height === asked.height)
            return;
        asked = Qt.size(marked.width, marked.height);
        const can = request.touchSelectionCommandFlags;
        const copy = entry("common_copy", "content_copy", WebEngineView.Copy, can & TouchSelectionMenuRequest.Copy);
        // What has been copied needs no marks any more.
        copy.run = () => {
            triggerWebAction(WebEngineView.Copy);
            triggerWebAction(WebEngineView.Unselect);
        };
        openMenu(marked.x + marked.width / 2, marked.y + marked.height, [entry("web_menu_cut", "content_cut", WebEngineView.Cut, can & TouchSelectionMenuRequest.Cut), copy, entry("web_menu_paste", "content_paste", WebEngineView.Paste, can & TouchSelectionMenuRequest.Paste), entry("backup_chosen_selectAll", "select_all", WebEngineView.SelectAll, true)]);
    }
    onUrlChanged: page.onUrlChanged()

    // The bar shows a beginning before the site answers.
    Binding {
        property: "progress"
        target: view.page
        value: view.loading ? Math.max(0.1, view.loadProgress / 100) : view.loadProgress > 0 ? 1 : 0
    }
    Connections {
        // Links that turn out to be files.
        function onDownloadRequested(download) {
            if (download.view !== view)
                return;
            const page = view.page;
            const folder = page.onDownload(download.url, download.suggestedFileName, download.totalBytes);
            if (folder === "")
                return;
            download.downloadDirectory = folder;
            download.isFinishedChanged.connect(() => page.onMade(download.state === WebEngineDownloadRequest.DownloadCompleted));
            download.accept();
        }

        target: view.profile
    }
    Component {
        id: menu
        ActionMenu {
        }
    }
    Item {
        id: pointer
        height: 1
        width: 1
    }
}
