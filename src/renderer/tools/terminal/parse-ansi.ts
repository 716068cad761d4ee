/** A colour of the terminal's palette (0 to 255), or a colour of its own as 0xRRGGBB. */
export type AnsiColor = { kind: 'palette'; index: number } | { kind: 'rgb'; rgb: number };

/** The style that is in force at some place of a terminal's text. */
export interface AnsiStyle {
  /** Null for the default colour. */
  fg: AnsiColor | null;
  bg: AnsiColor | null;
  bold: boolean;
  dim: boolean;
  italic: boolean;
  underline: boolean;
  strike: boolean;
  /** Whether foreground and background change places. */
  inverse: boolean;
}

/** Always the same object, so that a style can be compared with it by identity. */
export const DEFAULT_STYLE: AnsiStyle = Object.freeze({
  fg: null,
  bg: null,
  bold: false,
  dim: false,
  italic: false,
  underline: false,
  strike: false,
  inverse: false,
});

export interface AnsiSegment {
  text: string;
  /** Null for the default style. */
  style: AnsiStyle | null;
}

const ESC = '\u001b';
const BEL = '\u0007';
const ST = '\u009c';
const C1_CSI = '\u009b';
const C1_STRING_OPENERS = '\u009d\u0090\u0098\u009e\u009f';
const STRING_OPENERS = ']PX^_';

const introducer = new RegExp(`[${ESC}${C1_CSI}${ST}${C1_STRING_OPENERS}]`, 'g');
const stringTerminator = new RegExp(`[${BEL}${ST}${ESC}]`, 'g');
/** Matches parameters, intermediates and the final character of a sequence. The last is missing in a broken one. */
const controlBody = /([0-?]*)([ -/]*)([@-~]?)/y;
const escapeBody = /[ -/]*[0-~]?/y;

/** Codes without arguments, and what they set. */
const plainCodes = new Map<number, Partial<AnsiStyle>>([
  [0, DEFAULT_STYLE],
  [1, { bold: true }],
  [2, { dim: true }],
  [3, { italic: true }],
  [7, { inverse: true }],
  [9, { strike: true }],
  [22, { bold: false, dim: false }],
  [23, { italic: false }],
  [24, { underline: false }],
  [27, { inverse: false }],
  [29, { strike: false }],
  [39, { fg: null }],
  [49, { bg: null }],
]);

interface Sequence {
  /** Where plain text continues. */
  end: number;
  /** What a sequence says that sets the style; null for all others. */
  parameters: string | null;
  /** The text ends before the sequence does. */
  isTorn: boolean;
}

/** Returns the text without its escape sequences, in pieces of one style each. */
export function parseAnsi(text: string, initialStyle: AnsiStyle = DEFAULT_STYLE): AnsiSegment[] {
  const segments: AnsiSegment[] = [];
  let style = initialStyle;
  let pending = '';
  let position = 0;
  const emit = () => {
    if (pending) segments.push({ text: pending, style: style === DEFAULT_STYLE ? null : style });
    pending = '';
  };
  for (const { start, end, parameters } of sequencesIn(text)) {
    pending += text.slice(position, start);
    position = end;
    const next = parameters === null ? style : applySgr(style, parameters);
    if (next !== style) emit();
    style = next;
  }
  pending += text.slice(position);
  emit();
  return segments;
}

/** Returns the style at the end of a text (undefined for the default), and the length of a sequence cut off there. */
export function scanStyle(text: string, initialStyle: AnsiStyle = DEFAULT_STYLE) {
  let style = initialStyle;
  let tornTailLength = 0;
  for (const { start, parameters, isTorn } of sequencesIn(text)) {
    if (parameters !== null) style = applySgr(style, parameters);
    if (isTorn) tornTailLength = text.length - start;
  }
  return { style: style === DEFAULT_STYLE ? undefined : style, tornTailLength };
}

function* sequencesIn(text: string): Generator<Sequence & { start: number }> {
  for (let position = 0; ; ) {
    introducer.lastIndex = position;
    const start = introducer.exec(text)?.index;
    if (start === undefined) return;
    const sequence = sequenceEnd(text, start);
    yield { start, ...sequence };
    position = sequence.end;
  }
}

function sequenceEnd(text: string, start: number): Sequence {
  const opener = text.charAt(start);
  const next = text.charAt(start + 1);
  if (opener === C1_CSI) return csiEnd(text, start + 1);
  if (C1_STRING_OPENERS.includes(opener)) return stringEnd(text, start + 1);
  if (opener !== ESC) return { end: start + 1, parameters: null, isTorn: false };
  if (next === '[') return csiEnd(text, start + 2);
  if (next && STRING_OPENERS.includes(next)) return stringEnd(text, start + 2);
  escapeBody.lastIndex = start + 1;
  const body = escapeBody.exec(text)?.[0] ?? '';
  const end = start + 1 + body.length;
  return { end, parameters: null, isTorn: end === text.length && !/[0-~]$/.test(body) };
}

/** Returns the end of a control sequence. A character that breaks the sequence stays as text. */
function csiEnd(text: string, start: number): Sequence {
  controlBody.lastIndex = start;
  const [body = '', parameters = '', intermediates, final] = controlBody.exec(text) ?? [];
  const end = start + body.length;
  const setsStyle = final === 'm' && !intermediates && !/[<=>?]/.test(parameters);
  return { end, parameters: setsStyle ? parameters : null, isTorn: !final && end === text.length };
}

/** Returns the end of a string sequence, such as a window's title or a link's target. It is never shown. */
function stringEnd(text: string, start: number): Sequence {
  stringTerminator.lastIndex = start;
  const terminator = stringTerminator.exec(text);
  if (!terminator) return { end: text.length, parameters: null, isTorn: true };
  const { 0: character, index } = terminator;
  if (character !== ESC) return { end: index + 1, parameters: null, isTorn: false };
  // Another sequence can begin where this one should have ended.
  return { end: text.charAt(index + 1) === '\\' ? index + 2 : index, parameters: null, isTorn: false };
}

/** Applies the parameters of a sequence to a style. If they change nothing, the same object is returned. */
function applySgr(style: AnsiStyle, parameters: string): AnsiStyle {
  let next = style;
  const codes = (parameters || '0').split(';').values();
  for (const parameter of codes) {
    const [code = '', ...more] = parameter.split(':');
    next = applyCode(next, Number(code), more, codes);
  }
  if (stylesEqual(next, style)) return style;
  return stylesEqual(next, DEFAULT_STYLE) ? DEFAULT_STYLE : next;
}

/** Applies one code. `more` are the values after its colons. A colour can also take its values from the next codes. */
function applyCode(style: AnsiStyle, code: number, more: string[], following: Iterator<string>): AnsiStyle {
  const colored = (side: 'fg' | 'bg', index: number): AnsiStyle => ({ ...style, [side]: { kind: 'palette', index } });
  if (code >= 30 && code <= 37) return colored('fg', code - 30);
  if (code >= 40 && code <= 47) return colored('bg', code - 40);
  if (code >= 90 && code <= 97) return colored('fg', code - 82);
  if (code >= 100 && code <= 107) return colored('bg', code - 92);
  if (code === 38) return { ...style, fg: extendedColor(more, following) ?? style.fg };
  if (code === 48) return { ...style, bg: extendedColor(more, following) ?? style.bg };
  if (code === 4) return { ...style, underline: more[0] !== '0' };
  return { ...style, ...plainCodes.get(code) };
}

function extendedColor(more: string[], following: Iterator<string>): AnsiColor | null {
  // With colons, the name of a colour space can stand before the three levels.
  if (more[0] === '2' && more.length >= 5) more.splice(1, 1);
  const values = more.length > 0 ? more.values() : following;
  const read = () => {
    const text: string | undefined = values.next().value;
    const level = text ? Number(text) : Number.NaN;
    return level >= 0 && level <= 255 ? level : null;
  };
  const mode = read();
  if (mode === 5) {
    const index = read();
    return index === null ? null : { kind: 'palette', index };
  }
  if (mode !== 2) return null;
  const [red, green, blue] = [read(), read(), read()];
  if (red === null || green === null || blue === null) return null;
  return { kind: 'rgb', rgb: red * 0x10000 + green * 0x100 + blue };
}

function stylesEqual(a: AnsiStyle, b: AnsiStyle) {
  return (
    a === b ||
    (colorsEqual(a.fg, b.fg) &&
      colorsEqual(a.bg, b.bg) &&
      a.bold === b.bold &&
      a.dim === b.dim &&
      a.italic === b.italic &&
      a.underline === b.underline &&
      a.strike === b.strike &&
      a.inverse === b.inverse)
  );
}

function colorsEqual(a: AnsiColor | null, b: AnsiColor | null) {
  if (a === b) return true;
  if (a?.kind === 'palette' && b?.kind === 'palette') return a.index === b.index;
  return a?.kind === 'rgb' && b?.kind === 'rgb' && a.rgb === b.rgb;
}
