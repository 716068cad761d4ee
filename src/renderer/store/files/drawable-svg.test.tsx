import { expect, test } from 'vitest';
import { isDrawable } from './drawable-svg';

const svg = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink">${content}</svg>`;
const BOX = '<rect width="9" height="9"/>';

/** Makes eight levels of which each refers ten times to the one before. */
function levels(level: (id: string, content: string) => string, refer: (id: string) => string) {
  const all = Array.from({ length: 8 }, (_, index) => level(`l${index + 1}`, refer(`l${index}`).repeat(10)));
  return svg(`<defs>${level('l0', BOX)}${all.join('')}</defs>${refer('l8')}`);
}
const element = (name: string) => (id: string, content: string) => `<${name} id="${id}">${content}</${name}>`;
const boxWith = (name: string) => (id: string) => `<rect ${name}="url(#${id})"/>`;

let nested = svg(BOX);
for (let depth = 0; depth < 6; depth++) {
  const image = `<image id="i" href="data:image/svg+xml;base64,${btoa(nested)}"/>`;
  nested = svg(image + '<use href="#i"/>'.repeat(20));
}

test.each([
  ['use', levels(element('g'), (id) => `<use href="#${id}"/>`)],
  ['use, in the older form', levels(element('g'), (id) => `<use xlink:href="#${id}"/>`)],
  ['patterns', levels(element('pattern'), boxWith('fill'))],
  ['masks', levels(element('mask'), boxWith('mask'))],
  [
    'clip paths in styles',
    levels(element('clipPath'), (id) => `<rect style="clip-path:url('#\\6c ${id.slice(1)}')"/>`),
  ],
  [
    'patterns in a style sheet',
    levels(
      (id, content) =>
        `<style>@media all { .${id} { fill: url(#${id}) } }</style><pattern id="${id}">${content}</pattern>`,
      (id) => `<rect class="${id}"/>`,
    ),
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
  [
    'narrow columns',
    svg('<foreignObject><p xmlns="http://www.w3.org/1999/xhtml" style="columns:1px">a</p></foreignObject>'),
  ],
])('a small SVG that the browser would draw for minutes is not drawn: %s', (_, source) => {
  expect(isDrawable(source)).toBe(false);
});

test('what drawing programs write is drawn', () => {
  const icons = Array.from(
    { length: 300 },
    (_, index) => `<symbol id="i${index}">${BOX.repeat(20)}</symbol><use href="#i${index}"/>`,
  );
  const shadow = (id: number) =>
    `<filter id="s${id}"><feOffset dy="4"/><feGaussianBlur stdDeviation="2"/></filter><g filter="url(#s${id})">${BOX}</g>`;
  const source = `<!DOCTYPE svg [<!ENTITY ns_svg "http://www.w3.org/2000/svg">]>
    <svg xmlns="&ns_svg;" viewBox="0 0 100 100">
      <style>.a{fill:url(#sky)} .b{clip-path:url(#frame)}</style>
      <defs><linearGradient id="sky"><stop offset="0"/><stop offset="1"/></linearGradient><clipPath id="frame">${BOX}</clipPath></defs>
      <g class="a"><g class="b">${BOX.repeat(5000)}</g></g>
      <a href="#top" id="top"><rect id="r"><animate href="#r" attributeName="x" to="9"/></rect></a>
      <foreignObject><p xmlns="http://www.w3.org/1999/xhtml" style="display:flex;flex-direction:column">a</p></foreignObject>
      ${icons.join('')}
      ${Array.from({ length: 100 }, (_, index) => shadow(index)).join('')}
    </svg>`;
  expect(isDrawable(source)).toBe(true);
  expect(isDrawable(svg(BOX.repeat(200_000)))).toBe(true); // a large file may take its time
});
