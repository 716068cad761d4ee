import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { HttpError } from '@vorn/gateway-api/http-error';
import { createBlobContents, useHeldBlob } from './blobs/blob-contents';
import { type MarkdownSources, nowhere } from './sources';

// For the gallery and for tests: stored files and site icons without a gateway.

const picture = (width: number, height: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 1600 1000" preserveAspectRatio="xMidYMid slice">
  <rect width="1600" height="1000" fill="#d9d4c7"/><circle cx="1080" cy="320" r="130" fill="#df6604"/>
  <path d="M0 800 420 430 760 760 1010 560 1600 900V1000H0Z" fill="#484847"/></svg>`;

interface SampleFile {
  name: string;
  mimeType: string;
  text?: string;
  byteSize?: number;
  /** The status with which the gateway refuses it. */
  refusal?: number;
}

const FILES = {
  picture: { name: 'coast.svg', mimeType: 'image/svg+xml', text: picture(1200, 400) },
  tallPicture: { name: 'lighthouse.svg', mimeType: 'image/svg+xml', text: picture(400, 1200) },
  brokenPicture: { name: 'holiday.heic', mimeType: 'image/heic', text: 'not for this browser', byteSize: 2_411_724 },
  notes: { name: 'notes.md', mimeType: 'text/markdown', byteSize: 1536 },
  archive: {
    name: 'every-log-of-the-nightly-build-since-march.tar.gz',
    mimeType: 'application/gzip',
    byteSize: 48_000_000,
  },
  missing: { name: '', mimeType: '', refusal: 404 },
  private: { name: '', mimeType: '', refusal: 403 },
  limited: { name: '', mimeType: '', refusal: 429 },
} satisfies Record<string, SampleFile>;

type SampleName = keyof typeof FILES;
const names = Object.keys(FILES) as SampleName[];
const idOf = (index: number) => `b10b0000-0000-4000-8000-${String(index).padStart(12, '0')}`;

/** The ids under which `sampleSources` knows its files. */
export const SAMPLE_BLOBS = Object.fromEntries(names.map((name, index) => [name, idOf(index)])) as Record<
  SampleName,
  string
>;

function sampleFile(blobId: string): SampleFile {
  const name = names.find((name) => SAMPLE_BLOBS[name] === blobId);
  const file: SampleFile = name ? FILES[name] : FILES.missing;
  if (file.refusal) {
    throw new HttpError(file.refusal, { code: 'REFUSED', message: 'No such sample.', retryable: false }, null);
  }
  return file;
}

async function fetchBlobMeta(blobId: string): Promise<BlobMeta> {
  const { name, mimeType, text = '', byteSize = text.length } = sampleFile(blobId);
  return { blobId, name, mimeType, byteSize, url: '' };
}

const contents = createBlobContents(async (blobId) => {
  const { text = '', mimeType } = sampleFile(blobId);
  return { bytes: text, mimeType };
});

const ICON = `data:image/svg+xml,${encodeURIComponent(picture(64, 64))}`;

export const sampleSources: MarkdownSources = {
  ...nowhere,
  fetchBlobMeta,
  useBlobContent: (blobId) => useHeldBlob(contents, blobId),
  getFavicon: async (host) => (host.endsWith('.example') ? ICON : null),
  getLinkImage: async () => ICON,
};
