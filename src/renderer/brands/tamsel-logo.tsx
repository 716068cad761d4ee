import { LogoDrawing, type LogoProps } from './logo';

const BIRD = 'M4 44V21C4 11.6 11.6 4 21 4h9.5c2.6 0 5 1.2 6.6 3.2L46 18.5l-8 1.7V27c0 9.4-7.6 17-17 17H4Z';
const EYE = 'M30.5 10.4a2.6 2.6 0 1 0 0 5.2 2.6 2.6 0 0 0 0-5.2Z';
const WING = 'M13 35.5c9 0 15.5-4.8 15.5-12.5';

/** The maker's mark, always in the text colour. */
export function TamselMark({ size, className }: Omit<LogoProps, 'style'>) {
  return (
    <LogoDrawing
      size={size}
      className={className}
      viewBox="0 0 48 48"
      fill="currentColor"
      fillRule="evenodd"
      stroke="none"
    >
      <path d={BIRD + EYE} />
    </LogoDrawing>
  );
}

/** The maker's mark with its wing, in the colours of the light or dark scheme. */
export function TamselLogo({ size, className }: Omit<LogoProps, 'style'>) {
  return (
    <LogoDrawing size={size} className={className} viewBox="0 0 48 48" stroke="none">
      <path d={BIRD} fill="var(--color-logo-block)" />
      <path d={WING} stroke="var(--color-logo-loop)" />
      <path d={EYE} fill="var(--color-logo-hole)" />
    </LogoDrawing>
  );
}
