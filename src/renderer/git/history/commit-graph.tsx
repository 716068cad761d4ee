import type { GitLogCommit, GitLogPage } from '@vorn/toolbox-protocol/operations/git-log-page';

// The lanes beside a list of commits, newest first: which of them pass each row, and how the row draws them.

type Tip = NonNullable<GitLogPage['tips']>[number];
type Ref = GitLogCommit['refs'][number];

/** The branches from which the device has read the history. */
export interface TipRoles {
  /** The branch that is checked out, or "HEAD" without one. */
  current?: Tip;
  /** The upstream of the current branch. */
  remote?: Tip;
  /** The default branch of the remote. */
  base?: Tip;
}

interface Swimlane {
  /** The commit that the lane leads to. */
  id: string;
  color: string;
}

export interface GraphRef extends Ref {
  /** Absent unless the history was read from this ref. */
  color?: string;
}

export interface GraphViewModel {
  commit: GitLogCommit;
  kind: 'HEAD' | 'node';
  /** The lanes that come in from the row above, and those that go on to the row below. */
  inputSwimlanes: readonly Swimlane[];
  outputSwimlanes: readonly Swimlane[];
  /** The refs from which the history was read come first. */
  references: readonly GraphRef[];
}

const REF_COLOR = 'var(--scm-graph-ref)';
const REMOTE_REF_COLOR = 'var(--scm-graph-remote-ref)';
export const BASE_REF_COLOR = 'var(--scm-graph-base-ref)';
/** Limits the lanes side by side, which cover a wide panel. A single commit can have any number of parents. */
const MAX_LANES = 200;
const COLOR_ROTATION = [1, 2, 3, 4, 5].map((number) => `var(--scm-graph-${number})`);

export function assignTipRoles(tips: readonly Tip[] | null): TipRoles {
  const [current, second, third] = tips ?? [];
  if (!current || !second) return { current };
  if (third) return { current, remote: second, base: third };
  return second.name.endsWith(`/${current.name}`) ? { current, remote: second } : { current, base: second };
}

function compareRefs(roles: TipRoles, a: Ref, b: Ref): number {
  const rank = ({ name }: Ref) => {
    const at = [roles.current, roles.remote, roles.base].findIndex((tip) => tip?.name === name);
    return at < 0 ? 3 : at;
  };
  return rank(a) - rank(b);
}

export function toGraphViewModels(commits: readonly GitLogCommit[], roles: TipRoles): GraphViewModel[] {
  const colorMap = new Map<string, string>();
  if (roles.current) colorMap.set(roles.current.name, REF_COLOR);
  if (roles.remote) colorMap.set(roles.remote.name, REMOTE_REF_COLOR);
  if (roles.base) colorMap.set(roles.base.name, BASE_REF_COLOR);
  /** Returns the colour of a commit that has one of the coloured refs. */
  const getLabelColor = ({ refs }: GitLogCommit) =>
    refs.length === 0 ? undefined : refs.map(({ name }) => colorMap.get(name)).find(Boolean);
  const labelColors = new Map<string, string>();
  for (const commit of commits) {
    const color = getLabelColor(commit);
    if (color) labelColors.set(commit.oid, color);
  }
  const describeRefs = (refs: readonly Ref[]) =>
    refs.map((ref) => ({ ...ref, color: colorMap.get(ref.name) })).sort((a, b) => compareRefs(roles, a, b));
  let turn = 0;
  const nextColor = () => COLOR_ROTATION[turn++ % COLOR_ROTATION.length] as string;

  let lanes: readonly Swimlane[] = [];
  const rows: GraphViewModel[] = [];
  for (const commit of commits) {
    const { oid, parents, refs } = commit;
    const inputSwimlanes = lanes;
    const outputSwimlanes: Swimlane[] = [];
    /** Other lanes that lead to this commit end in the first one. */
    let isEntered = false;
    for (const lane of inputSwimlanes) {
      if (lane.id !== oid) outputSwimlanes.push(lane);
      else if (!isEntered) {
        isEntered = true;
        if (parents[0]) outputSwimlanes.push({ id: parents[0], color: getLabelColor(commit) ?? lane.color });
      }
    }
    for (const id of parents) {
      if (outputSwimlanes.length >= MAX_LANES) break;
      if (id !== parents[0]) outputSwimlanes.push({ id, color: labelColors.get(id) ?? nextColor() });
      else if (!isEntered) outputSwimlanes.push({ id, color: getLabelColor(commit) ?? nextColor() });
    }
    lanes = outputSwimlanes;
    rows.push({
      commit,
      kind: oid === roles.current?.oid ? 'HEAD' : 'node',
      inputSwimlanes,
      outputSwimlanes,
      references: refs.length === 0 ? refs : describeRefs(refs),
    });
  }
  return rows;
}

export const SWIMLANE_HEIGHT = 22;
const SWIMLANE_WIDTH = 11;
const SWIMLANE_CURVE_RADIUS = 5;
const CIRCLE_RADIUS = 4;
const CIRCLE_STROKE_WIDTH = 2;

const MIDDLE = SWIMLANE_HEIGHT / 2;

/** In pixels. */
interface RowGeometry {
  width: number;
  paths: { d: string; color: string }[];
  /** A circle without a fill is cut out of the ones before it. */
  circles: { cx: number; cy: number; r: number; strokeWidth: number; fill?: string }[];
}

export function renderRowGeometry({ commit, kind, inputSwimlanes, outputSwimlanes }: GraphViewModel): RowGeometry {
  const { oid, parents } = commit;
  const hasParent = parents.length > 0;
  const entry = inputSwimlanes.findIndex(({ id }) => id === oid);
  /** The lane of the commit's dot. If no lane leads to the commit, the dot stands to the right of all lanes. */
  const own = entry < 0 ? inputSwimlanes.length : entry;
  const x = laneX(own);
  // Below a commit without parents, the next lane takes its place.
  const color = (hasParent ? outputSwimlanes : inputSwimlanes)[own]?.color ?? REF_COLOR;

  const paths: RowGeometry['paths'] = [];
  let output = 0;
  inputSwimlanes.forEach((lane, input) => {
    if (lane.id !== oid) {
      paths.push({ d: passingLane(laneX(input), laneX(output)), color: lane.color });
      output++;
    } else if (input === own) {
      if (hasParent) output++;
    } else {
      paths.push({ d: `M${laneX(input)} 0${quarter(laneX(input - 1), MIDDLE)}H${x}`, color: lane.color });
    }
  });
  for (const parent of parents.slice(1)) {
    const lane = outputSwimlanes.findLastIndex(({ id }) => id === parent);
    if (lane < 0) continue; // there was no room for it
    const bend = laneX(lane - 1);
    const d = `M${x} ${MIDDLE}H${bend}${quarter(laneX(lane), SWIMLANE_HEIGHT)}`;
    paths.push({ d, color: outputSwimlanes[lane]?.color ?? color });
  }
  if (entry >= 0) paths.push({ d: `M${x} 0V${MIDDLE}`, color: inputSwimlanes[entry]?.color ?? color });
  if (hasParent) paths.push({ d: `M${x} ${MIDDLE}V${SWIMLANE_HEIGHT}`, color });

  const circle = (r: number, fill?: string, strokeWidth = CIRCLE_STROKE_WIDTH) => ({
    ...{ cx: x, cy: MIDDLE, r, strokeWidth, fill },
  });
  const circles =
    kind === 'HEAD'
      ? [circle(CIRCLE_RADIUS + 3, color), circle(2, undefined, 4)]
      : parents.length > 1
        ? [circle(CIRCLE_RADIUS + 2, color), circle(CIRCLE_RADIUS - 1, color)]
        : [circle(CIRCLE_RADIUS + 1, color)];
  const lanes = Math.max(inputSwimlanes.length, outputSwimlanes.length, own + 1);
  return { width: laneX(lanes), paths, circles };
}

const laneX = (lane: number) => SWIMLANE_WIDTH * (lane + 1);

/** Returns the path of a lane that passes by: straight down, or to the left if a lane beside it has ended. */
function passingLane(top: number, bottom: number): string {
  if (top === bottom) return `M${top} 0V${SWIMLANE_HEIGHT}`;
  const radius = SWIMLANE_CURVE_RADIUS;
  const down = `M${top} 0V${MIDDLE - radius}${quarter(top - radius, MIDDLE, radius)}`;
  return `${down}H${bottom + radius}A${radius} ${radius} 0 0 0 ${bottom} ${MIDDLE + radius}V${SWIMLANE_HEIGHT}`;
}

/** A quarter of a circle, clockwise. */
const quarter = (x: number, y: number, radius = SWIMLANE_WIDTH) => `A${radius} ${radius} 0 0 1 ${x} ${y}`;

/** The colour behind a row, for the gaps around dots and the letters on chips. A row under the pointer sets its own. */
export const ROW_SURFACE = 'var(--gg-row-surface, var(--color-popover-bg))';

/** The lanes of a row, and the dot of its commit. */
export function RailCell({ viewModel }: { viewModel: GraphViewModel }) {
  const { width, paths, circles } = renderRowGeometry(viewModel);
  return (
    <svg width={width} height={SWIMLANE_HEIGHT} fill="none" aria-hidden="true" className="shrink-0">
      {paths.map(({ d, color }) => (
        <path key={d + color} d={d} stroke={color} strokeLinecap="round" />
      ))}
      {circles.map(({ fill = ROW_SURFACE, ...circle }) => (
        <circle key={circle.r} {...circle} fill={fill} stroke={ROW_SURFACE} />
      ))}
    </svg>
  );
}
