import type { ReactNode } from 'react';

const VIEWBOX = 16;
const CENTER = 8;
const RADIUS = 6.5;
const RADIUS_OUTLINE = 5.75;
const RADIUS_PIE = 4;
const STROKE = 1.5;
const DASH = 0.18;

interface GlyphProps {
  /** Pixels. */
  size?: number;
  className?: string;
}

function Glyph({ size = 14, className, children }: GlyphProps & { children: ReactNode }) {
  return (
    <svg
      width={size}
      height={size}
      viewBox={`0 0 ${VIEWBOX} ${VIEWBOX}`}
      fill="none"
      strokeLinecap="round"
      strokeLinejoin="round"
      className={className}
      aria-hidden="true"
    >
      {children}
    </svg>
  );
}

const Disc = () => <circle cx={CENTER} cy={CENTER} r={RADIUS} fill="currentColor" />;

const Ring = ({ dashes }: { dashes?: string }) => (
  <circle
    cx={CENTER}
    cy={CENTER}
    r={RADIUS_OUTLINE}
    stroke="currentColor"
    strokeWidth={STROKE}
    strokeDasharray={dashes}
  />
);

export const StatusTodo = (props: GlyphProps) => (
  <Glyph {...props}>
    <Ring />
  </Glyph>
);

export function DashedCircleSvg({ totalSegments = 10, ...props }: GlyphProps & { totalSegments?: number }) {
  const segment = (2 * Math.PI * RADIUS_OUTLINE) / totalSegments;
  return (
    <Glyph {...props}>
      <Ring dashes={`${segment * DASH} ${segment * (1 - DASH)}`} />
    </Glyph>
  );
}

export const StatusBacklog = (props: GlyphProps) => <DashedCircleSvg totalSegments={13} {...props} />;

export const StatusInProgress = ({ percentage = 50, ...props }: GlyphProps & { percentage?: number }) => (
  <Glyph {...props}>
    <Ring />
    {percentage > 0 && <path d={piePath(percentage)} fill="currentColor" />}
  </Glyph>
);

/** Returns the outline of a pie that is filled clockwise from the top. */
export function piePath(percentage: number): string {
  const top = CENTER - RADIUS_PIE;
  if (percentage >= 100) {
    return `M${CENTER} ${top} A${RADIUS_PIE} ${RADIUS_PIE} 0 1 1 ${CENTER - 0.01} ${top} Z`;
  }
  const angle = (percentage / 100) * 2 * Math.PI;
  const x = CENTER + RADIUS_PIE * Math.sin(angle);
  const y = CENTER - RADIUS_PIE * Math.cos(angle);
  return `M${CENTER} ${CENTER} V${top} A${RADIUS_PIE} ${RADIUS_PIE} 0 ${percentage > 50 ? 1 : 0} 1 ${x} ${y} Z`;
}

export const StatusCompleted = (props: GlyphProps) => (
  <Glyph {...props}>
    <Disc />
    <path d="M5 8.2 L7 10.2 L11 5.8" strokeWidth={STROKE} className="stroke-surface-card" />
  </Glyph>
);

export const StatusCanceled = (props: GlyphProps) => (
  <Glyph {...props}>
    <Disc />
    <path d="M5.5 5.5 L10.5 10.5 M10.5 5.5 L5.5 10.5" strokeWidth={STROKE} className="stroke-surface-card" />
  </Glyph>
);

export const StatusDuplicate = (props: GlyphProps) => (
  <Glyph {...props}>
    <Disc />
    <path d="M5.4 7.5 L8.9 5.5 M7.1 10.5 L10.6 8.5" strokeWidth={1.6} className="stroke-surface-page" />
  </Glyph>
);

export const StatusTriage = (props: GlyphProps) => (
  <Glyph {...props}>
    <Disc />
    <path
      d="M3.7 8 L6.6 5.5 V10.5 Z M12.3 8 L9.4 5.5 V10.5 Z M6.6 7.35 H9.4 V8.65 H6.6 Z"
      strokeWidth={0.8}
      className="fill-surface-card stroke-surface-card [paint-order:stroke]"
    />
  </Glyph>
);

type StatusGlyph = (props: GlyphProps) => ReactNode;

const InReview: StatusGlyph = (props) => <StatusInProgress percentage={75} {...props} />;
const Started: StatusGlyph = (props) => <StatusInProgress percentage={45} {...props} />;

interface StatusLook {
  Icon: StatusGlyph;
  color: string;
}

const TODO: StatusLook = { Icon: StatusTodo, color: '#94928E' };

/** By type of state. Started work is missing here, since its look also depends on the state's name. */
const STATUS_LOOKS: ReadonlyMap<string | null | undefined, StatusLook> = new Map([
  ['triage', { Icon: StatusTriage, color: '#F2783E' }],
  ['backlog', { Icon: StatusBacklog, color: '#94928E' }],
  ['unstarted', TODO],
  ['completed', { Icon: StatusCompleted, color: '#5E6AD2' }],
  ['canceled', { Icon: StatusCanceled, color: '#7A8499' }],
  ['duplicate', { Icon: StatusDuplicate, color: '#7A8499' }],
]);

export function statusIconFor(
  statusType: string | null | undefined,
  statusName: string | null | undefined,
): StatusLook {
  if (statusType !== 'started') return STATUS_LOOKS.get(statusType) ?? TODO;
  return /^(?:in )?review$/i.test(statusName ?? '')
    ? { Icon: InReview, color: '#3FB94A' }
    : { Icon: Started, color: '#F0B916' };
}

interface StatusIconProps {
  statusType: string | null | undefined;
  statusName: string | null | undefined;
}

export function StatusIcon({ statusType, statusName }: StatusIconProps) {
  const { Icon, color } = statusIconFor(statusType, statusName);
  return (
    <span style={{ color }} className="inline-flex size-4 shrink-0 items-center justify-center">
      <Icon />
    </span>
  );
}

const BARS = [
  { x: 2, height: 4.5 },
  { x: 6, height: 7.5 },
  { x: 10, height: 10.5 },
];
const BARS_BOTTOM = 12.25;
const URGENT = 1;
const NO_PRIORITY = 0;
const FILLED_BARS: ReadonlyMap<number, number> = new Map([
  [2, 3],
  [3, 2],
  [4, 1],
]);

/** Linear counts priorities from 1, urgent, to 4, low; 0 is none. */
export function PriorityBarsIcon({ value, size = 14 }: { value: number; size?: number }) {
  return (
    <svg width={size} height={size} viewBox="0 0 14 14" fill="currentColor" strokeLinecap="round" aria-hidden="true">
      {value === URGENT ? (
        <>
          <rect x={0.75} y={0.75} width={12.5} height={12.5} rx={2.05} />
          <path d="M7 4.25 V7.55" strokeWidth={1.75} className="stroke-surface-card" />
          <circle cx={7} cy={10.4} r={1} className="fill-surface-card" />
        </>
      ) : value === NO_PRIORITY ? (
        <path d="M2 7 H4 M6 7 H8 M10 7 H12" stroke="currentColor" strokeWidth={1.5} />
      ) : (
        BARS.map(({ x, height }, place) => (
          <rect
            key={x}
            x={x}
            y={BARS_BOTTOM - height}
            width={2.5}
            height={height}
            rx={0.85}
            opacity={place < (FILLED_BARS.get(value) ?? 0) ? 1 : 0.25}
          />
        ))
      )}
    </svg>
  );
}
