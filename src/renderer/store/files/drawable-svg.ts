import { isSvg } from '@vorn/gateway-api/mime-types';

/**
 * Limits how many elements an SVG draws in addition to those that it contains, since references multiply them: ten
 * levels of ten references each stand for ten billion. The browser takes about a second for this many.
 */
const MAX_REPEATED = 100_000;
/** What these effects cost, in elements: they compute each pixel anew. */
const EFFECT_COST = 300;
const EFFECT_RE = /^fe(?:GaussianBlur|DropShadow|Turbulence|ConvolveMatrix|DisplacementMap|.*Lighting)$/;
/** Grows with its radius, which has no limit. */
const SLOW_EFFECT = 'feMorphology';
/** Names that stand for longer text. Drawing programs use them only for addresses. */
const ENTITY_RE = /<!ENTITY\s+\S+\s+(?:"[^"<&%]{0,200}"|'[^'<&%]{0,200}')\s*>/g;
/** Properties that belong to their element alone. Children inherit all others. */
const OWN_RE = /^(?:.*href|clip-path|mask|filter)$/;
/** Matches what makes any number of columns or rows out of a few letters. */
const TABLE_RE = /^column(?:s|-count|-width): .*[\d(]|^grid.*(?:(?<![\d.])\d{4,}(?![\d.]*[a-z%])|calc|var|auto-fi)/;
/** Animations can set these when nothing shows any more what it costs. */
const LATE_RE = /url\(|^class$/i;
/** Limits the styles that a sheet gives to elements. Each may apply to all of them. */
const MAX_STYLES = 1_000_000;

/** Matches what can make the browser draw something more than once. Most large files have none of it. */
const REPEATING_RE = /href|url|import|filter|foreignObject|[&\\]/i;

/** Returns a file that no view takes for a picture if it is an SVG that would freeze the window. */
export async function onlyDrawable(blob: Blob): Promise<Blob> {
  return isSvg(blob.type) && !isDrawable(await blob.text())
    ? blob.slice(0, blob.size, 'application/octet-stream')
    : blob;
}

/** Whether the browser can draw the SVG in reasonable time. */
export function isDrawable(source: string): boolean {
  try {
    return !REPEATING_RE.test(source) || workOf(source) <= MAX_REPEATED;
  } catch {
    return false; // is nested too deep even to be counted
  }
}

/** Returns how many elements are drawn in addition to those in the source. */
function workOf(source: string): number {
  if (source.split('<!ENTITY').length - 1 > (source.match(ENTITY_RE)?.length ?? 0)) return Number.POSITIVE_INFINITY;
  const svg = new DOMParser().parseFromString(source, 'image/svg+xml');
  if (hasOtherSheets(svg)) return Number.POSITIVE_INFINITY;
  const styles = stylesIn(svg);
  const hasMarkers = svg.querySelector('marker') !== null;
  /** What elements with an id cost. Only these can be drawn again elsewhere. */
  const known = new Map<string, number>();

  function weigh(element: Element): number {
    const { id } = element;
    const weight = id && known.get(id);
    if (typeof weight === 'number') return weight;
    if (id) known.set(id, Number.POSITIVE_INFINITY); // stays if the element refers to itself
    let own = costOf(element);
    let inherited = 1;
    for (let child = element.firstElementChild; child; child = child.nextElementSibling) own += weigh(child);
    for (const [name, value] of [...declarationsOf(element), ...(styles.get(element) ?? [])]) {
      if (TABLE_RE.test(`${name}: ${value}`)) own = Number.POSITIVE_INFINITY; // a text in a million columns
      const cost = costOfValue(value);
      if (OWN_RE.test(name)) own += cost;
      else inherited += cost;
    }
    if (id) known.set(id, own * inherited);
    return own * inherited;
  }

  function costOf({ localName, attributes }: Element) {
    if (/Gradient$|^stop$/.test(localName)) return 0;
    if (ANIMATION_RE.test(localName) && Array.from(attributes).some(({ value }) => LATE_RE.test(value)))
      return Number.POSITIVE_INFINITY;
    if (localName === SLOW_EFFECT) return 10 * EFFECT_COST;
    if (EFFECT_RE.test(localName)) return EFFECT_COST;
    // A marker is drawn at each point of a line.
    const line = hasMarkers ? (attributes.getNamedItem('d') ?? attributes.getNamedItem('points')) : null;
    return 1 + (line?.value.match(/[\d.]+/g)?.length ?? 0);
  }

  function costOfValue(value: string) {
    let cost = /\b(?:blur|drop-shadow)\(/i.test(value) ? EFFECT_COST : 0;
    for (const [, id = ''] of value.matchAll(/#([^\s"');]+)/g)) {
      const target = svg.getElementById(id);
      if (target) cost += weigh(target);
    }
    for (const picture of value.split('data:image/svg').slice(1)) {
      const [type = '', data = ''] = picture.split(/,(.*)/s);
      cost += workOf(type.endsWith('base64') ? atob(data.replace(/[^\w+/].*/s, '')) : unescaped(data));
    }
    return cost;
  }

  return weigh(svg.documentElement) - svg.getElementsByTagName('*').length;
}

type Declaration = [name: string, value: string];

/** Returns the attributes and styles of an element, except for links and what an animation belongs to. */
function declarationsOf(element: Element): Declaration[] {
  const { localName, attributes } = element;
  const declarations = 'style' in element ? declarationsIn((element as SVGElement).style.cssText) : [];
  const isLink = localName === 'a' || ANIMATION_RE.test(localName);
  for (const { name, value } of attributes) {
    if (name !== 'style' && /[#(\\]|data:/.test(value) && !(isLink && name.endsWith('href')))
      declarations.push([name, withoutEscapes(value)]);
  }
  return declarations;
}

const ANIMATION_RE = /^(?:set|animate.*)$/;
const DECLARATION_RE = /(?<![\w-])([\w-]+): ((?:"(?:[^"\\]|\\.)*"|[^";])*)/gs;

/** Reads CSS as the browser writes it. */
const declarationsIn = (css: string) =>
  Array.from(css.matchAll(DECLARATION_RE), ([, name = '', value = '']): Declaration => [name, withoutEscapes(value)]);

/** Returns CSS in which no character is written by its number or after a backslash. */
const withoutEscapes = (css: string) =>
  css.replace(/\\(?:([\da-f]{1,6})\s?|(.))/gis, (_, code, letter) =>
    code ? String.fromCodePoint(Number.parseInt(code, 16)) : letter,
  );

const unescaped = (data: string) =>
  data.replace(/%([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));

/** Whether an SVG brings style sheets that aren't in its own elements. Those of other sites aren't loaded. */
function hasOtherSheets(svg: Document) {
  const sheets = Array.from(svg.querySelectorAll('style'), ({ textContent }) => withoutEscapes(textContent ?? ''));
  return (
    svg.querySelector('link') !== null ||
    sheets.some((css) => /@import(?!\s*(?:url\(\s*)?["']?https?:)/i.test(css)) ||
    Array.from(svg.childNodes).some(
      (node) => node instanceof ProcessingInstruction && !/href=["'](?:https?:|[\w./#-]*["'])/.test(node.data),
    )
  );
}

/** Returns what the style sheets of an SVG say of its elements. */
function stylesIn(svg: Document) {
  const styles = new Map<Element, Declaration[]>();
  let count = 0;
  const add = (selector: string, css: string) => {
    const declarations = declarationsIn(css).filter(([name, value]) => /^column|^grid|[#(]|data:/.test(name + value));
    if (declarations.length === 0) return;
    const elements = svg.querySelectorAll(selector);
    count += elements.length * declarations.length;
    if (count > MAX_STYLES) throw new Error('These are too many styles.');
    for (const element of elements) {
      const known = styles.get(element);
      if (known) known.push(...declarations);
      else styles.set(element, [...declarations]);
    }
  };
  const read = (rules: CSSRuleList) => {
    for (const rule of rules) {
      if (rule instanceof CSSStyleRule && rule.cssRules.length === 0) add(rule.selectorText, rule.style.cssText);
      else if (rule instanceof CSSGroupingRule && !(rule instanceof CSSScopeRule)) read(rule.cssRules);
      else add('*', rule.cssText); // nothing tells which elements an animation is for
    }
  };
  for (const { textContent } of svg.querySelectorAll('style')) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(textContent ?? '');
    read(sheet.cssRules);
  }
  return styles;
}
