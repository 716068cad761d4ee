/*
 * Shows an attachment call as a row, preferring the first blob of the result metadata to the
 * arguments for both id and name.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useFileLink } from '../../store/file-link';
import { OpenInPanelRow, pillFor, wordsFor } from './open-in-panel-row';

/** A call that read or made an attachment. A click opens that. */
export function AttachmentRow({ tc }: { tc: ToolCallInfo }) {
  const openers = useFileLink();
  const { detail, ...look } = wordsFor(tc);
  const blob = tc.resultMetadata?.type === 'blob' ? tc.resultMetadata.blobs[0] : undefined;
  const blobId = blob?.blob_id ?? tc.args.blob_id;
  // An id from the arguments may exist before the call ends, so opening also waits for a completed
  // status without error.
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
