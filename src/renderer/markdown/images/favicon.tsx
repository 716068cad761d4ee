export interface SiteIconProps {
  url: string;
  /** Pixels. */
  size?: number;
  /** Of the corners, in pixels. */
  radius?: number;
}

export function Favicon(_: SiteIconProps) {
  return null;
}
