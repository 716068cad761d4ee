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
const COLUMNS_RE = /^column(?:s|-count|-width)$/;

/** Matches what can make the browser draw something more than once. Most large files have none of it. */
const REPEATING_RE = /href|url|filter|foreignObject|[&\\]/;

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
      if (COLUMNS_RE.test(name)) own = Number.POSITIVE_INFINITY; // a text in a million columns
      const cost = costOfValue(value);
      if (OWN_RE.test(name)) own += cost;
      else inherited += cost;
    }
    if (id) known.set(id, own * inherited);
    return own * inherited;
  }

  function costOf({ localName, attributes }: Element) {
    if (/Gradient$|^stop$/.test(localName)) return 0;
    if (localName === SLOW_EFFECT) return 10 * EFFECT_COST;
    if (EFFECT_RE.test(localName)) return EFFECT_COST;
    // A marker is drawn at each point of a line.
    const line = hasMarkers ? (attributes.getNamedItem('d') ?? attributes.getNamedItem('points')) : null;
    return 1 + (line?.value.match(/[\d.]+/g)?.length ?? 0);
  }

  function costOfValue(value: string) {
    let cost = /\b(?:blur|drop-shadow)\(/.test(value) ? EFFECT_COST : 0;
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
function declarationsOf({ localName, attributes }: Element): Declaration[] {
  const declarations: Declaration[] = [];
  for (const { name, value } of attributes) {
    if (name === 'style') declarations.push(...declarationsIn(value));
    else if (/[#(\\]|data:/.test(value) && !(name.endsWith('href') && LINK_RE.test(localName)))
      declarations.push([name, withoutEscapes(value)]);
  }
  return declarations;
}

const LINK_RE = /^(?:a|set|animate.*)$/;
const DECLARATION_RE = /([\w-]+)\s*:((?:"[^"]*"|'[^']*'|\([^)]*\)|[^;])*)/g;

const declarationsIn = (css: string) =>
  Array.from(withoutEscapes(css).matchAll(DECLARATION_RE), ([, name = '', value = '']): Declaration => [name, value]);

/** Returns CSS in which no character is written by its number. */
const withoutEscapes = (css: string) =>
  css.replace(/\\([\da-f]{1,6})\s?/gi, (_, code) => String.fromCodePoint(Number.parseInt(code, 16)));

const unescaped = (data: string) =>
  data.replace(/%([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));

/** Returns what the style sheets of an SVG say of its elements. */
function stylesIn(svg: Document) {
  const styles = new Map<Element, Declaration[]>();
  const read = (rules: CSSRuleList) => {
    for (const rule of rules) {
      if (rule instanceof CSSStyleRule) {
        const declarations = declarationsIn(rule.style.cssText);
        for (const element of svg.querySelectorAll(rule.selectorText)) {
          const known = styles.get(element) ?? [];
          known.push(...declarations);
          styles.set(element, known);
        }
      }
      if (rule instanceof CSSGroupingRule) read(rule.cssRules);
    }
  };
  for (const { textContent } of svg.querySelectorAll('style')) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(textContent ?? '');
    read(sheet.cssRules);
  }
  return styles;
}
