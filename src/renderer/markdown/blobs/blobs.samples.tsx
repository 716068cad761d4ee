import { Line } from '../../gallery/line';
import { FileLinkContext } from '../../store/file-link';
import { MarkdownSourcesContext } from '../../store/markdown-context';
import { SAMPLE_BLOBS, sampleOpeners, sampleSources } from '../sample-sources';
import { InlineBlobEmbed } from './inline-blob-embed';

export const title = 'Stored files in text';

const waiting = { ...sampleSources, fetchBlobMeta: () => new Promise<never>(() => {}) };

export default function BlobSamples() {
  return (
    <MarkdownSourcesContext value={sampleSources}>
      <FileLinkContext value={sampleOpeners}>
        <InlineBlobEmbed blobId={SAMPLE_BLOBS.picture} />
        <InlineBlobEmbed blobId={SAMPLE_BLOBS.notes} />
        <InlineBlobEmbed blobId={SAMPLE_BLOBS.archive} />
        <InlineBlobEmbed blobId={SAMPLE_BLOBS.brokenPicture} />
      </FileLinkContext>
      <Line label="no opener">
        <InlineBlobEmbed blobId={SAMPLE_BLOBS.notes} />
      </Line>
      <Line label="waiting">
        <MarkdownSourcesContext value={waiting}>
          <InlineBlobEmbed blobId="never" />
        </MarkdownSourcesContext>
      </Line>
      <Line label="refused">
        <InlineBlobEmbed blobId={SAMPLE_BLOBS.missing} />
        <InlineBlobEmbed blobId={SAMPLE_BLOBS.private} />
        <InlineBlobEmbed blobId={SAMPLE_BLOBS.limited} />
      </Line>
    </MarkdownSourcesContext>
  );
}
