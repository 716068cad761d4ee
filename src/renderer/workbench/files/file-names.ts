/** A name for reading: what would show as nothing, or alike for different names, is written as its byte. */
export function readable(name: string) {
  return name.replace(/\p{Cc}|[\udc80-\udcff]/gu, (character) => {
    // A byte that is no text travels as half a character.
    const byte = character.charCodeAt(0) & 0xff;
    return `\\x${byte.toString(16).padStart(2, '0')}`;
  });
}

// Devices write "/" between names on every system; a backslash may be part of one.

export function nameIn(path: string) {
  return path.slice(path.lastIndexOf('/') + 1);
}

export function pathIn(folder: string, name: string) {
  return folder.endsWith('/') ? folder + name : `${folder}/${name}`;
}
