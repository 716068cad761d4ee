import { type GraphViewModel, renderRowGeometry, SWIMLANE_HEIGHT } from './commit-graph';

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
