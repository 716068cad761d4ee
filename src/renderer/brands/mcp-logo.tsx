import { LogoDrawing, type LogoProps } from './logo';

/** A plug, for any service without a mark of its own. */
export function McpLogo(props: LogoProps) {
  return (
    <LogoDrawing strokeWidth={2.2} {...props}>
      <path d="M8 2v5M16 2v5M4.5 7.5h15v3a7.5 7.5 0 0 1-15 0ZM12 18.5V22" />
    </LogoDrawing>
  );
}
