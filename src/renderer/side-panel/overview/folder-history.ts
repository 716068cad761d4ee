import type { OverviewView, TreeRoot } from '../../store/side-panel/side-panel-slice';

type Change = Partial<OverviewView>;

const deviceKey = ({ deviceId }: TreeRoot) => deviceId ?? 'local';

/**
 * Returns what changes in the overview when it goes to a folder, or null if that is on show already. On another device,
 * it goes to the folder that was on show there last.
 */
export function navigateTreeRoot(
  view: OverviewView,
  shown: TreeRoot | null,
  { deviceId, path }: TreeRoot,
): Change | null {
  const isOtherDevice = shown !== null && shown.deviceId !== deviceId;
  const last = isOtherDevice ? view.treeRootByDevice[deviceKey({ deviceId, path })] : undefined;
  const root = { deviceId, path: last ?? path };
  if (shown && !isOtherDevice && shown.path === root.path) return null;
  return {
    treeRoot: root,
    treeBack: shown ? [...view.treeBack, shown] : view.treeBack,
    treeForward: [],
    treeRootByDevice: { ...view.treeRootByDevice, [deviceKey(root)]: root.path },
  };
}

/** Like `navigateTreeRoot`, for a step through the folders that were on show before. */
export function stepTreeRoot(view: OverviewView, shown: TreeRoot | null, direction: 'back' | 'forward'): Change | null {
  const [from, to] =
    direction === 'back' ? (['treeBack', 'treeForward'] as const) : (['treeForward', 'treeBack'] as const);
  const root = view[from].at(-1);
  if (!shown || !root) return null;
  return {
    treeRoot: root,
    [from]: view[from].slice(0, -1),
    [to]: [...view[to], shown],
    treeRootByDevice: { ...view.treeRootByDevice, [deviceKey(root)]: root.path },
  };
}
