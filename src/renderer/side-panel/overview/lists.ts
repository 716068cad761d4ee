import { type ComponentType, useMemo } from 'react';
import { useStore } from '../../store/app-store';
import { useFeatureFlag } from '../../store/session/use-feature-flag';
import type { OverviewView } from '../../store/side-panel/side-panel-slice';
import { DebugSection } from '../debug-section';
import { AttachmentsList, useAttachmentCount } from './attachments-list';
import { AutomationsList, useAutomationCount } from './automations-list';
import { ChatsList, useChatCount } from './chats-list';
import { type JobGroup, JobsList, useJobCount } from './jobs-list';
import { LinksList, useLinkCount } from './links-list';

export type ListName = OverviewView['bottomView'];

/** What each list gets to know about the panel and its workspace. */
export interface ListScope {
  /** The thread in whose side panel things open. */
  threadId: string;
  /** The workspace's threads: the same set until one joins or leaves. */
  memberIds: ReadonlySet<string>;
  /** The groups that are unfolded. They stay so while another list shows. */
  openGroups: ReadonlySet<JobGroup>;
  onToggleGroup(group: JobGroup): void;
}

interface List {
  label: string;
  /** Shows beside the label, unless it is 0. */
  useCount(scope: ListScope): number;
  /** Mounted while the list shows. */
  Body: ComponentType<ListScope>;
}

export const LISTS: Readonly<Record<ListName, List>> = {
  threads: { label: 'Chats', useCount: useChatCount, Body: ChatsList },
  jobs: { label: 'Jobs', useCount: useJobCount, Body: JobsList },
  automations: { label: 'Automations', useCount: useAutomationCount, Body: AutomationsList },
  attachments: { label: 'Attachments', useCount: useAttachmentCount, Body: AttachmentsList },
  links: { label: 'Links', useCount: useLinkCount, Body: LinksList },
  debug: { label: 'Debug', useCount: () => 0, Body: DebugSection },
};

/** Returns the lists that people have, in the order of their tabs. */
export function useListNames(): readonly ListName[] {
  const hasChats = useStore((state) => state.workspaceScopedTabs);
  const hasDebug = useFeatureFlag('debug_info');
  return useMemo(
    () => [
      ...(hasChats ? (['threads'] as const) : []),
      ...(['jobs', 'automations', 'attachments', 'links'] as const),
      ...(hasDebug ? (['debug'] as const) : []),
    ],
    [hasChats, hasDebug],
  );
}
