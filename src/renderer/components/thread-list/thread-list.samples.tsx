import { VThreadSchema } from '@vorn/gateway-api/thread';
import { Archive, Trash2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { Line } from '../../gallery/line';
import { Button } from '../ui/controls/button';
import type { DeviceCircleItem } from '../ui/device-circles/circle-items';
import { Grid } from './grid';
import { ProjectThreadRow, type ProjectThreadRowProps, RowScope, type RowScopeValue } from './project-thread-row';
import { SelectionActionBar } from './selection-action-bar';

export const title = 'Threads of a page';

const DEVICES: DeviceCircleItem[] = [
  { id: '00000000-0000-4000-8000-00000000000a', kind: 'laptop', title: 'Harbour laptop', status: 'online' },
  { id: '00000000-0000-4000-8000-00000000000b', kind: 'cloud', title: 'Cloud worker', status: 'idle' },
  { id: '00000000-0000-4000-8000-00000000000c', kind: 'server', title: 'Pier server', status: 'offline' },
];

const idOf = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`;

let count = 0;
const thread = (record: object) =>
  VThreadSchema.parse({
    id: idOf(++count),
    prompt: '',
    status: 'completed',
    message_count: 42,
    model_id: 'tamsel-steady',
    participants: DEVICES.slice(0, 1 + (count % 3)).map(({ id }) => ({ device_id: id, roles: [] })),
    updated_at: '2026-05-21T08:00:00Z',
    ...record,
  });

const ROWS: (Pick<ProjectThreadRowProps, 'thread'> & Partial<ProjectThreadRowProps>)[] = [
  {
    thread: thread({
      title: 'Fix double booking on the Sunday ferry',
      status: 'suspended',
      suspended_reason: 'awaiting_approval',
    }),
  },
  { thread: thread({ title: 'Nightly import skips island stops', status: 'running', message_count: 11800 }) },
  { thread: thread({ title: 'Release notes for 2.4' }), isUnread: true },
  { thread: thread({ title: 'Move map tiles to the new bucket', status: 'failed' }), isUnread: true },
  { thread: thread({ title: 'No model, no devices', model_id: null, participants: [] }) },
  { thread: thread({ title: '' }), isCurrent: true },
  { thread: thread({ title: 'Timetable rewrite' }), isChecked: true, nextChecked: true },
  {
    thread: thread({ title: `Colours for maps, ${'also for who cannot tell red from green, '.repeat(4)}` }),
    isChecked: true,
    prevChecked: true,
  },
];

export default function ThreadListSamples() {
  const [count, setCount] = useState(3);
  const act = () => setCount(count + 1);
  const actions = useRef({ onClick: act, onToggleCheck: act, onArchive: act, onContextMenu: act });
  const scope: RowScopeValue = {
    variant: 'archive',
    devices: new Map(DEVICES.map((device) => [device.id, device])),
    modelNames: new Map([['tamsel-steady', 'Tamsel Steady']]),
    actions,
  };
  return (
    <>
      <div className="w-full overflow-x-auto">
        <RowScope value={scope}>
          <Grid aria-label="Threads" tabIndex={-1} className="w-[800px]">
            {ROWS.map(({ thread, ...row }) => (
              <ProjectThreadRow
                key={thread.id}
                id={thread.id}
                thread={thread}
                age="3h"
                isUnread={false}
                isChecked={false}
                prevChecked={false}
                nextChecked={false}
                isCurrent={false}
                hasMenu={false}
                {...row}
              />
            ))}
          </Grid>
        </RowScope>
      </div>
      <Line>
        <Button onClick={() => setCount(3)}>Tick 3</Button>
      </Line>
      <div className="relative h-24 w-full">
        <SelectionActionBar
          count={count}
          onClear={() => setCount(0)}
          actions={[
            { label: `Archive ${count} threads`, icon: <Archive size={15} /> },
            { divider: true },
            { label: `Delete ${count} threads`, icon: <Trash2 size={15} />, danger: true },
          ]}
        />
      </div>
    </>
  );
}
