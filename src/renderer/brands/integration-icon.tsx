/*
 * Looks up a service by its slug and centres its mark on a tile with rounded corners. A slug
 * without a brand gets the plug on a dark gradient.
 */
import type { CSSProperties } from 'react';
import { BRANDS, colorIntegrationLogoFor, integrationLogoFor } from './integration-brands';
import { McpLogo } from './mcp-logo';
import { squircleClip } from './squircle';

const TILE_GRADIENT = 'linear-gradient(180deg, #2d2e31 0%, #0f1012 100%)';
const TILE_GLYPH = '#f4f5f8';
/** Share of the tile that a mark covers. */
const TARGET_FILL = 0.66;

interface IntegrationIconProps {
  slug: string;
  /** Pixels. */
  size: number;
}

/** A service as an application's icon, with a fine rim. */
export function IntegrationIcon({ slug, size }: IntegrationIconProps) {
  const { tile, fill = 1 } = BRANDS.get(slug) ?? {};
  // The tile's own logo comes first, then the coloured or plain mark, then the plug.
  const Mark = tile?.logo ?? (tile?.color ? colorIntegrationLogoFor : integrationLogoFor)(slug) ?? McpLogo;
  // Two pixels smaller than the outer square, which shows as a rim of one pixel.
  const ground: CSSProperties & { '--color-logo-mono'?: string } = {
    ...square(size - 2),
    background: tile?.background ?? TILE_GRADIENT,
    '--color-logo-mono': tile?.mono,
  };
  // Dividing by `fill` evens out the marks: at size 40, a fill of 1.2 gives 22 pixels, and 0.66
  // gives the full 40.
  return (
    <span style={square(size)} className="bg-foreground/10 flex shrink-0 items-center justify-center">
      <span style={{ ...ground, color: tile ? tile.glyph : TILE_GLYPH }} className="flex items-center justify-center">
        <Mark size={Math.round((size * TARGET_FILL) / fill)} className="shrink-0" />
      </span>
    </span>
  );
}

const square = (size: number) => ({ width: size, height: size, clipPath: squircleClip(size) });
