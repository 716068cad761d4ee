import { SAMPLE_BLOBS, sampleSources } from '../../markdown/sample-sources';
import { MarkdownSourcesContext } from '../../store/markdown-context';
import { UserRow } from './user-row';

export const title = 'What the user said';

const LINES = Array.from({ length: 20 }, (_, index) => `${index + 1}. Ask the harbour office about seat ${index + 11}`);

export default function UserRowSamples() {
  return (
    <MarkdownSourcesContext value={sampleSources}>
      <div className="px-inset flex w-full flex-col gap-3 *:relative">
        <div>
          <UserRow content="Is the ferry on time?" />
        </div>
        <div>
          <UserRow content={LINES.join('\n')} />
        </div>
        <div>
          <UserRow
            content="Please compare these."
            imageBlobs={[SAMPLE_BLOBS.picture, SAMPLE_BLOBS.missing].map((blob_id) => ({
              blob_id,
              mime_type: 'image/png',
            }))}
            attachments={[{ name: 'report.docx' }, { name: 'seats.csv' }]}
          />
        </div>
        <div>
          <UserRow content="" imageBlobs={[{ blob_id: SAMPLE_BLOBS.picture, mime_type: 'image/png' }]} />
        </div>
      </div>
    </MarkdownSourcesContext>
  );
}
