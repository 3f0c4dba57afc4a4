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

  const base64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

  function fromBase64(text) {
    const bytes = [];
    let [bits, count] = [0, 0];
    for (const sign of text.replace(/-/g, "+").replace(/_/g, "/").replace(/=[^]*/, "")) {
      const value = base64.indexOf(sign);
      if (value < 0) continue;
      bits = ((bits << 6) | value) & 0xffffff;
      count += 6;
      if (count < 8) continue;
      count -= 8;
      bytes.push((bits >> count) & 0xff);
    }
    return bytes;
  }

  function toBase64(bytes) {
    let text = "";
    for (let i = 0; i < bytes.length; i += 3) {
      const bits = (bytes[i] << 16) | (bytes[i + 1] << 8) | bytes[i + 2];
      for (let part = 0; part < 4; ++part) text += i + part > bytes.length ? "=" : base64[(bits >> (18 - 6 * part)) & 63];
    }
    return text;
  }

  const toHex = (bytes) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  const kindOf = (encoding) => String(encoding || "utf8").toLowerCase();

  // Bytes; a text gives those of its UTF-8 form, or what it stands for in the encoding.
  class Buffer extends Uint8Array {
    static from(source, encoding) {
      if (typeof source !== "string") return new this(source);
      const kind = kindOf(encoding);
      if (kind === "base64" || kind === "base64url") return new this(fromBase64(source));
      if (kind === "hex") return super.from(source.match(/[\da-f]{2}/gi) || [], (pair) => parseInt(pair, 16));
      return super.from(unescape(encodeURIComponent(source)), (character) => character.charCodeAt(0));
    }
    toString(encoding) {
      const kind = kindOf(encoding);
      if (kind === "base64") return toBase64(this);
      if (kind === "hex") return toHex(this);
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
