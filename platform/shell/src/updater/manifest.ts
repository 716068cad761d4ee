import { verify } from 'node:crypto';

export interface UpdateFile {
  /** Below the folder of its version, with "/" between the names. */
  path: string;
  size: number;
  /** Of the content, in hex. It is also the file's name on the feed, where it lies compressed with gzip. */
  sha256: string;
  executable: boolean;
}

/** What a feed offers to one kind of machine. */
export interface UpdateManifest {
  version: string;
  /** "linux-x64" */
  platform: string;
  /** The folder of the files, as seen from the feed. */
  filesURL: string;
  files: UpdateFile[];
}

/** The manifest travels as the very text that was signed. */
interface SignedManifest {
  manifest: string;
  /** Ed25519, in base64. */
  signature: string;
}

/** Some hundred files take a hundredth of it. */
const MAX_LENGTH = 3_000_000;
const PLATFORM = `${process.platform}-${process.arch}`;

export async function fetchManifest(feedURL: string, publicKey: string, signal: AbortSignal): Promise<UpdateManifest> {
  const url = new URL(`${PLATFORM}.json`, feedURL);
  const response = await fetch(url, { signal });
  if (!response.ok) throw new Error(`${url} answered ${response.status}`);
  let text = '';
  for await (const piece of response.body?.pipeThrough(new TextDecoderStream()) ?? []) {
    text += piece;
    if (text.length > MAX_LENGTH) throw new Error(`${url} does not end`);
  }
  return readManifest(text, publicKey);
}

/** Fails on whatever the owner of the key has not signed, or not for this kind of machine. */
export function readManifest(text: string, publicKey: string): UpdateManifest {
  const signed = parseSigned(text);
  const signature = Buffer.from(signed?.signature ?? '', 'base64');
  if (!signed || !verify(null, Buffer.from(signed.manifest), publicKey, signature)) {
    throw new Error('The update is not signed by the maker of this application');
  }
  const manifest: UpdateManifest = JSON.parse(signed.manifest);
  if (manifest.platform !== PLATFORM) throw new Error(`The update is made for ${manifest.platform}`);
  // Both become paths.
  if (!isVersion(manifest.version)) throw new Error(`"${manifest.version}" is no version`);
  const astray = manifest.files.find(({ path }) => !isInnerPath(path));
  if (astray) throw new Error(`The update would write to "${astray.path}"`);
  return manifest;
}

function parseSigned(text: string): SignedManifest | null {
  try {
    const { manifest, signature } = JSON.parse(text);
    return typeof manifest === 'string' && typeof signature === 'string' ? { manifest, signature } : null;
  } catch {
    return null; // a page of a hotel's network, for example
  }
}

function isInnerPath(path: string) {
  return path.split('/').every((name) => !['', '.', '..'].includes(name) && !/[\\:]/.test(name));
}

function isVersion(version: string) {
  return /^\d+\.\d+\.\d+$/.test(version);
}

/** Both are three numbers, "1.2.3". */
export function isNewer(version: string, than: string): boolean {
  return version.localeCompare(than, 'en', { numeric: true }) > 0;
}
