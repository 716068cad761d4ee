import type { ComponentProps, ReactNode } from 'react';

/** Fills the window while nobody can work in it. Dark in both colour schemes. */
export function Gate({ children }: { children: ReactNode }) {
  return <main className="dark bg-brand-ink text-brand-offwhite absolute inset-0 overflow-clip">{children}</main>;
}

export function ProductName() {
  return (
    <h1 className="text-wordmark font-serif font-extralight">
      {/* Slightly more space, since "rn" looks like "m". */}
      vo<span className="tracking-[0.035em]">r</span>n
    </h1>
  );
}

/** The main button of a gate screen. */
export function GateButton({ className = '', children, ...rest }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      {...rest}
      className={`group bg-accent text-on-accent text-normal flex h-10 items-center gap-2 px-5 font-serif font-light tracking-widest uppercase transition-[filter] duration-200 enabled:hover:brightness-95 disabled:cursor-progress disabled:opacity-70 ${className}`}
    >
      {children}
    </button>
  );
}

/** A less important action beside the main button. */
export function GateLink({ className = '', ...rest }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      {...rest}
      className={`text-small duration-hover enabled:hover:text-highlight transition-[color,opacity] ${className}`}
    />
  );
}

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
