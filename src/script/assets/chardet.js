// The name of the charset that a Buffer's bytes are in, or null. The program itself looks at them.
globalThis.detectEncoding = function (buffer) {
  return sendMessage("detectEncoding", JSON.stringify(buffer)) || null;
};
