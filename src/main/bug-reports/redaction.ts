import { existsSync, realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { parse } from 'node:path';

const REDACTED = '[REDACTED]';

const SECRETS = 'token|secret|password|credentials?|signature|api[_-]?key';
const REDACTION_PATTERNS = [
  /(bearer\s+)[a-z0-9._\-+/=]+/gi,
  // in addresses, such as those that lead back from a sign-in
  new RegExp(`([?&#](?:[\\w-]*(?:${SECRETS})|code|state|ticket|proof|key|sig)=)[a-z0-9._~\\-+/=%]+`, 'gi'),
  // in records, whose quotes are escaped where they lie in one another
  new RegExp(String.raw`("[\w-]*(?:${SECRETS}|authorization|cookie)\\*"\s*:\s*\\*")[^"\\]+`, 'gi'),
];

export type Redact = (text: string) => string;

/** Hides tokens, the given ones wherever they stand, and writes each of the home folder's paths as "~". */
export function createRedactor({ tokens, homes }: { tokens: string[]; homes: string[] }): Redact {
  const hidden = tokens.filter(Boolean).map((token) => new RegExp(inAnySpelling(token), 'gi'));
  const folders = homes.filter((home) => parse(home).root !== home).map((home) => new RegExp(pathPattern(home), 'gi'));
  return (text) => {
    let result = text;
    for (const pattern of hidden) result = result.replace(pattern, REDACTED);
    for (const pattern of REDACTION_PATTERNS) result = result.replace(pattern, `$1${REDACTED}`);
    for (const pattern of folders) result = result.replace(pattern, '~');
    return result;
  };
}

/** Every text in a JSON value, its keys included: the value's own text would hide what it escapes. */
export function redactValue(value: unknown, redact: Redact): unknown {
  if (typeof value === 'string') return redact(value);
  if (Array.isArray(value)) return value.map((item) => redactValue(item, redact));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [redact(key), redactValue(item, redact)]));
}

/** The home folder by its own path and, where that leads through a symbolic link, by the one that programs find. */
export function homeFolders(): string[] {
  const home = homedir();
  const real = existsSync(home) ? realpathSync(home) : home;
  return [...new Set([home, real])].sort((a, b) => b.length - a.length); // one may be a part of the other
}

/**
 * Logs hold paths as they are, in URLs, and in JSON, where backslashes are doubled with every level. "/home/anna" does
 * not lie in "/home/ann".
 */
function pathPattern(path: string): string {
  const separator = String.raw`(?:[\\/]|%(?:25)*(?:2f|5c))`;
  const names = path.split(/[\\/]+/).filter(Boolean);
  const start = /^[\\/]/.test(path) ? separator : '';
  return `${start}${names.map(inAnySpelling).join(`${separator}+`)}(?!\\w)`;
}

/** As it is, or percent-encoded, once or several times. */
function inAnySpelling(text: string): string {
  return Array.from(text, (character) => {
    const plain = character.replace(/[\\^$.*+?()[\]{}|/-]/, '\\$&');
    const encoded = encodeURIComponent(character);
    return encoded === character ? plain : `(?:${plain}|${encoded.replaceAll('%', '%(?:25)*')})`;
  }).join('');
}
