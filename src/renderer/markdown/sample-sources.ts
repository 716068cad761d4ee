import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { HttpError } from '@vorn/gateway-api/http-error';
import { sampleReferences } from '../references/sample-references';
import type { FileLinkOpeners } from '../store/file-link';
import { FileStore } from '../store/files/file-store';
import { createBlobProvider } from '../store/files/providers/blob-provider';
import { blobRef } from '../store/files/resource-ref';
import { useResourceOf } from '../store/files/use-resource';
import { type MarkdownSources, nowhere } from '../store/markdown-context';

// For the gallery and for tests: stored files, site icons and a side panel without a gateway.

const picture = (width: number, height: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 1600 1000" preserveAspectRatio="xMidYMid slice">
  <rect width="1600" height="1000" fill="#d9d4c7"/><circle cx="1080" cy="320" r="130" fill="#df6604"/>
  <path d="M0 800 420 430 760 760 1010 560 1600 900V1000H0Z" fill="#484847"/></svg>`;

const id = (count: number) => `b10b0000-0000-4000-8000-00000000000${count}`;

/** The ids under which `sampleSources` knows its files. */
export const SAMPLE_BLOBS = {
  picture: id(1),
  tallPicture: id(2),
  brokenPicture: id(3),
  notes: id(4),
  archive: id(5),
  missing: id(6),
  private: id(7),
  limited: id(8),
};

interface SampleFile {
  name: string;
  mimeType: string;
  text?: string;
  byteSize?: number;
}

const sampleFiles = new Map<string, SampleFile>([
  [SAMPLE_BLOBS.picture, { name: 'coast.svg', mimeType: 'image/svg+xml', text: picture(1200, 400) }],
  [SAMPLE_BLOBS.tallPicture, { name: 'lighthouse.svg', mimeType: 'image/svg+xml', text: picture(400, 1200) }],
  [SAMPLE_BLOBS.brokenPicture, { name: 'holiday.heic', mimeType: 'image/heic', byteSize: 2_411_724 }],
  [SAMPLE_BLOBS.notes, { name: 'notes.md', mimeType: 'text/markdown', byteSize: 1536 }],
  [
    SAMPLE_BLOBS.archive,
    { name: 'every-log-since-march-of-the-nightly-build.tar.gz', mimeType: 'application/gzip', byteSize: 48_000_000 },
  ],
]);

const refusals = new Map([
  [SAMPLE_BLOBS.private, 403],
  [SAMPLE_BLOBS.limited, 429],
]);

function sampleFile(blobId: string): SampleFile {
  const file = sampleFiles.get(blobId);
  if (file) return file;
  const refusal = { code: 'REFUSED', message: 'There is no such sample.', retryable: false };
  throw new HttpError(refusals.get(blobId) ?? 404, refusal, null);
}

async function fetchBlobMeta(blobId: string): Promise<BlobMeta> {
  const { name, mimeType, text = '', byteSize = text.length } = sampleFile(blobId);
  return { blobId, name, mimeType, byteSize, url: '' };
}

const files = new FileStore(() =>
  createBlobProvider(async (blobId) => {
    const { text = '', mimeType } = sampleFile(blobId);
    return { bytes: new TextEncoder().encode(text), mimeType };
  }),
);

const ICON = `data:image/svg+xml,${encodeURIComponent(picture(64, 64))}`;

const sampleReference = (token: string) =>
  sampleReferences.find(({ kind, id }) => token === id || token === `${kind}:${id}`) ?? null;

export const sampleSources: MarkdownSources = {
  ...nowhere,
  useReferences: (tokens) => new Map(tokens.map((token) => [token, sampleReference(token)])),
  fetchBlobMeta,
  useBlobContent: (blobId) => useResourceOf(files, blobId === null ? null : blobRef(blobId)),
  getFavicon: async (host) => (host.endsWith('.example') ? ICON : null),
  getLinkImage: async () => ICON,
};

const note = (...what: unknown[]) => console.info('[open]', ...what);

/** The side panel of a user whose one device is called attic. */
export const sampleOpeners: FileLinkOpeners = {
  openFile: note,
  openFileOnDevice: note,
  openMemoryNote: note,
  openReference: note,
  openBlob: note,
  resolveDeviceSlug: (slug) => (slug === 'attic' ? { kind: 'server', deviceId: 'd1' } : null),
};
