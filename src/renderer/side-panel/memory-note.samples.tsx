import type { ResourceSnapshot } from '../store/files/file-store';
import { NoteView } from './memory-note-viewer';

export const title = 'Notes of the agent';

const note: ResourceSnapshot['doc'] = {
  kind: 'note',
  content: `---
description: How long a guest may take to pay
---
The bank decides, not we: **5 minutes** on weekdays, 10 on Saturdays, 15 on Sundays and holidays.

Ask Tomas before touching it. He has the letter.`,
  description: 'How long a guest may take to pay, and who says so.',
  tags: ['payments', 'seats'],
  cues: ['hold expires', 'Sunday plan'],
  createdAt: '2026-03-03T09:00:00Z',
  updatedAt: '2026-05-20T09:00:00Z',
};

const PATH = 'skerry/payment-windows.md';

interface State extends Pick<ResourceSnapshot, 'doc' | 'failure'> {
  label: string;
  path: string;
}

const STATES: readonly State[] = [
  { label: 'Note', path: PATH, doc: note, failure: null },
  {
    label: 'Note from before the connection was lost',
    path: 'skerry/what-the-harbour-office-says-about-certificates.md',
    doc: { ...note, description: null, tags: [], cues: [] },
    failure: 'unreachable',
  },
  { label: 'Deleted note', path: PATH, doc: { kind: 'unavailable', reason: 'not-found' }, failure: null },
  { label: 'Note that could not be read', path: PATH, doc: null, failure: 'unreachable' },
];

export default function MemoryNoteSamples() {
  return STATES.map(({ label, ...state }) => (
    <section
      key={label}
      aria-label={label}
      className="border-line-faint bg-popover-bg rounded-card flex min-h-50 w-full flex-col overflow-hidden border"
    >
      <NoteView {...state} status="idle" onRefresh={() => {}} onRetry={() => {}} />
    </section>
  ));
}
