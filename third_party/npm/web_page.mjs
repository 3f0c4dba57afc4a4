// Bundles the page of the local server: web_page.mjs PAGE_FOLDER TEXTS_FOLDER TARGET_FOLDER
import { copyFile, mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join } from 'node:path';

// The packages lie in the working folder, not beside this file.
const require = createRequire(join(process.cwd(), 'package.json'));
const { build } = require('esbuild');
const [page, texts, target] = process.argv.slice(2);

const readAll = async (folder, ending) => {
  const names = (await readdir(folder)).filter(name => name.endsWith(ending)).sort();
  return Promise.all(names.map(name => readFile(join(folder, name), 'utf8')));
};

// The texts whose keys the page names, whole or up to their last part ('import_type_').
async function usedTexts() {
  const all = Object.assign({}, ...(await readAll(texts, '.json')).map(text => JSON.parse(text)));
  const named = new Set((await readAll(page, '.js')).join('\n').match(/(?<=')[a-z]\w*_\w*(?=')/gi));
  const prefixes = [...named].filter(name => name.endsWith('_'));
  // Symbols have names like these, too.
  const families = new Set(Object.keys(all).map(key => key.split('_')[0]));
  for (const name of named) {
    if (!name.endsWith('_') && !(name in all) && families.has(name.split('_')[0]))
      throw new Error(`The page names a text that doesn't exist: ${name}`);
  }
  return Object.fromEntries(Object.entries(all).filter(([key]) => named.has(key) || prefixes.some(prefix => key.startsWith(prefix))));
}

await mkdir(target, { recursive: true });
const { metafile } = await build({
  entryPoints: { page: join(page, 'main.js') },
  outdir: target,
  bundle: true,
  metafile: true,
  minify: true,
  target: 'es2020',
  format: 'iife',
  charset: 'utf8',
  logLevel: 'warning',
  external: ['symbols.ttf'],
  nodePaths: [join(process.cwd(), 'node_modules')],
  plugins: [{
    name: 'texts',
    setup(run) {
      run.onResolve({ filter: /^reader-texts$/ }, () => ({ path: 'texts', namespace: 'texts' }));
      run.onLoad({ filter: /.*/, namespace: 'texts' }, async () => ({ contents: JSON.stringify(await usedTexts()), loader: 'json' }));
    },
  }],
});
await writeFile('web.zip.meta', JSON.stringify(metafile));
await copyFile(join(page, 'index.html'), join(target, 'index.html'));
await copyFile('symbols.ttf', join(target, 'symbols.ttf'));
