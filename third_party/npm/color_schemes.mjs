// colorScheme(seed, variant, dark, roles): the colours of a scheme, as ARGB numbers in the order of the roles.
import {
  DynamicScheme, Hct, MaterialDynamicColors, SchemeFidelity, SchemeFruitSalad, SchemeVibrant, TonalPalette, Variant,
} from '@material/material-color-utilities';

// The accents follow the seed, in the proportions of the calm standard scheme.
function accented(seed, dark, chroma) {
  return new DynamicScheme({
    sourceColorHct: seed,
    variant: Variant.TONAL_SPOT,
    contrastLevel: 0,
    isDark: dark,
    primaryPalette: TonalPalette.fromHueAndChroma(seed.hue, chroma),
    secondaryPalette: TonalPalette.fromHueAndChroma(seed.hue, chroma * 0.45),
    tertiaryPalette: TonalPalette.fromHueAndChroma((seed.hue + 60) % 360, chroma * 0.67),
    neutralPalette: TonalPalette.fromHueAndChroma(seed.hue, Math.min(6, chroma)),
    neutralVariantPalette: TonalPalette.fromHueAndChroma(seed.hue, Math.min(8, chroma)),
  });
}

const schemes = {
  chroma: (seed, dark) => accented(seed, dark, seed.chroma),
  vivid: (seed, dark) => accented(seed, dark, Math.max(48, seed.chroma)),
  fidelity: (seed, dark) => new SchemeFidelity(seed, dark, 0),
  vibrant: (seed, dark) => new SchemeVibrant(seed, dark, 0),
  fruitSalad: (seed, dark) => new SchemeFruitSalad(seed, dark, 0),
};

globalThis.colorScheme = (seed, variant, dark, roles) => {
  const scheme = schemes[variant](Hct.fromInt(seed), dark);
  return roles.map(role => MaterialDynamicColors[role].getArgb(scheme));
};
