import { keepLatest } from '@vorn/gateway-api/keep-latest';

/** The SVGs of which the page shows pictures, by the picture's address. */
export const originals = new Map<string, Blob>();

/** The same for those of other sites. Nothing tells when a picture of them is gone. */
const outside = new Map<string, Blob>();

export const keepOutsideSvg = (address: string, svg: Blob) => keepLatest(outside, address, svg, 50);

export const svgBehind = (address: string) => originals.get(address) ?? outside.get(address);

/** Returns the file at an address of the page, or the SVG of which it is a picture. */
export const originalOf = async (address: string) => originals.get(address) ?? (await fetch(address)).blob();
