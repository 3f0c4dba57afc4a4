// Stands in for BigInt where the engine has none.
globalThis.bigInt = function (value) {
  return Math.trunc(Number(value));
};
