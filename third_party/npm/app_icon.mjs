// Draws the program's icon for desktops, as it draws it itself (src/ui/window/app_icon.cpp): app_icon.mjs FONT SVG
import { readFile, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

// The packages lie in the working folder, not beside this file.
const require = createRequire(join(process.cwd(), 'package.json'));
const { Blob, Buffer, Face, Font, shape } = await import(pathToFileURL(require.resolve('harfbuzzjs')));

const [fontFile, picture] = process.argv.slice(2);
const face = new Face(new Blob(await readFile(fontFile)));
const font = new Font(face);
const name = new Buffer();
name.addText('auto_stories');
name.guessSegmentProperties();
shape(font, name);
const symbol = font.glyphToPath(name.getGlyphInfos()[0].codepoint);

const side = 256;
const size = side * 0.74;
const margin = (side - size) / 2;
const scale = size / face.upem;
await writeFile(picture, `<svg xmlns="http://www.w3.org/2000/svg" width="${side}" height="${side}">
<rect width="${side}" height="${side}" rx="${side * 0.22}" fill="#674f55"/>
<path transform="translate(${margin} ${side - margin}) scale(${scale} ${-scale})" fill="#fff" d="${symbol}"/>
</svg>
`);
