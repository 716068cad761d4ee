/*
 * Draws one filled shape in the text colour.
 */
import { LogoDrawing, type LogoProps } from './logo';

/** A cat's head. */
export function GithubLogo(props: LogoProps) {
  // The eyes are subpaths of the head's own path, and `evenodd` leaves them open instead of
  // filling them.
  return (
    <LogoDrawing fill="currentColor" fillRule="evenodd" stroke="none" {...props}>
      <path d="M4.3 1.8 9 4.9a12 12 0 0 1 6 0l4.7-3.1c1 2.5 1.2 4.9.6 6.9A8.6 8.6 0 0 1 22.5 14c0 5.4-4.6 8.2-10.5 8.2S1.5 19.4 1.5 14a8.6 8.6 0 0 1 2.2-5.3c-.6-2-.4-4.4.6-6.9ZM8 11.5a1.9 2.5 0 1 0 0 5 1.9 2.5 0 0 0 0-5Zm8 0a1.9 2.5 0 1 0 0 5 1.9 2.5 0 0 0 0-5Z" />
    </LogoDrawing>
  );
}
