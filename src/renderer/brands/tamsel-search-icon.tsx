import type { ComponentProps } from 'react';

interface TamselSearchIconProps extends ComponentProps<'svg'> {
  size?: number;
  strokeWidth?: number;
}

/** The maker's mark for its own search: a star, drawn like an icon of the outline set. */
export function TamselSearchIcon({ size = 24, strokeWidth = 2, ...drawing }: TamselSearchIconProps) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 90 90"
      fill="none"
      stroke="currentColor"
      strokeWidth={(strokeWidth * 90) / 24}
      strokeLinejoin="round"
      aria-hidden="true"
      {...drawing}
    >
      <path d="M45 0C49 29 61 41 90 45C61 49 49 61 45 90C41 61 29 49 0 45C29 41 41 29 45 0Z" />
    </svg>
  );
}
