// What every engine of a source has: `java`, whose methods reach the program, and `Buffer`.
(function () {
  // Each method sends the list of its arguments on the channel of its name.
  const methods = [
    "timeFormatUTC", "timeFormat", "utf8ToGbk", "md5Encode", "md5Encode16", "getString", "getStringList", "get", "put",
    "log", "getElement", "getElements", "toNumChapter", "t2s", "s2t", "randomUUID",
    "aesBase64DecodeToString", "webView", "createSymmetricCrypto", "decrypt", "startBrowserAwait", "digestHex",
    "setContent", "getCookies", "getCookie", "deleteCookie", "setCookie", "ajax", "ajaxAll",
    "deviceID", "androidId", "toast", "longToast", "getWebViewUA",
  ];

  class Java {
    encodeURI(text) {
      return encodeURI(text);
    }
  }
  for (const method of methods) {
    Java.prototype[method] = function (...args) {
      return sendMessage("java_" + method, JSON.stringify(args));
    };
  }

  // Bytes; a text gives those of its UTF-8 form.
  class Buffer extends Uint8Array {
    static from(source) {
      if (typeof source !== "string") return new this(source);
      return super.from(unescape(encodeURIComponent(source)), (character) => character.charCodeAt(0));
    }
    toString() {
      let bytes = "";
      for (const byte of this) bytes += String.fromCharCode(byte);
      return decodeURIComponent(escape(bytes));
    }
    toJSON() {
      return Array.prototype.slice.call(this);
    }
  }

  globalThis.Java = Java;
  globalThis.Buffer = Buffer;
  return true;
})();
