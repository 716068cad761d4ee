/** The files of which the page shows other pictures, by the picture's address. */
export const originals = new Map<string, Blob>();

/** Returns the file at an address of the page, or the one of which it is a picture. */
export const originalOf = async (address: string) => originals.get(address) ?? (await fetch(address)).blob();
