/*
 * Lists the links of a thread's workspace and opens them. What is known about a link's target is
 * looked up separately and merged in per row, so labels can improve after the list has appeared. A
 * link opens in a side panel tab if its kind has a panel, and otherwise at its address.
 */
import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { selectWorkspaceLinks } from '@vorn/client-core/workspaces/workspace-contents-slice';
import type { WorkspaceLink } from '@vorn/gateway-api/workspaces';
import { openUrl } from '../../components/ui/open-url';
import { LineOfText } from '../../composer/line-of-text';
import { hasReferencePanel } from '../../references/open-reference';
import { referenceIcon, referenceLabel, referenceTabTitle } from '../../references/reference-icon-and-title';
import { referenceUrl } from '../../references/reference-url';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { useHydratedLinks } from '../use-hydrated-links';
import { EmptySegment } from './empty-segment';
import type { ListScope } from './lists';

const useLinks = (threadId: string) =>
  useVornStore((state) => selectWorkspaceLinks(state, workspaceKeyForThread(state, threadId)));

export const useLinkCount = ({ threadId }: ListScope) => useLinks(threadId).length;

export function LinksList({ threadId }: ListScope) {
  const links = useLinks(threadId);
  // As with attachments, an entry that is empty is an answer, while a missing one means that the
  // list is still being read.
  const isKnown = useVornStore((state) => state.workspaceLinks.has(workspaceKeyForThread(state, threadId)));
  // Has to stand above the early return, because hooks must run in the same order on each render.
  const { linkData } = useHydratedLinks(links, true);
  if (links.length === 0) return <EmptySegment label="No links yet." isKnown={isKnown} />;
  const open = (link: WorkspaceLink) => {
    const { kind, key } = link;
    const data = linkData(link);
    const address = referenceUrl(kind, key, data);
    // The panel takes precedence even if there is an address too. Without either, nothing happens,
    // and the row is disabled for the same two conditions, which have to be kept in step.
    if (hasReferencePanel(kind)) {
      const title = referenceTabTitle(kind, key, referenceLabel(key, data));
      useStore.getState().openSidePanelTab(threadId, { kind: 'reference', refKind: kind, refKey: key }, title);
    } else if (address) openUrl(address);
  };
  return (
    <div className="px-2">
      {links.map((link) => (
        <LinkDenseRow key={`${link.kind}:${link.key}`} link={link} data={linkData(link)} onOpen={() => open(link)} />
      ))}
    </div>
  );
}

interface LinkDenseRowProps {
  link: Pick<WorkspaceLink, 'kind' | 'key'>;
  /** What is known about the link's target. */
  data: WorkspaceLink['ref']['data'];
  onOpen(): void;
}

export function LinkDenseRow({ link: { kind, key }, data, onOpen }: LinkDenseRowProps) {
  const Icon = referenceIcon(kind);
  const label = referenceLabel(key, data);
  // For plain addresses the key is not repeated beside the label, even when the two differ.
  const isAddress = kind === 'url' || kind === 'web';
  // The row becomes usable as soon as data arrives from which an address can be made. The key is
  // shown in addition to the label just where it tells something new: if no better label is known
  // and the label equals the key, it would appear twice.
  return (
    <button
      type="button"
      disabled={!hasReferencePanel(kind) && !referenceUrl(kind, key, data)}
      onClick={onOpen}
      className="text-normal text-primary enabled:hover:bg-surface-hover enabled:hover:text-highlight rounded-medium h-row duration-hover @container flex w-full items-center gap-2 px-2 text-left -outline-offset-2 transition-colors disabled:cursor-default"
    >
      <span className="text-dim flex w-4 shrink-0 justify-center">
        <Icon size={13} />
      </span>
      <LineOfText text={label} />
      {label !== key && !isAddress && (
        // A long key is cut at its beginning, since its number is at the end.
        <span dir="rtl" className="text-small text-faint max-w-2/5 truncate @max-[240px]:hidden">
          <bdi dir="ltr">{key}</bdi>
        </span>
      )}
    </button>
  );
}
