import { type ComponentType, useRef, useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { Line } from '../../gallery/line';
import { SaveConflictModal } from '../../git/save-conflict-modal';
import { CodeArea } from './code-area';
import { FileLineEndingsModal } from './file-line-endings-modal';
import { FileMissingModal } from './file-missing-modal';
import { FileTooLargeModal } from './file-too-large-modal';
import type { TextSource } from './follow-text';
import { StrandedEditsModal } from './stranded-edits-modal';

export const title = 'Editing a file, and what can stand against it';

const TEXT = `import { holds } from './store';

/** A seat is held while its payment can still arrive. */
export async function holdSeat(seat: Seat, guest: Guest) {
\tconst lasts = paymentWindow(seat.sailing) + GRACE; // Ask Jonas about the parrot, which has no ticket of its own yet.
\tconst held = await holds.putIfFree(seat.id, { guest: guest.id, expires: Date.now() + lasts });
\treturn held ? ok(seat) : taken(await holds.find(seat.id));
}

const GREETINGS = ['Välkommen', '乗船へようこそ', 'مرحبا بكم', '👋🏽 ahoy'];
`;

const DIALOGS: Record<string, ComponentType<{ filename: string; onClose(): void }>> = {
  'Line endings': ({ filename, onClose }) => (
    <FileLineEndingsModal filename={filename} path={filename} local obstacle="mixed" onCancel={onClose} />
  ),
  'Too large': ({ filename, onClose }) => (
    <FileTooLargeModal filename={filename} path={filename} local onCancel={onClose} />
  ),
  Missing: ({ filename, onClose }) => (
    <FileMissingModal filename={filename} onRestore={onClose} onCloseFile={onClose} onCancel={onClose} />
  ),
  Stranded: ({ filename, onClose }) => (
    <StrandedEditsModal filename={filename} onCopy={onClose} onDiscard={onClose} onCancel={onClose} />
  ),
  Conflict: ({ filename, onClose }) => <SaveConflictModal filename={filename} onConfirm={onClose} onCancel={onClose} />,
};

export default function EditorSamples() {
  const area = useRef<HTMLTextAreaElement>(null);
  const [source] = useState(() => createSource(TEXT));
  const [dialog, setDialog] = useState<string | null>(null);
  const Dialog = dialog === null ? null : DIALOGS[dialog];
  return (
    <>
      <div className="bg-popover-bg flex h-60 w-full flex-col">
        <CodeArea ref={area} aria-label="hold.ts" source={source} filename="hold.ts" />
      </div>
      <Line>
        {Object.keys(DIALOGS).map((name) => (
          <Button key={name} onClick={() => setDialog(name)}>
            {name}
          </Button>
        ))}
      </Line>
      {Dialog && <Dialog filename="hold.ts" onClose={() => setDialog(null)} />}
    </>
  );
}

function createSource(initial: string): TextSource {
  let text = initial;
  return {
    getText: () => text,
    subscribe: () => () => {},
    edit(next) {
      text = next;
    },
  };
}
