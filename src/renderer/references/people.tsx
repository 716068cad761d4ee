import { useId } from 'react';

/** Of the first two words. */
export function nameInitials(name: string): string {
  return name
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => String.fromCodePoint(word.codePointAt(0) as number).toUpperCase())
    .join('');
}

export const Avatar = ({ name }: { name: string }) => (
  <span
    role="img"
    aria-label={name || 'Unknown'}
    className="bg-surface-pressed text-highlight inline-flex size-4.5 shrink-0 items-center justify-center rounded-full text-[8px] leading-none font-medium tracking-[0.02em]"
  >
    {nameInitials(name) || '?'}
  </span>
);

export function UnassignedAvatar() {
  const clipId = useId();
  return (
    <span
      role="img"
      aria-label="Unassigned"
      // As strong as the circle of an avatar, but solid: the strokes overlap.
      className="inline-flex size-4.5 shrink-0 items-center justify-center text-[color-mix(in_srgb,var(--color-foreground)_30%,var(--color-popover-bg))]"
    >
      <svg
        width={15}
        height={15}
        viewBox="0 0 18 18"
        fill="none"
        stroke="currentColor"
        strokeWidth={1.75}
        strokeLinecap="round"
        aria-hidden="true"
      >
        <clipPath id={clipId}>
          <circle cx={9} cy={9} r={7.5} />
        </clipPath>
        <path d="M2.318 12.404 A7.5 7.5 0 1 1 15.682 12.404" strokeDasharray="1.4 4.008" strokeDashoffset={-3.8} />
        <path d="M2.318 12.404 A7.5 7.5 0 0 0 15.682 12.404" />
        <circle cx={9} cy={7.9} r={2.95} fill="currentColor" stroke="none" />
        <ellipse cx={9} cy={14.5} rx={5.2} ry={2.4} clipPath={`url(#${clipId})`} />
      </svg>
    </span>
  );
}

export const LabelPill = ({ name }: { name: string }) => (
  <span className="border-line text-small text-muted max-w-32 shrink-0 truncate rounded-full border px-2">{name}</span>
);
