import { BodyNote } from '../missing-diff';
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
      <Sample text={TEXT} />
      <Sample text={HEAD} />
    </>
  );
}

/** Read-only, since Tab doesn't leave a text that can be edited. */
function Sample({ text }: { text: string }) {
  return (
    <div className="rounded-large border-line-faint bg-popover-bg w-110 overflow-hidden border">
      <DiffEditor
        filename="hold.ts"
        headText={HEAD}
        source={{ getText: () => text, subscribe: () => () => {}, edit() {} }}
        isReadOnly
        emptyNote={<BodyNote>No content changes.</BodyNote>}
        onSave={() => {}}
      />
    </div>
  );
}
