// The parser's table of named characters is written in Base64, which the engine can't read by itself.
const SIGNS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

globalThis.atob = (text) => {
  let [bytes, bits, count] = ["", 0, 0];
  for (const sign of text.replace(/=+$/, "")) {
    bits = ((bits << 6) | SIGNS.indexOf(sign)) & 0xffffff;
    count += 6;
    if (count < 8) continue;
    count -= 8;
    bytes += String.fromCharCode((bits >> count) & 0xff);
  }
  return bytes;
};
