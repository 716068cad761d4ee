import { Archive, SquarePen } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Dot } from '../dot';
import { TabChip } from './tab-chip';
import { useTabKeys } from './use-tab-keys';

export const title = 'Tabs';

const TABS: readonly [title: string, leading: ReactNode][] = [
  ['Fix double booking on the Sunday ferry', <Dot key="" size="small" className="bg-accent" />],
  ['Harbour staff rota export', <Archive key="" size={12} />],
  ['New thread', <SquarePen key="" size={12} />],
];

export default function TabSamples() {
  const [selectedId, setSelectedId] = useState('New thread');
  const [tabs, setTabs] = useState(TABS);
  const ids = tabs.map(([id]) => id);
  const close = (id: string) => setTabs(tabs.filter(([other]) => other !== id));
  const { currentId, tabListKeys } = useTabKeys({ ids, selectedId, onClose: close });
  return (
    <div
      role="tablist"
      aria-label="Samples"
      className="bg-surface-chrome h-band flex w-full [--tab-surface:var(--color-surface-page)]"
      {...tabListKeys}
    >
      {tabs.map(([id, leading], index) => (
        <TabChip
          key={id}
          id={id}
          title={id}
          leading={leading}
          place={[index + 1, tabs.length]}
          isSelected={id === selectedId}
          isTabStop={id === currentId}
          width={112}
          onSelect={setSelectedId}
          onClose={close}
        />
      ))}
    </div>
  );
}
