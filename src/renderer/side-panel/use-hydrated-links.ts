import type { WorkspaceLink } from '@vorn/gateway-api/workspaces';
import { useEffect, useState } from 'react';
import { useSessionStore, useVornStore } from '../store/session/session-scope';

/** Separates tokens. No token contains it. */
const SEP = '\0';

const tokenOf = ({ kind, key }: WorkspaceLink) => `${kind}:${key}`;

/**
 * Returns current data for links. The service is asked again even for what is known already. `ready` is true once
 * something is known of each link, or the service has answered.
 */
export function useHydratedLinks(links: readonly WorkspaceLink[], enabled: boolean) {
  const session = useSessionStore();
  const references = useVornStore((state) => state.references);
  const tokenKey = links.map(tokenOf).join(SEP);
  const [revalidated, setRevalidated] = useState<string | null>(null);
  useEffect(() => {
    if (!enabled || !tokenKey) return;
    let isCurrent = true;
    const resolved = session.getState().resolveReferences(tokenKey.split(SEP), { revalidate: true });
    void resolved.then(() => isCurrent && setRevalidated(tokenKey));
    return () => {
      isCurrent = false;
    };
  }, [session, tokenKey, enabled]);
  return {
    linkData: (link: WorkspaceLink) => references.get(tokenOf(link))?.data ?? link.ref.data,
    ready: links.every((link) => references.has(tokenOf(link))) || revalidated === tokenKey,
  };
}
