import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { selectWorkspaceLinks } from '@vorn/client-core/workspaces/workspace-contents-slice';
import type { WorkspaceLink } from '@vorn/gateway-api/workspaces';
import { useMeantClicks } from '../../components/ui/clicks/use-meant-clicks';
import { openUrl } from '../../components/ui/open-url';
import { hasReferencePanel } from '../../references/open-reference';
import { referenceLabel, referenceTabTitle } from '../../references/reference-labels';
import { referenceUrl } from '../../references/reference-url';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { LinkDenseRow } from '../rows/link-dense-row';
import { useHydratedLinks } from '../use-hydrated-links';
import { EmptySegment } from './empty-segment';
import type { ListScope } from './lists';

const useLinks = (threadId: string) =>
  useVornStore((state) => selectWorkspaceLinks(state, workspaceKeyForThread(state, threadId)));

export const useLinkCount = ({ threadId }: ListScope) => useLinks(threadId).length;

export function LinksList({ threadId }: ListScope) {
  const links = useLinks(threadId);
  const isKnown = useVornStore((state) => state.workspaceLinks.has(workspaceKeyForThread(state, threadId)));
  const { linkData } = useHydratedLinks(links, true);
  const clicks = useMeantClicks(links.map(({ kind, key }) => `${kind}:${key}`));
  if (links.length === 0) return <EmptySegment label="No links yet." isKnown={isKnown} />;
  const open = (link: WorkspaceLink) => {
    const { kind, key } = link;
    const data = linkData(link);
    const address = referenceUrl(kind, key, data);
    if (hasReferencePanel(kind)) {
      const title = referenceTabTitle(kind, key, referenceLabel(key, data));
      useStore.getState().openSidePanelTab(threadId, { kind: 'reference', refKind: kind, refKey: key }, title);
    } else if (address) openUrl(address);
  };
  return (
    <div {...clicks} role="none" className="px-2">
      {links.map((link) => (
        <LinkDenseRow key={`${link.kind}:${link.key}`} link={link} data={linkData(link)} onOpen={() => open(link)} />
      ))}
    </div>
  );
}
