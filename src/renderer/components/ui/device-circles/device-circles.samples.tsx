import { useState } from 'react';
import { Line } from '../../../gallery/line';
import { Button } from '../controls/button';
import type { DeviceCircleItem } from './circle-items';
import { DeviceCircles } from './device-circles';

export const title = 'Devices';

const ROSTER: DeviceCircleItem[] = [
  { id: 'worker', deviceId: 'worker', kind: 'cloud', title: 'Cloud worker', status: 'idle' },
  { id: 'studio', deviceId: 'studio', kind: 'desktop', title: 'Studio', status: 'online' },
  { id: 'skerry', deviceId: 'skerry', kind: 'server', title: 'Skerry', status: 'online' },
  { id: 'attic', deviceId: 'attic', kind: 'server', title: 'Attic', status: 'offline' },
  { id: 'phone', deviceId: 'phone', kind: 'phone', title: 'Phone', status: 'online', toolless: true },
  { id: 'travel', deviceId: 'travel', kind: 'laptop', title: 'Travel', status: 'online' },
];
const HERE = { id: 'here', kind: 'laptop', title: 'This laptop', status: 'online' } as const;

export default function DeviceSamples() {
  const [count, setCount] = useState(6);
  const [chosen, setChosen] = useState(HERE.title as string);
  const choose = (_: string, name: string) => setChosen(name);
  return (
    <>
      <Line label="roster">
        <DeviceCircles
          devices={ROSTER.slice(0, count)}
          currentDevice={HERE}
          max={4}
          onDeviceClick={choose}
          onCurrentDeviceClick={choose}
        />
        <span role="status" className="text-faint text-small">
          {chosen}
        </span>
      </Line>
      <Line label="busy">
        <DeviceCircles
          devices={ROSTER.slice(0, 4)}
          onDeviceClick={choose}
          activeDeviceIds={new Set(['worker', 'skerry'])}
        />
      </Line>
      <Line label="unknown">
        <DeviceCircles devices={ROSTER.slice(0, 3)} connectionUnknown />
      </Line>
      <Line>
        <Button disabled={count === 1} onClick={() => setCount(count - 1)}>
          One device less
        </Button>
        <Button disabled={count === ROSTER.length} onClick={() => setCount(count + 1)}>
          One more
        </Button>
      </Line>
    </>
  );
}
