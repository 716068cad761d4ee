/*
 * Shows the lower part of the overview: a strip of tabs with counts, and below it the chosen list.
 * The choice and the folding are stored per thread in the side panel's state, while the unfolded
 * groups live in this component. One scope object, with the thread, its workspace's members and
 * the groups, goes to the count of each tab and to the body on show. Attachments and links are
 * also fetched here, so that their counts are known before anybody opens their tabs.
 */
import { selectWorkspaceMemberIds, workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { PanelBottomClose, PanelBottomOpen } from 'lucide-react';
import { memo, useEffect, useRef, useState } from 'react';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { KeptLayer } from '../../components/ui/kept-layers';
import { useJustChanged } from '../../components/ui/motion/use-just-changed';
import { useTabKeys } from '../../components/ui/tabs/use-tab-keys';
import { useWidth } from '../../components/ui/use-width';
import { modHotkey } from '../../keys/mod-hotkey';
import { useStore } from '../../store/app-store';
import { toggleSetMember } from '../../store/collections';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { selectSidePanelOverview } from '../../store/side-panel/side-panel-slice';
import { useStableSelector } from '../../store/stable-selector';
import { useIsSeen } from '../use-is-seen';
import { GROUPS_OPEN_AT_FIRST } from './jobs-list';
import { LISTS, type ListName, type ListScope, useListNames } from './lists';

/** A little longer than folding takes. */
const FOLD_MS = 300;

/** Shows one of the workspace's lists, like its jobs, below their tabs. When folded, only the tabs show. */
export const ListsArea = memo(function ListsArea({ threadId }: { threadId: string }) {
  const isFolded = useStore((state) => selectSidePanelOverview(state, threadId).bottomCollapsed);
  // Stays set for a moment after folding or unfolding, which keeps the body active until the
  // movement is over. Otherwise the list would go inactive as soon as folding begins.
  const isMoving = useJustChanged(isFolded, FOLD_MS);
  const names = useListNames();
  const chosen = useStore((state) => selectSidePanelOverview(state, threadId).bottomView);
  // The stored choice may name a list that isn't offered at present. It is kept in the store, so
  // it applies again once the list is back.
  const shown = names.includes(chosen) ? chosen : 'jobs';
  useWorkspaceContents(threadId, shown);

  // Held above the lists, because a body is removed when another tab is chosen, and the groups
  // would forget what the user folded.
  const [openGroups, setOpenGroups] = useState(GROUPS_OPEN_AT_FIRST);
  const scope: ListScope = {
    threadId,
    memberIds: useMemberIds(threadId),
    openGroups,
    onToggleGroup: (group) => setOpenGroups(toggleSetMember(openGroups, group)),
  };
  // A different component for each list. The key on the panel below also gives each list a new
  // element, so it doesn't inherit the scroll position of the last one.
  const { Body, label } = LISTS[shown];
  const { setSidePanelOverview } = useStore.getState();
  const fold = (bottomCollapsed: boolean) => setSidePanelOverview(threadId, { bottomCollapsed });
  const foldLabel = isFolded ? 'Show artifacts' : 'Hide artifacts';
  // A click anywhere on the folded band unfolds it. Clicks on the button bubble up to the band
  // too, but both handlers see `isFolded` from the same render: when folded, both unfold; when
  // open, the button folds and the band does nothing. Choosing a tab unfolds as well, in the same
  // patch as the choice.
  return (
    <div className="flex h-full flex-col">
      {/* biome-ignore lint/a11y: its button does the same for the keys */}
      <div onClick={() => isFolded && fold(false)} className="h-band flex shrink-0 items-center gap-0.5 px-2">
        <ListTabs
          names={names}
          shown={shown}
          scope={scope}
          onSelect={(bottomView) => setSidePanelOverview(threadId, { bottomView, bottomCollapsed: false })}
        />
        <Tooltip message={foldLabel} hotkey={modHotkey('J')}>
          <IconButton
            icon={isFolded ? PanelBottomOpen : PanelBottomClose}
            aria-label={foldLabel}
            aria-expanded={!isFolded}
            onClick={() => fold(!isFolded)}
          />
        </Tooltip>
      </div>
      <div className="border-line-faint relative min-h-0 grow border-t">
        <KeptLayer isActive={!isFolded || isMoving}>
          <div
            key={shown}
            role="tabpanel"
            aria-label={label}
            className="scroll-mask-y flex h-full flex-col overflow-y-auto py-1"
          >
            <Body {...scope} />
          </div>
        </KeptLayer>
      </div>
    </div>
  );
});

interface ListTabsProps {
  names: readonly ListName[];
  shown: ListName;
  scope: ListScope;
  onSelect(name: ListName): void;
}

/** Tabs for which there is no room are reached by scrolling. */
function ListTabs({ names, shown, scope, onSelect }: ListTabsProps) {
  const strip = useRef<HTMLDivElement>(null);
  const { currentId, tabListKeys } = useTabKeys({ ids: names, selectedId: shown });
  // Not used for the layout, but to run the effect below again when the strip gets narrower or
  // wider.
  const width = useWidth(strip);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to each tab that is selected, or loses its room
  useEffect(() => {
    // Found by its attribute rather than by a ref for each tab, so `aria-selected` on the tab is
    // needed for scrolling too.
    const tab = strip.current?.querySelector('[aria-selected=true]');
    tab?.scrollIntoView({ block: 'nearest', inline: 'center' });
  }, [shown, width]);
  // The strip has no visible scrollbar, so the wheel's vertical movement is turned into a
  // horizontal one: a delta of 40 scrolls 40 pixels along the tabs.
  return (
    <div
      ref={strip}
      role="tablist"
      aria-label="Lists"
      onWheel={({ currentTarget, deltaY }) => currentTarget.scrollBy({ left: deltaY })}
      className="scroll-mask-x flex min-w-0 grow [scrollbar-width:none] gap-0.5 overflow-x-auto"
      {...tabListKeys}
    >
      {names.map((name) => (
        <ListTab
          key={name}
          name={name}
          scope={scope}
          active={name === shown}
          isTabStop={name === currentId}
          onClick={() => onSelect(name)}
        />
      ))}
    </div>
  );
}

/**
 * The label and the count are left out because the tab looks them up by its name.
 */
interface ListTabProps extends Omit<PaneTabProps, 'label' | 'count'> {
  name: ListName;
  scope: ListScope;
}

/**
 * `useCount` is a hook that differs from list to list, so each tab needs a component of its own.
 * The tabs are keyed by name, which keeps the hook of an instance the same for its whole life;
 * with keys by position, a change of the names would mix up hooks.
 */
function ListTab({ name, scope, ...tab }: ListTabProps) {
  const { label, useCount } = LISTS[name];
  return <PaneTab label={label} count={useCount(scope)} {...tab} />;
}

interface PaneTabProps {
  label: string;
  count: number;
  active: boolean;
  isTabStop: boolean;
  onClick(): void;
}

/**
 * A count of 0 shows no number. With `isTabStop`, one tab of the strip is in the tab order, and
 * the others have to be reached by the strip's own keys.
 */
const PaneTab = ({ label, count, active, isTabStop, onClick }: PaneTabProps) => (
  <button
    type="button"
    role="tab"
    aria-selected={active}
    tabIndex={isTabStop ? 0 : -1}
    onClick={onClick}
    className={`text-normal rounded-medium duration-hover flex h-6 shrink-0 items-center gap-1.5 px-2 -outline-offset-2 transition-colors ${active ? 'bg-surface-active text-highlight' : 'text-muted hover:text-highlight'}`}
  >
    {label}
    {count > 0 && <span className={`text-small tabular-nums ${active ? 'text-muted' : 'text-faint'}`}>{count}</span>}
  </button>
);

function useMemberIds(threadId: string): ReadonlySet<string> {
  // Sorted, since the ids come by recency, which changes more often than the members do.
  return useVornStore(useStableSelector((state) => new Set([...selectWorkspaceMemberIds(state, threadId)].sort())));
}

/** Reads the workspace's attachments and links while somebody sees the overview. New links change its record. */
function useWorkspaceContents(threadId: string, shown: ListName) {
  // Used for `getState` alone, so that the effects read and call the store as it is when they run,
  // without subscribing to it.
  const { getState } = useSessionStore();
  const isInView = useIsSeen();
  const key = useVornStore((state) => workspaceKeyForThread(state, threadId));
  const updatedAt = useVornStore((state) => state.workspacesById.get(key)?.updatedAt);
  // A key equal to the thread's own id means that there is no workspace record to fetch.
  // Attachments and links are still read under that key.
  const isWorkspace = key !== threadId;
  useEffect(() => {
    // Asks for the record if it is missing, since without it `updatedAt` stays undefined and can't
    // announce new links.
    if (isInView && isWorkspace && !getState().workspacesById.get(key)) void getState().fetchWorkspace(key);
  }, [getState, isInView, isWorkspace, key]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: there may be new ones when people look at them
  useEffect(() => {
    // The comparison among the dependencies flips both when the tab is entered and when it is
    // left, so either reads the list again. Switching between two other tabs leaves it false and
    // reads nothing.
    if (isInView) void getState().fetchWorkspaceBlobs(key);
  }, [getState, isInView, key, shown === 'attachments']);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each of these changes, there may be new ones
  useEffect(() => {
    // Runs again when the record's `updatedAt` moves on, also while another tab is on show, which
    // keeps the number on the tab current.
    if (isInView) void getState().fetchWorkspaceLinks(key);
  }, [getState, isInView, key, updatedAt, shown === 'links']);
}
