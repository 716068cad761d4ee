import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { CITATION_TOKEN_SOURCE, parseRefToken } from '@vorn/gateway-api/markers';
import { hasReferencePanel, useReferencePanel, webOpener } from '../../references/open-reference';
import { referenceUrl } from '../../references/reference-url';
import { useFileLink } from '../../store/file-link';
import { describeCall, phraseFor } from '../describe-tool';
import { firstText } from '../first-text';
import { minorToolIcon } from '../minor-tool-icons';
import { useToolScope } from '../tool-scope';
import { OpenInPanelRow } from './open-in-panel-row';

const CITATION_RE = new RegExp(CITATION_TOKEN_SOURCE);

/** Returns the icon and words that the tables have for a call. */
function wordsFor(tc: ToolCallInfo) {
  const descriptor = describeCall(tc);
  return {
    icon: minorToolIcon(tc),
    label: phraseFor(tc, descriptor.category),
    detail: descriptor.tier === 'memory' ? null : descriptor.detail(tc),
  };
}

const pillFor = (pill: string | null) => ({ pill, ariaLabel: pill ? `Open ${pill}` : undefined });

/** The call that started a subagent. A click opens the subagent's transcript. */
export function SubagentRow({ tc }: { tc: ToolCallInfo }) {
  const { openInPanel } = useToolScope();
  const { detail, ...look } = wordsFor(tc);
  const childId = tc.resultMetadata?.type === 'spawn_agent' ? tc.resultMetadata.childThreadId : null;
  const { query, title, name } = tc.args;
  const tabTitle = firstText(query, title, name) ?? 'Subagent';
  return (
    <OpenInPanelRow
      tc={tc}
      {...look}
      pill={detail}
      ariaLabel={detail ? `Show ${detail}` : undefined}
      onOpen={childId === null ? undefined : () => openInPanel({ kind: 'subagent', childId }, tabTitle)}
    />
  );
}

/** Returns the reference that a finished call has linked. */
export function linkedRefToken({ status, isError, result }: ToolCallInfo): string | null {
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

/** A call that read or made an attachment. A click opens that. */
export function BlobRow({ tc }: { tc: ToolCallInfo }) {
  const openers = useFileLink();
  const { detail, ...look } = wordsFor(tc);
  const blob = tc.resultMetadata?.type === 'blob' ? tc.resultMetadata.blobs[0] : undefined;
  const blobId = blob?.blob_id ?? tc.args.blob_id;
  const canOpen = openers && typeof blobId === 'string' && blobId !== '' && tc.status === 'completed' && !tc.isError;
  return (
    <OpenInPanelRow
      tc={tc}
      {...look}
      {...pillFor(blob?.name ?? detail)}
      onOpen={canOpen ? () => openers.openBlob(blobId, blob?.name ?? null, blob?.mime_type ?? null) : undefined}
    />
  );
}
