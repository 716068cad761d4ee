import type { ComponentProps } from 'react';
import { Line } from '../gallery/line';
import type { ResourceDoc } from '../store/files/resource-doc';
import { fileRef } from '../store/files/resource-ref';
import { FileBody } from './file-body';

export const title = 'Files: viewer';

const TEXT = { nextByteOffset: null, byteCappedAt: null, lineTruncated: false, token: 't' };
const DOCS: [name: string, doc: ResourceDoc | null][] = [
  ['hold.ts', { kind: 'text', content: "import { a } from 'b';\n\nexport const c = a;\n", lines: 3, ...TEXT }],
  ['log.txt', { kind: 'text', content: '06:10 North quay\n06:35 Tangholm', lines: 5000, ...TEXT, nextByteOffset: 9 }],
  [
    'README.md',
    { kind: 'text', content: '---\nday: 1\n---\n# Holidays\n\nThe ferry has **none**.', lines: 6, ...TEXT },
  ],
  [
    'mails-2019-to-2025.zip',
    { kind: 'meta', fileType: 'file', sizeBytes: 3.5 * 1024 ** 3, mtimeNs: 1.78e18, mimeGuess: 'application/zip' },
  ],
  ['lost.ts', { kind: 'unavailable', reason: 'not-found' }],
  ['loading.ts', null],
];

const FAILURES = ['offline', 'unsupported', 'unreachable', 'error'] as const;

export default function FileBodySamples() {
  return (
    <>
      {DOCS.map(([name, doc]) => (
        <Sample key={name} name={name} doc={doc} status={doc ? 'idle' : 'loading'} failure={null} />
      ))}
      {FAILURES.map((failure) => (
        <Sample key={failure} name={failure} doc={null} status="idle" failure={failure} />
      ))}
    </>
  );
}

const Sample = ({
  name,
  ...snapshot
}: Pick<ComponentProps<typeof FileBody>, 'name' | 'doc' | 'status' | 'failure'>) => (
  <Line label={name}>
    <div className="border-line-faint bg-popover-bg rounded-card flex h-50 w-105 flex-col overflow-hidden border">
      <FileBody
        threadId=""
        tabId=""
        resource={fileRef('server', `/srv/${name}`)}
        name={name}
        sessionKey={name}
        deviceName="Harbour server"
        editDevice={null}
        isRendered={name.endsWith('.md')}
        onSaveBlocked={() => {}}
        {...snapshot}
      />
    </div>
  </Line>
);
