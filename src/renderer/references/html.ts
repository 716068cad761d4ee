// Texts of connected services are markdown with HTML in it. Only these names count as tags: `Promise<User>` is a type,
// and `<https://…>` a link.

export const HTML_ELEMENTS =
  `a abbr acronym address applet area article aside audio b base bdi bdo big blockquote body br button canvas caption
  center cite code col colgroup data datalist dd del details dfn dialog dir div dl dt em embed fieldset figcaption figure
  font footer form frame frameset h[1-6] head header hgroup hr html i iframe img input ins kbd label legend li link main map
  mark marquee menu meta meter nav noframes noscript object ol optgroup option output p param picture pre progress q rp rt
  ruby s samp script search section select slot small source span strike strong style sub summary sup svg table tbody td
  template textarea tfoot th thead time title tr track tt u ul var video wbr`.replace(/\s+/g, '|');

/** Finds tags of these elements in linear time. Captures the slash of a closing tag, the name and the attributes. */
export const tagsOf = (names: string) => new RegExp(`<(/?)(${names})((?:[\\s/][^<>]*)?)>`, 'gi');

const HTML_ENTITIES = [
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&#39;', "'"],
  ['&apos;', "'"],
  ['&nbsp;', '\u00a0'],
  ['&amp;', '&'], // last, so that an escaped entity is decoded only once
] as const;

const LAST_CODE_POINT = 0x10ffff;

/** Decodes the entities of HTML. Slack and X escape less: their texts go through `connectors/decode-entities.ts`. */
export function decodeEntities(text: string): string {
  const decoded = text
    .replace(/&#(\d+);/g, (_, digits) => characterOf(Number(digits)))
    .replace(/&#x([\da-f]+);/gi, (_, digits) => characterOf(Number.parseInt(digits, 16)));
  return HTML_ENTITIES.reduce((result, [entity, character]) => result.replaceAll(entity, character), decoded);
}

const characterOf = (codePoint: number) => (codePoint <= LAST_CODE_POINT ? String.fromCodePoint(codePoint) : '\ufffd');
