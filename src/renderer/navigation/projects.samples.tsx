import type { VDevice } from '@vorn/gateway-api/devices';
import { useState } from 'react';
import { IconPicker } from '../components/icon-picker';
import { ProjectDetailContent } from '../components/project-detail-content';
import { ProjectIcon } from '../components/project-icon';
import { Button } from '../components/ui/controls/button';
import { Line } from '../gallery/line';
import { NewProjectDeviceRows } from './new-project-devices';

export const title = 'Projects';

const DEVICES: Partial<VDevice>[] = [
  { deviceId: 'mac', friendlyName: 'Harbour Mac', os: 'darwin', isOnline: true },
  { deviceId: 'worker', isWorker: true },
  { deviceId: 'server', friendlyName: 'Harbour server with a long name', toolboxKind: 'headless' },
  { deviceId: 'phone', friendlyName: 'Mira’s phone', os: 'iOS', isOnline: true },
];

export default function ProjectSamples() {
  const [icon, setIcon] = useState<string | null>('anchor');
  const [workdirs, setWorkdirs] = useState<ReadonlyMap<string, string>>(new Map([['mac', '~/code/harbour']]));
  return (
    <>
      <Line label="icons">
        {['ship', 'folder-git', 'no-such-icon', null].map((name) => (
          <ProjectIcon key={name} icon={name} size={16} />
        ))}
        <IconPicker
          value={icon}
          onChange={setIcon}
          trigger={({ toggle }) => (
            <Button onClick={toggle}>
              <span className="flex items-center gap-2">
                <ProjectIcon icon={icon} /> Pick an icon
              </span>
            </Button>
          )}
        />
      </Line>
      <div className="rounded-menu border-line bg-popover-bg shadow-popover w-full border p-3">
        <ProjectDetailContent
          name="Tide tables"
          icon="waves"
          description="High and low water for all four piers, and when Jonas may go for a swim."
          workdir="~/code/tide-tables"
          workdirDevice={{ kind: 'laptop', title: 'Harbour Mac' }}
          threadCount={14}
          updatedAt="2026-05-21T08:00:00Z"
        />
      </div>
      <ul className="w-full">
        <NewProjectDeviceRows
          devices={DEVICES as VDevice[]}
          currentDeviceId="mac"
          workdirs={workdirs}
          onWorkdirChange={(deviceId, path) => setWorkdirs(new Map(workdirs).set(deviceId, path))}
        />
      </ul>
    </>
  );
}
