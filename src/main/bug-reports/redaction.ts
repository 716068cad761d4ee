import { existsSync, realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { parse } from 'node:path';

const REDACTED = '[REDACTED]';

const SECRETS = 'token|secret|password|credentials?|signature|api[_-]?key';
const REDACTION_PATTERNS = [
  /(bearer\s+)[a-z0-9._\-+/=]+/gi,
  // values in the query or fragment of an address, like the code at the end of a sign-in
  new RegExp(`([?&#](?:[\\w-]*(?:${SECRETS})|code|state|ticket|proof|key|sig)=)[a-z0-9._~\\-+/=%]+`, 'gi'),
  // values in JSON; in nested JSON, the quotes are escaped
  new RegExp(String.raw`("[\w-]*(?:${SECRETS}|authorization|cookie)\\*"\s*:\s*\\*")[^"\\]+`, 'gi'),
];

export type Redact = (text: string) => string;

/**
 * Returns a function that removes secrets from a text: `tokens`, and everything that looks like a secret. It also
 * replaces the paths in `homes` with "~".
 */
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

/** Redacts each text and key in a JSON value. In the serialised value, escaped characters could hide a secret. */
export function redactValue(value: unknown, redact: Redact): unknown {
  if (typeof value === 'string') return redact(value);
  if (Array.isArray(value)) return value.map((item) => redactValue(item, redact));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [redact(key), redactValue(item, redact)]));
}

/** Returns the path of the home folder and, if that is a symbolic link, also its real path. */
export function homeFolders(): string[] {
  const home = homedir();
  const real = existsSync(home) ? realpathSync(home) : home;
  return [...new Set([home, real])].sort((a, b) => b.length - a.length); // the longer first: it may contain the other
}

/**
 * Returns a pattern for a path as logs hold it: plain, in URLs, and in JSON, where backslashes are doubled at every
 * level. The pattern for "/home/ann" doesn't match "/home/anna".
 */
function pathPattern(path: string): string {
  const separator = String.raw`(?:[\\/]|%(?:25)*(?:2f|5c))`;
  const names = path.split(/[\\/]+/).filter(Boolean);
  const start = /^[\\/]/.test(path) ? separator : '';
  return `${start}${names.map(inAnySpelling).join(`${separator}+`)}(?!\\w)`;
}

/** Returns a pattern for a text that may be percent-encoded, once or several times. */
function inAnySpelling(text: string): string {
  return Array.from(text, (character) => {
    const plain = character.replace(/[\\^$.*+?()[\]{}|/-]/, '\\$&');
    const encoded = encodeURIComponent(character);
    return encoded === character ? plain : `(?:${plain}|${encoded.replaceAll('%', '%(?:25)*')})`;
  }).join('');
}
