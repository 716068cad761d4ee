import { LogoDrawing, type LogoProps } from './logo';

/** An N on a page. */
export function NotionLogo(props: LogoProps) {
  return (
    <LogoDrawing strokeWidth={2.2} {...props}>
      <path d="M3.5 2.5h17v19h-17ZM8.5 16.5v-9l7 9v-9" />
    </LogoDrawing>
  );
}
