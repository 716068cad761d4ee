import type { ReactNode } from 'react';
import { Gate, ProductName } from './gate';

interface LockScreenProps {
  title: string;
  /** Shown at the window's lower edge. */
  footer?: ReactNode;
  children: ReactNode;
}

/** Replaces all other screens when the gateway locks the user out. */
export function LockScreen({ title, footer, children }: LockScreenProps) {
  return (
    <Gate>
      <div className="text-small absolute inset-0 flex flex-col items-center justify-center">
        <ProductName />
        <h2 className="text-normal mt-6 font-serif font-light tracking-[0.18em] uppercase">{title}</h2>
        {children}
      </div>
      <footer className="text-small text-faint absolute inset-x-0 bottom-5 flex justify-center gap-2">{footer}</footer>
    </Gate>
  );
}
