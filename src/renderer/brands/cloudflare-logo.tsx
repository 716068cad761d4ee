/*
 * Draws a cloud above a line of wind, once in the text colour and once in two fixed oranges. Both
 * variants use the same path data, so a changed shape shows in each.
 */
import { LogoDrawing, type LogoProps } from './logo';

const CLOUD = 'M6.5 15.5h11a4.5 4.5 0 0 0 .7-8.9 6.5 6.5 0 0 0-12.3-.9A5 5 0 0 0 6.5 15.5Z';
const WIND = 'M3 19.5h11M18 19.5h3';

/** A cloud in the wind. */
export function CloudflareLogo(props: LogoProps) {
  return (
    <LogoDrawing strokeWidth={2} {...props}>
      <path d={CLOUD} fill="currentColor" />
      <path d={WIND} />
    </LogoDrawing>
  );
}

export function CloudflareColorLogo(props: LogoProps) {
  return (
    <LogoDrawing strokeWidth={2} {...props}>
      <path d={CLOUD} fill="#f38020" stroke="#f38020" />
      <path d={WIND} stroke="#faae40" />
    </LogoDrawing>
  );
}
