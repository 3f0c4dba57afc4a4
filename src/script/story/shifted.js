// Raised and lowered text in plain characters, as in EPUBs: "H₂O" would become "H2O".
const SIGNS = {
  sup: ["0123456789+-−–=()in", "⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁻⁼⁽⁾ⁱⁿ"],
  sub: ["0123456789+-−–=()aehijklmnoprstuvx", "₀₁₂₃₄₅₆₇₈₉₊₋₋₋₌₍₎ₐₑₕᵢⱼₖₗₘₙₒₚᵣₛₜᵤᵥₓ"],
};

// Empty for other elements, and when not all of the text has such a form.
export function shifted(name, text) {
  const [plain, small] = SIGNS[name] || ["", ""];
  const signs = Array.from(text.replace(/\s+/g, ""), (sign) => small[plain.indexOf(sign)]);
  return signs.includes(undefined) ? "" : signs.join("");
}
