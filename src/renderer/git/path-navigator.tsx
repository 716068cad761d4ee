/*
 * Splits a path into its segments and draws them in a row, the last as plain text and the ones
 * before it as buttons. A click passes that folder, on the same device, to `navigate`, which hands
 * it to the caller or else loads it into a tab of the side panel.
 */
import { basename, splitPathSegments } from '@vorn/gateway-api/paths';
import { readableName } from '../files/readable-name';
import { useStore } from '../store/app-store';

export interface PathTarget {
  path: string;
  kind: 'file' | 'directory';
  /** Null for this machine. */
  deviceId: string | null;
}

interface PathNavigatorProps extends PathTarget {
  threadId?: string;
  /** This tab shows what is chosen, unless there is `onNavigate`. */
  tabId?: string;
  /** The path no longer exists. */
  missing?: boolean;
  onNavigate?(target: PathTarget): void;
}

/** A path whose folders lead to what they hold. */
export function PathNavigator({ threadId, tabId, path, deviceId, missing = false, onNavigate }: PathNavigatorProps) {
  // Each segment brings the path up to and including itself, which is both its React key and the
  // target of its button.
  const segments = splitPathSegments(path);
  // `onNavigate` wins over the tab. Without it, both `threadId` and `tabId` are needed, or a click
  // does nothing.
  const navigate = (target: PathTarget) => {
    if (onNavigate) return onNavigate(target);
    if (!threadId || !tabId) return;
    // For this machine the content has no `deviceId` key at all, rather than one that is null.
    const content = { kind: target.kind, path: target.path, ...(deviceId && { deviceId }) };
    // The tab's title is the last part of the path, or the whole path where that part is empty.
    useStore.getState().navigateSidePanelTab(threadId, tabId, content, basename(target.path) || target.path);
  };
  return (
    <nav
      aria-label="Path"
      className="text-normal text-muted flex min-w-0 flex-1 items-center justify-end overflow-hidden pl-2"
    >
      <span className="flex shrink-0 grow items-center">
        {segments.map(({ name, path: to }, index) => (
          <span key={to} className="flex items-center">
            {(index > 0 || path.startsWith('/')) && <span className="text-faint px-1.5">/</span>}
            {index === segments.length - 1 ? (
              <span className={`font-medium ${missing ? 'text-error-ink line-through' : 'text-highlight'}`}>
                {readableName(name)}
              </span>
            ) : (
              <button
                type="button"
                className="hover:text-highlight"
                onClick={() => navigate({ path: to, kind: 'directory', deviceId })}
              >
                {readableName(name)}
              </button>
            )}
          </span>
        ))}
      </span>
    </nav>
  );
}
