import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { CITATION_TOKEN_SOURCE, parseRefToken } from '@vorn/gateway-api/markers';
import { hasReferencePanel, useReferencePanel, webOpener } from '../../references/open-reference';
import { referenceUrl } from '../../references/reference-url';
import { OpenInPanelRow, pillFor, wordsFor } from './open-in-panel-row';

const CITATION_RE = new RegExp(CITATION_TOKEN_SOURCE);

/** Returns the reference that a finished call has linked. */
function linkedRefToken({ status, isError, result }: ToolCallInfo): string | null {
  return status === 'completed' && !isError && result ? (CITATION_RE.exec(result)?.[1] ?? null) : null;
}

/** The call that linked something. A click opens that beside the thread, or in the browser. */
export function LinkRow({ tc }: { tc: ToolCallInfo }) {
  const { detail, ...look } = wordsFor(tc);
  const token = linkedRefToken(tc);
  const { kind, key } = token === null ? { kind: null, key: null } : parseRefToken(token);
  const panel = useReferencePanel(kind ?? '', key, () => key ?? '');
  const url = kind !== null && key !== null ? referenceUrl(kind, key, null) : null;
  const open = (kind !== null && hasReferencePanel(kind) && panel) || (url && webOpener(url));
  return <OpenInPanelRow tc={tc} {...look} {...pillFor(token ?? detail)} onOpen={open || undefined} />;
}
