import { useState } from 'react';
import { MENU_SURFACE } from '../../components/ui/menus/menu-rows';
import { Line } from '../../gallery/line';
import { fileStore } from '../../store/files/file-store';
import { fileRef } from '../../store/files/resource-ref';
import { TreeController } from '../../store/files/tree-controller';
import { PathNavigator } from './path-navigator';
import { type PickerLine, searchLines, treeLines } from './path-options';
import { PickerList } from './picker-list';

export const title = 'Paths, and what they may go on with';

const ROOT = '/code';
const ref = fileRef('server', ROOT);
const entry = (path: string, kind: 'file' | 'directory' | 'other', expanded = false) => ({
  type: 'entry' as const,
  ...{ path, ref, kind, expanded, name: path.slice(path.lastIndexOf('/') + 1), depth: path.split('/').length - 1 },
});

const TREE = treeLines(ROOT, [
  entry('backup', 'directory', true),
  { type: 'issue', path: 'backup', depth: 1, reason: 'error' },
  entry('seats', 'directory', true),
  entry('seats/hold.ts', 'file'),
  { type: 'more', path: 'seats', depth: 1, loading: false },
  entry('tides', 'directory', true),
  { type: 'loading', path: 'tides', depth: 1 },
  entry('printer.sock', 'other'),
]);
const hits = ['hold.ts', 'docs/holds.md', 'src/seats/hold.test.ts', 'src/seats/holdings.csv'].map((path) => ({
  path,
  kind: 'file' as const,
}));
const FOUND = searchLines({ rootPath: ROOT, hits, search: { type: 'issue', reason: 'unreachable' }, typed: null });

export default function PathSamples() {
  return (
    <>
      <Line label="folder">
        <PathNavigator path="~/code/skerry-booking/src" deviceId="server" kind="directory" />
      </Line>
      <Line label="too long">
        <span className="flex w-60">
          <PathNavigator path="~/code/skerry-booking/tides/harbour-office/2026.txt" deviceId="server" kind="file" />
        </span>
      </Line>
      <Line label="gone">
        <PathNavigator path="/srv/import/stops.js" deviceId="server" kind="file" missing />
      </Line>
      <Rows id="sample-tree" label="Folder tree" lines={TREE} />
      <Rows id="sample-results" label="Search results" lines={FOUND} />
    </>
  );
}

function Rows({ lines, ...names }: { id: string; label: string; lines: readonly PickerLine[] }) {
  const options = lines.flatMap((line) => (line.type === 'option' ? [line.option] : []));
  const [active, setActive] = useState(options[0]);
  const [controller] = useState(() => new TreeController(fileStore(), ref));
  return (
    <div className={`w-75 ${MENU_SURFACE}`}>
      <PickerList
        {...names}
        lines={lines}
        subject=""
        active={active}
        currentName="seats"
        isTall={false}
        controller={controller}
        retrySearch={() => {}}
        isChoosable={({ kind }) => kind !== 'other'}
        onClick={setActive}
      />
    </div>
  );
}
