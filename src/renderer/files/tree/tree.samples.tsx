import { useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { ConfirmModal } from '../../components/ui/dialogs/confirm-modal';
import { Line } from '../../gallery/line';
import { FileStore } from '../../store/files/file-store';
import type { EntryKind } from '../../store/files/outcomes';
import { deviceProvider } from '../../store/files/providers/device-provider';
import { fileRef } from '../../store/files/resource-ref';
import { TreeController, type TreeRow } from '../../store/files/tree-controller';
import { FileTypeIcon } from './file-type-icon';
import type { Naming } from './name-row';
import { TreePart } from './tree-rows';

export const title = 'Files: tree';

const NAMES =
  'hold.ts board.js package.json ticket.html deck.css README.md deploy.sh harbour.yml schema.sql guests.csv pier-3.png mark.svg letter.pdf mails.zip npm.lock .gitignore Dockerfile notes.txt tides.py saved.toml horn.mp3 pier.mp4 plain';

const ROOT = fileRef('server', '/srv');
const controller = new TreeController(new FileStore(() => deviceProvider as never), ROOT);

function entry(path: string, kind: EntryKind = 'file', expanded = false): TreeRow {
  const name = path.slice(path.lastIndexOf('/') + 1);
  return { type: 'entry', path, ref: ROOT, name, kind, depth: path.split('/').length - 1, expanded };
}

const ROWS: TreeRow[] = [
  entry('backup', 'directory', true),
  { type: 'issue', path: 'backup', depth: 1, reason: 'unreachable' },
  entry('captain', 'directory', true),
  { type: 'issue', path: 'captain', depth: 1, reason: 'permission-denied' },
  entry('src', 'directory', true),
  entry('src/seats', 'directory', true),
  entry('src/seats/legacy-lock.ts'),
  { type: 'more', path: 'src/seats', depth: 2, loading: false },
  entry('src/tides', 'directory', true),
  { type: 'loading', path: 'src/tides', depth: 2 },
  entry('a name that is a good deal longer than the panel beside the conversation is wide.txt'),
  entry('two\u200bwords.md'),
  entry('printer.sock', 'other'),
];

const NAMING: Naming = {
  ...{ path: 'src', isNew: true, depth: 1, name: '', selected: 0 },
  save: async () => false,
  end: () => {},
};

export default function TreeSamples() {
  const [isAsking, setIsAsking] = useState(false);
  const [namings, setNamings] = useState<readonly Naming[]>([]);
  const nameFolder = () => setNamings([{ ...NAMING, end: () => setNamings([]) }]);
  return (
    <>
      <Line label="Icons">
        {NAMES.split(' ').map((name) => (
          <span key={name} className="text-normal text-primary flex items-center gap-2">
            <FileTypeIcon name={name} />
            {name}
          </span>
        ))}
      </Line>
      <div role="tree" aria-label="Files" className="group/tree bg-popover-bg w-90 p-1">
        <TreePart rows={ROWS} namings={namings} markedPath={null} controller={controller} />
      </div>
      <Line>
        <Button onClick={nameFolder}>New folder</Button>
        <Button onClick={() => setIsAsking(true)}>Delete captain</Button>
      </Line>
      {isAsking && (
        <ConfirmModal
          title="Delete captain?"
          body="The folder and everything inside it will be permanently deleted."
          confirmLabel="Delete"
          onConfirm={() => setIsAsking(false)}
          onCancel={() => setIsAsking(false)}
        />
      )}
    </>
  );
}
