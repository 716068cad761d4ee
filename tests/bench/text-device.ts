/*
 * Answers a device's file requests from a function instead of a disk: a read returns the whole
 * text for its path, a listing is empty, and other operations throw.
 */
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';

/** Opens a device on which every path is a text file. */
export function openTextDevice(textOf: (path: string) => string) {
  const json = async (_: string, url: string, { input }: { input: { path: string } }) => {
    if (url.endsWith('fs.list')) return { variant: 'entries', entries: [], next_cursor: null };
    if (!url.endsWith('fs.read')) throw new Error(`There is no answer to ${url}.`);
    const { path } = input;
    const content = textOf(path);
    // Newlines are counted, so "a\nb\n" has 2 lines. The null offset tells that nothing is left to
    // read.
    const whole = { lines: content.split('\n').length - 1, start_line: 1, start_byte: 0, next_byte_offset: null };
    const state = { read_token: `${path} ${content.length}`, byte_capped_at: null, line_truncated: false };
    return { variant: 'text', path, content, ...whole, ...state };
  };
  installDeviceOpsPlatform({ json, rest: {} } as never);
}
