import type { ComponentProps } from 'react';
import { TabChip } from '../components/ui/tabs/tab-chip';
import { useStore } from '../store/app-store';
import { draftKey } from '../store/files/drafts';
import type { SidePanelContent } from '../store/side-panel/side-panel-content';
import { fileTabKey, type SidePanelTabRecord } from '../store/side-panel/side-panel-slice';
import { TabIcon } from './tab-icon';
import { useLiveTabLabel } from './use-live-tab-label';

type SidePanelTabProps = { tab: SidePanelTabRecord } & Omit<
  ComponentProps<typeof TabChip>,
  'id' | 'title' | 'leading' | 'description'
>;

export function SidePanelTab({ tab, ...chip }: SidePanelTabProps) {
  const title = useLiveTabLabel(tab);
  const key = editedFileKey(tab.content);
  const isUnsaved = useStore((state) => key !== null && Object.hasOwn(state.unsavedFileKeys, key));
  return (
    <TabChip
      id={tab.id}
      title={title}
      leading={isUnsaved ? <span className="bg-primary/50 size-1.5 rounded-full" /> : <TabIcon content={tab.content} />}
      description={isUnsaved ? 'Not saved' : undefined}
      {...chip}
    />
  );
}

/** Returns the key under which the store flags the tab's file as unsaved. */
function editedFileKey(content: SidePanelContent): string | null {
  if (content.kind === 'draft') return draftKey(content.draftId);
  return content.kind === 'file' ? fileTabKey(content.deviceId, content.path) : null;
}
