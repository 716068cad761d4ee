import type { ReactNode } from 'react';

interface DemoTileProps {
  /** Describes the picture to screen readers. */
  label: string;
  bg: string;
  children: ReactNode;
}

/** A picture of results in the style of their service, in front of a landscape. */
export const DemoTile = ({ label, bg, children }: DemoTileProps) => (
  <div
    role="img"
    aria-label={label}
    className="border-line-faint rounded-card text-normal text-primary bg-surface-active pointer-events-none relative flex h-72 w-96 shrink-0 flex-col justify-center overflow-hidden border bg-clip-padding p-5 select-none"
  >
    <img src={bg} alt="" className="absolute inset-0 size-full object-cover" />
    {children}
  </div>
);

export const DemoCard = ({ className = '', children }: { className?: string; children: ReactNode }) => (
  <div
    className={`border-line-faint bg-surface-raised rounded-card relative border bg-clip-padding shadow-[0_12px_34px_rgb(0_0_0/24%)] ${className}`}
  >
    {children}
  </div>
);
