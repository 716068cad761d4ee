import { Line } from '../../gallery/line';
import { FileLinkContext } from '../../store/file-link';
import { ExternalImagesContext, MarkdownImage } from '../images/markdown-image';
import { sampleOpeners } from '../sample-sources';
import { ExternalLink } from './external-link';
import { FileReferenceLink } from './file-reference-link';

export const title = 'Links and images in text';

export default function LinkSamples() {
  return (
    <>
      <p className="text-large">
        The{' '}
        <ExternalLink href="https://example.com/tides?port=9" label="tide tables">
          tide tables
        </ExternalLink>{' '}
        and{' '}
        <ExternalLink href="https://example.com" label="https://example.com">
          https://example.com
        </ExternalLink>{' '}
        open in the browser, a{' '}
        <ExternalLink href="../harbour.md" label="page beside it">
          page beside it
        </ExternalLink>{' '}
        does not.
      </p>
      <FileLinkContext value={sampleOpeners}>
        <p className="text-large">
          I changed <FileReferenceLink spec="/home/ada/src/tides.ts" />, looked through{' '}
          <FileReferenceLink spec="attic:/var/log/" /> and found no <FileReferenceLink spec="cellar:/etc/hosts" />.
        </p>
      </FileLinkContext>
      <Line label="image">
        <MarkdownImage src="https://example.com/a.png" alt="Harbour at low tide" />
        <MarkdownImage src="https://example.com/a.png" alt="" />
      </Line>
      <ExternalImagesContext value={true}>
        <MarkdownImage src="https://localhost/gone.png" alt="An image that is gone" />
      </ExternalImagesContext>
    </>
  );
}
