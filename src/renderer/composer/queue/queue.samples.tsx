import { QueuedMessageInfoSchema } from '@vorn/gateway-api/queued-message';
import { type QueueActions, QueuedRow } from './queued-row';

export const title = 'Queued messages';

const act = () => {};
const ACTIONS: QueueActions = { edit: act, steer: act, remove: act, move: act, beginDrag: act };

const ROWS = [
  { text: 'Stop when a test fails', state: 'steered' },
  { text: 'Also check the car deck, it has its own seat numbers for reasons nobody recalls' },
  { text: 'Write to the seven guests', locked: true },
  { text: '' },
];

export default function QueueSamples() {
  return (
    <ol className="flex w-full flex-col gap-0.5">
      {ROWS.map((row) => (
        <li key={row.text}>
          <QueuedRow
            message={QueuedMessageInfoSchema.parse({ id: crypto.randomUUID(), ...row })}
            isEditing={false}
            threadActive
            isDragged={false}
            actions={ACTIONS}
          />
        </li>
      ))}
    </ol>
  );
}
