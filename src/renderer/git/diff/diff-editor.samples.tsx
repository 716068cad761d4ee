import { useState } from 'react';
import type { TextSource } from '../../files/editor/follow-text';
import { DiffEditor } from './diff-editor';

export const title = 'A diff that is edited';

const HEAD = `import { holds } from './store';
import { MINUTE, now } from '../time';

const HOLD = 5 * MINUTE;

export async function holdSeat(seat, guest) {
  const hold = await holds.find(seat.id);
  if (hold?.expires > now()) return taken(hold);
  await holds.put(seat.id, HOLD);
  return ok(seat);
}

export async function freeSeat(seat) {
  await holds.drop(seat.id);
}

export const isFree = async (seat) => !(await holds.find(seat.id));
`;

const TEXT = `import { holds } from './store';
import { GRACE, paymentWindow } from '../time';

export async function holdSeat(seat, guest) {
  const lasts = paymentWindow(seat) + GRACE; // as long as the payment stays open, and a little more for slow banks
  const held = await holds.putIfFree(seat.id);
  return held ? ok(seat) : taken(seat);
}

export async function freeSeat(seat) {
  await holds.drop(seat.id);
}

export const isFree = async (seat) => !(await holds.find(seat.id));
`;

export default function DiffEditorSamples() {
  return (
    <>
      <Sample head={HEAD} text={TEXT} />
      <Sample head={HEAD} text={TEXT} isReadOnly />
      <Sample head={HEAD} text={HEAD} />
    </>
  );
}

function Sample({ head, text, isReadOnly = false }: { head: string; text: string; isReadOnly?: boolean }) {
  const [source] = useState(() => sourceFrom(text));
  return (
    <div className="rounded-large border-line-faint bg-popover-bg w-110 overflow-hidden border">
      <DiffEditor
        filename="hold.ts"
        headText={head}
        source={source}
        isReadOnly={isReadOnly}
        emptyNote="No content changes."
        onSave={() => {}}
      />
    </div>
  );
}

function sourceFrom(text: string): TextSource {
  let current = text;
  return {
    getText: () => current,
    subscribe: () => () => {},
    edit(next) {
      current = next;
    },
  };
}
