// Lists the licences of everything that the program consists of besides its own code:
//   licences.mjs TARGET QUICKJS BUNDLE.meta ... -- LIBRARY_FILE ...
// The bundles tell which npm packages are in them; Debian knows the packages of the libraries, and keeps their licences.
import { execFileSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, realpathSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const [target, quickjs, ...rest] = process.argv.slice(2);
const metas = rest.slice(0, rest.indexOf('--'));
const libraries = rest.slice(rest.indexOf('--') + 1).filter(file => existsSync(file));

// By their texts: many packages come from one source.
const entries = new Map();
function add(name, licence, text) {
  const entry = entries.get(text) ?? { names: new Set(), licence, text };
  entry.names.add(name);
  entries.set(text, entry);
}

const inputs = metas.flatMap(meta => Object.keys(JSON.parse(readFileSync(meta, 'utf8')).inputs));
const bundled = inputs.map(file => file.match(/.*node_modules\/((?:@[^/]+\/)?[^/]+)/)?.[1]).filter(Boolean);
for (const name of new Set([...bundled, 'material-symbols'])) {
  const folder = join('node_modules', name);
  const { version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  const file = readdirSync(folder).find(each => /^licen[cs]e/i.test(each));
  if (!file)
    throw new Error(`${name} comes without its licence`);
  add(`${name} ${version}`, license, readFileSync(join(folder, file), 'utf8'));
}
add('QuickJS 2021-03-27', 'MIT', readFileSync(quickjs, 'utf8').match(/\/\*([^]*?)\*\//)[1].replace(/^ \* ?/gm, ''));

// Some are listed by where they lay before /lib became /usr/lib.
function packageOf(file) {
  for (const path of [file, file.replace(/^\/usr/, '')]) {
    try {
      return execFileSync('dpkg', ['-S', path], { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).split(':')[0];
    } catch {
      // Another system's, or one's own.
    }
  }
  return undefined;
}
for (const name of new Set(libraries.map(file => packageOf(realpathSync(file))).filter(Boolean))) {
  const text = readFileSync(`/usr/share/doc/${name}/copyright`, 'utf8');
  const licences = new Set([...text.matchAll(/^License: *(\S.*)$/gm)].map(match => match[1].trim()));
  add(name, [...licences].slice(0, 3).join(', '), text);
}

const list = [...entries.values()].map(({ names, licence, text }) => ({ name: [...names].sort().join(', '), licence, text: text.trim() }));
writeFileSync(target, JSON.stringify(list.sort((a, b) => a.name.localeCompare(b.name, 'en'))));
