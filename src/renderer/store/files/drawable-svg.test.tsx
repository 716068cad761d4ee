/*
 * Checks `isDrawable` from both sides: short sources whose drawing multiplies are refused, while
 * long ones with little repetition pass. Many of the refused sources come from `levels`, and
 * differ only in how a level refers to the one before it. The others reach the limit by
 * inheritance, markers, effects or sheer numbers of styles, or hold something that counts as
 * endless.
 */
import { expect, test } from 'vitest';
import { isDrawable } from './drawable-svg';

const svg = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink">${content}</svg>`;
const BOX = '<rect width="9" height="9"/>';

/** Makes eight levels of which each refers ten times to the one before. */
function levels(level: (id: string, content: string) => string, refer: (id: string) => string) {
  // `l1` refers to `l0`, and so on up to `l8`, which thus stands for 10^8 boxes, far above the
  // limit of 100,000.
  const all = Array.from({ length: 8 }, (_, index) => level(`l${index + 1}`, refer(`l${index}`).repeat(10)));
  return svg(`<defs>${level('l0', BOX)}${all.join('')}</defs>${refer('l8')}`);
}
const element = (name: string) => (id: string, content: string) => `<${name} id="${id}">${content}</${name}>`;
const boxWith = (name: string) => (id: string) => `<rect ${name}="url(#${id})"/>`;

/**
 * Each round shows the picture so far once as an image and 20 times by `use`. Six rounds make
 * 21^6, or about 86 million, copies of the box. Base64 keeps the quotes of the inner SVG from
 * ending the attribute.
 */
let nested = svg(BOX);
for (let depth = 0; depth < 6; depth++) {
  const image = `<image id="i" href="data:image/svg+xml;base64,${btoa(nested)}"/>`;
  nested = svg(image + '<use href="#i"/>'.repeat(20));
}

/** Makes such levels of patterns. `style` gives the boxes of a class the pattern before. */
const styledLevels = (style: (selector: string, css: string) => string) =>
  levels(
    (id, content) => `${style(`.${id}`, `fill: url(#${id})`)}<pattern id="${id}">${content}</pattern>`,
    (id) => `<rect class="${id}"/>`,
  );
const inSheet = (css: string) => `<style>${css}</style>`;
/**
 * Without this namespace `p` and `link` would be SVG elements, which lay out no columns and load
 * no sheet.
 */
const XHTML = 'xmlns="http://www.w3.org/1999/xhtml"';

// The sizes of the flat cases are chosen to pass the limit. For inherited patterns, the pattern
// weighs 401 and the group 401 * (1 + 401) = 161,202. The marker weighs 301 and the path 903, for
// its 902 numbers and itself, which gives 903 * 302 = 272,706. A thousand blurred boxes cost 302
// each. In the clip paths, `\6c ` is the CSS escape of the letter l, so the ids match only once
// escapes are resolved.
test.each([
  ['use', levels(element('g'), (id) => `<use href="#${id}"/>`)],
  ['use, in the older form', levels(element('g'), (id) => `<use xlink:href="#${id}"/>`)],
  ['patterns', levels(element('pattern'), boxWith('fill'))],
  ['masks', levels(element('mask'), boxWith('mask'))],
  [
    'clip paths in styles',
    levels(element('clipPath'), (id) => `<rect style="clip-path:url('#\\6c ${id.slice(1)}')"/>`),
  ],
  ['patterns in a style sheet', styledLevels((selector, css) => inSheet(`@media all { ${selector} { ${css} } }`))],
  ['patterns in nested styles', styledLevels((selector, css) => inSheet(`svg { ${selector} { ${css} } }`))],
  ['patterns in a scope', styledLevels((selector, css) => inSheet(`@scope (${selector}) { :scope { ${css} } }`))],
  [
    'patterns in animations',
    styledLevels((selector, css) =>
      inSheet(`@keyframes ${selector.slice(1)} { from { ${css} } } ${selector} { animation: ${selector.slice(1)} 9s }`),
    ),
  ],
  [
    'patterns in an imported sheet',
    styledLevels((selector, css) => inSheet(`@import "data:text/css,${selector}{${css}}";`)),
  ],
  [
    'patterns in a linked sheet',
    styledLevels((selector, css) => `<link ${XHTML} rel="stylesheet" href="data:text/css,${selector}{${css}}"/>`),
  ],
  [
    'patterns that an animation sets',
    levels(element('pattern'), (id) => `<g><set attributeName="fill" to="url(#${id})"/>${BOX}</g>`),
  ],
  [
    'patterns that children inherit',
    svg(`<pattern id="p">${BOX.repeat(400)}</pattern><g fill="url(#p)">${BOX.repeat(400)}</g>`),
  ],
  [
    'markers',
    svg(`<marker id="m">${BOX.repeat(300)}</marker><path marker-mid="url(#m)" d="M0 0${'h1'.repeat(900)}"/>`),
  ],
  ['effects', svg(`<filter id="f"><feGaussianBlur stdDeviation="50"/></filter>${boxWith('filter')('f').repeat(1000)}`)],
  ['pictures in pictures', nested],
  ['entities', `<!DOCTYPE svg [<!ENTITY a "${BOX.repeat(999)}">]>${svg('&a;'.repeat(999))}`],
  ['a cycle', svg('<g id="a"><use href="#b"/></g><g id="b"><use href="#a"/></g>')],
  ['narrow columns', svg(`<foreignObject><p ${XHTML} style="columns/**/:1px">a</p></foreignObject>`)],
  ['a long grid', svg(`<foreignObject><p ${XHTML} style="display:grid;grid-row:1/9999999">a</p></foreignObject>`)],
  ['styles for all', svg(`${inSheet('*{fill:url(#a)}'.repeat(2000))}${BOX.repeat(5000)}`)],
])('a small SVG that the browser would draw for minutes is not drawn: %s', (_, source) => {
  expect(isDrawable(source)).toBe(false);
});

test('a long word in a style is read at once', () => {
  const start = performance.now();
  // The `use` matters: without `href` in the source, `isDrawable` would answer before it parses
  // anything.
  isDrawable(svg(`<use href="#a"/><g style="${'a'.repeat(300_000)}"/>`));
  expect(performance.now() - start).toBeLessThan(5000); // a search from each letter on takes a minute
});

// Holds harmless relatives of what is refused above: a short entity without markup, an import from
// another site, a link and an animation that point to their own surroundings, and a length of four
// digits that is no number of columns.
test('what drawing programs write is drawn', () => {
  const icons = Array.from(
    { length: 300 },
    (_, index) => `<symbol id="i${index}">${BOX.repeat(20)}</symbol><use href="#i${index}"/>`,
  );
  // Each shadow adds about 600 to the count, mostly for its blur counted at the filter and again
  // at the group, so 100 of them stay near 60,000.
  const shadow = (id: number) =>
    `<filter id="s${id}"><feOffset dy="4"/><feGaussianBlur stdDeviation="2"/></filter><g filter="url(#s${id})">${BOX}</g>`;
  const source = `<!DOCTYPE svg [<!ENTITY ns_svg "http://www.w3.org/2000/svg">]>
    <svg xmlns="&ns_svg;" viewBox="0 0 100 100">
      <style>
        @import url("https://example.com/font.css");
        @keyframes turn { to { transform: rotate(1turn) } }
        .a{fill:url(#sky)} .b{clip-path:url(#frame);animation:turn 1s}
      </style>
      <defs><linearGradient id="sky"><stop offset="0"/><stop offset="1"/></linearGradient><clipPath id="frame">${BOX}</clipPath></defs>
      <g class="a"><g class="b">${BOX.repeat(5000)}</g></g>
      <a href="#top" id="top"><rect id="r"><animate href="#r" attributeName="x" to="9"/></rect></a>
      <foreignObject><p xmlns="http://www.w3.org/1999/xhtml" style="column-count:auto;grid-template-columns:repeat(3, 1fr) 1024.5px">a</p></foreignObject>
      ${icons.join('')}
      ${Array.from({ length: 100 }, (_, index) => shadow(index)).join('')}
    </svg>`;
  expect(isDrawable(source)).toBe(true);
  // Twice the limit in boxes still passes, since only drawing beyond the source's own elements
  // counts.
  expect(isDrawable(svg(BOX.repeat(200_000)))).toBe(true); // a large file may take its time
});
