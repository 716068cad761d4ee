import { useId, useState } from 'react';
import { isInlineSvg } from '../drawing/draw-svg';
import { useRetryOnReturn } from '../store/gateway/reachability';

/** Returns the first letters of the first two words. */
export function nameInitials(name: string): string {
  return name
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => String.fromCodePoint(word.codePointAt(0) as number).toUpperCase())
    .join('');
}

interface AvatarProps {
  name: string;
  /** Pixels. */
  size?: number;
  /** The picture's address. Initials stand in until it has loaded. */
  picture?: string | null;
}

export const Avatar = ({ name, size = 18, picture }: AvatarProps) => (
  <span
    role="img"
    aria-label={name || 'Unknown'}
    style={{ width: size, height: size, fontSize: Math.max(7, Math.round(size * 0.42)) }}
    className="bg-surface-pressed text-highlight relative inline-flex shrink-0 items-center justify-center overflow-hidden rounded-full leading-none font-medium tracking-[0.02em]"
  >
    {nameInitials(name) || '?'}
    {picture && !isInlineSvg(picture) && <Picture key={picture} address={picture} />}
  </span>
);

function Picture({ address }: { address: string }) {
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  useRetryOnReturn(state === 'failed', () => setState('loading'));
  if (state === 'failed') return null;
  return (
    <img
      src={address}
      alt=""
      loading="lazy"
      onLoad={() => setState('loaded')}
      onError={() => setState('failed')}
      className={`duration-hover absolute inset-0 size-full object-cover transition-opacity ${state === 'loaded' ? '' : 'opacity-0'}`}
    />
  );
}

export function UnassignedAvatar() {
  const clipId = useId();
  return (
    <span
      role="img"
      aria-label="Unassigned"
      // Looks as strong as an avatar's circle. The colour is opaque, since the strokes of the icon overlap.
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
