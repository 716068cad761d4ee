/*
 * Draws a link of a workspace as a one-line button with an icon, a label and, where it adds
 * something, the key. The row opens nothing itself but calls `onOpen`. It is disabled if its kind
 * has no panel and no address can be made for it, since a click would then have nowhere to lead.
 */
import type { WorkspaceLink } from '@vorn/gateway-api/workspaces';
import { LineOfText } from '../../composer/line-of-text';
import { hasReferencePanel } from '../../references/open-reference';
import { referenceIcon, referenceLabel } from '../../references/reference-labels';
import { referenceUrl } from '../../references/reference-url';

interface LinkDenseRowProps {
  link: Pick<WorkspaceLink, 'kind' | 'key'>;
  /** What is known about the link's target. */
  data: WorkspaceLink['ref']['data'];
  onOpen(): void;
}

export function LinkDenseRow({ link: { kind, key }, data, onOpen }: LinkDenseRowProps) {
  const Icon = referenceIcon(kind);
  const label = referenceLabel(key, data);
  // For these two kinds the key is left out beside the label. For others it is shown only if it
  // differs from the label, so that it doesn't appear twice.
  const isAddress = kind === 'url' || kind === 'web';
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
        <span className="text-small text-faint max-w-2/5 truncate [direction:rtl] @max-[240px]:hidden">
          <bdi dir="ltr">{key}</bdi>
        </span>
      )}
    </button>
  );
}
