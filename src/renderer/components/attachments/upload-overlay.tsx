import { CircleAlert, RotateCw } from 'lucide-react';
import { Spinner } from '../ui/controls/spinner';
import { Tooltip } from '../ui/hover-details/tooltip';

export type UploadStatus = { status: 'uploading' } | { status: 'failed'; error: string };

const LAYER = 'rounded-large pointer-events-none absolute inset-0 flex items-center justify-center';

/** Returns what is drawn over a picture while it is uploaded, and after that has failed. Only its button takes clicks. */
export function uploadOverlay(
  upload: UploadStatus | undefined,
  onRetry: (() => void) | undefined,
  hasPicture: boolean,
) {
  if (!upload) return null;
  if (upload.status === 'uploading') {
    return (
      <span
        role="status"
        aria-label="Uploading"
        className={`${LAYER} ${hasPicture ? 'bg-black/50 text-white' : 'text-dim'}`}
      >
        <Spinner size={20} tone="current" />
      </span>
    );
  }
  const { error } = upload;
  return (
    <span
      className={`border-error border bg-[color-mix(in_srgb,var(--color-error)_25%,rgb(0_0_0/52%))] text-white ${LAYER}`}
    >
      <span className="pointer-events-auto inline-flex">
        <Tooltip message={onRetry ? `${error} — click to retry` : error} placement="below">
          {onRetry ? (
            <button
              type="button"
              aria-label="Retry upload"
              onClick={onRetry}
              className="flex size-7 items-center justify-center rounded-full hover:bg-white/20"
            >
              <RotateCw size={18} />
            </button>
          ) : (
            <CircleAlert role="img" aria-label={error} size={18} />
          )}
        </Tooltip>
      </span>
    </span>
  );
}
