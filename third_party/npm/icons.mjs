// Cuts the two icon fonts of the program, outlined and filled, out of the variable font: icons.mjs OUTLINED FILLED
import { readFile, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join } from 'node:path';

// The packages lie in the working folder, not beside this file.
const require = createRequire(join(process.cwd(), 'package.json'));
const subsetFont = require('subset-font');
const source = await readFile(join(process.cwd(), 'node_modules/material-symbols/material-symbols-rounded.woff2'));

// Both would carry the same family name. The new one is as long, so that it fits into the old one's place.
function rename(font, from, to) {
  for (const encode of [text => Buffer.from(text, 'latin1'), text => Buffer.from(text, 'utf16le').swap16()]) {
    for (let at = font.indexOf(encode(from)); at >= 0; at = font.indexOf(encode(from), at + 1))
      encode(to).copy(font, at);
  }
  return font;
}

const [outlined, filled] = process.argv.slice(2);
for (const [file, fill, name] of [[outlined, 0, 'Reader Symbols - Outline'], [filled, 1, 'Reader Symbols - Filled ']]) {
  const font = await subsetFont(source, undefined, {
    keepAllGlyphs: true,
    targetFormat: 'truetype',
    variationAxes: { FILL: fill, wght: 400, GRAD: 0, opsz: 24 },
    noHinting: true,
  });
  await writeFile(file, rename(font, 'Material Symbols Rounded', name));
}
