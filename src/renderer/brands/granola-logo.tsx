import { LogoDrawing, type LogoProps } from './logo';

/** A bowl, and what falls into it. */
export function GranolaLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props}>
      <path d="M3 13h18a9 8.5 0 0 1-18 0Z" fill="currentColor" />
      <path d="M7 7.5l.5.5M12 3.5v.7M17 7.5l-.5.5" strokeWidth={3.6} />
    </LogoDrawing>
  );
}
