// The selections of selector_bench.cpp with cheerio: npm install && npm start
import { load } from 'cheerio';

let page = '<!doctype html><html><head><title>Books</title></head><body><ul id="list">';
for (let i = 0; i < 5000; ++i) {
    page += `<li class="item"><img src="/cover/${i}.jpg"><a class="name" href="/book/${i}.html">Book ${i}</a>`
        + `<span class="author">Author ${i}</span><p class="intro">Introduction of book ${i}</p>`
        + `<a class="last" href="/book/${i}/9.html">Chapter 9</a></li>\n`;
}
page += '</ul></body></html>';

function readListPage() {
    const $ = load(page);
    let characters = 0;
    for (const element of $('.item')) {
        const item = $(element);
        const fields = [item.find('.name').text(), item.find('.name').attr('href'), item.find('.author').text(),
            item.find('img').attr('src'), item.find('.intro').text(), item.find('.last').text()];
        for (const field of fields)
            characters += field.length;
    }
    return characters;
}

const times = [];
let characters = 0;
for (let run = 0; run < 40; ++run) {
    const start = performance.now();
    characters = readListPage();
    times.push(performance.now() - start);
}
// The first runs warm the interpreter up.
const warm = times.slice(10).sort((a, b) => a - b);
console.log(`median ${warm[warm.length >> 1].toFixed(1)} ms, best ${warm[0].toFixed(1)} ms, page ${page.length}, characters ${characters}`);
