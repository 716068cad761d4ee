import { CloudflareColorLogo, CloudflareLogo } from './cloudflare-logo';
import { GithubLogo } from './github-logo';
import { GoogleColorLogo, GoogleLogo } from './google-logo';
import { GrafanaColorLogo, GrafanaLogo } from './grafana-logo';
import { GranolaLogo } from './granola-logo';
import { LinearColorLogo, LinearIconLogo, LinearLogo } from './linear-logo';
import type { Logo } from './logo';
import { MagicPatternsColorLogo, MagicPatternsLogo } from './magic-patterns-logo';
import { NotionLogo } from './notion-logo';
import { PosthogColorLogo, PosthogLogo } from './posthog-logo';
import { SentryLogo } from './sentry-logo';
import { SlackColorLogo, SlackLogo } from './slack-logo';
import { StripeLogo } from './stripe-logo';
import { TamselMark } from './tamsel-logo';
import { XLogo } from './x-logo';

/** How a service looks as an application's icon. */
export interface BrandTile {
  background: string;
  /** Draws the mark in this single colour. */
  glyph?: string;
  /** Shows the mark in its own colours instead. */
  color?: boolean;
  /** Shown instead of both. */
  logo?: Logo;
  /** The value of `--color-logo-mono` on the tile, whose background is the same in both colour schemes. */
  mono?: string;
}

interface IntegrationBrand {
  /** The mark in the text colour. */
  logo: Logo;
  colorLogo?: Logo;
  /** The colour of `logo` where it stands in for a missing `colorLogo`. */
  brandFill?: string;
  /** Scales `logo` where it stands in for a missing `colorLogo`. */
  scale?: number;
  /** The share of its square that the mark covers. Tiles scale marks by it, so that all look equally large. */
  fill?: number;
  tile?: BrandTile;
}

const LOGO_MONO = 'var(--color-logo-mono)';
const LIGHT_TILE = '#ffffff';

const google: IntegrationBrand = {
  logo: GoogleLogo,
  colorLogo: GoogleColorLogo,
  fill: 0.917,
  tile: { background: LIGHT_TILE, color: true },
};

const cloudflare: IntegrationBrand = {
  logo: CloudflareLogo,
  colorLogo: CloudflareColorLogo,
  fill: 0.998,
  tile: { background: LIGHT_TILE, color: true },
};

/** The look of each service, by the slug under which the gateway knows the service. */
export const BRANDS: ReadonlyMap<string, IntegrationBrand> = new Map<string, IntegrationBrand>([
  [
    'x',
    { logo: XLogo, brandFill: LOGO_MONO, scale: 0.82, fill: 1.2, tile: { background: '#000000', glyph: '#ffffff' } },
  ],
  ['github', { logo: GithubLogo, brandFill: LOGO_MONO, tile: { background: LIGHT_TILE, glyph: '#000000' } }],
  ['notion', { logo: NotionLogo, brandFill: LOGO_MONO, tile: { background: LIGHT_TILE, glyph: '#000000' } }],
  ['slack', { logo: SlackLogo, colorLogo: SlackColorLogo, fill: 0.99, tile: { background: LIGHT_TILE, color: true } }],
  ['google', google],
  ['google-mcp', google],
  [
    'linear',
    {
      logo: LinearLogo,
      colorLogo: LinearColorLogo,
      fill: 0.66,
      tile: { background: '#1b1c1e', logo: LinearIconLogo },
    },
  ],
  [
    'stripe',
    {
      logo: StripeLogo,
      brandFill: '#635bff',
      scale: 0.9,
      fill: 1.2,
      tile: { background: '#4f3bf4', glyph: '#ffffff' },
    },
  ],
  [
    'sentry',
    {
      logo: SentryLogo,
      brandFill: LOGO_MONO,
      scale: 0.95,
      fill: 1.2,
      tile: { background: 'linear-gradient(225deg, #6a2e8e 0%, #2e1a47 100%)', glyph: '#ffffff' },
    },
  ],
  [
    'magic-patterns',
    {
      logo: MagicPatternsLogo,
      colorLogo: MagicPatternsColorLogo,
      fill: 0.95,
      tile: { background: '#001617', color: true },
    },
  ],
  [
    'granola',
    { logo: GranolaLogo, brandFill: '#b5c832', fill: 0.992, tile: { background: '#b5c25b', glyph: '#1a1a1a' } },
  ],
  [
    'grafana',
    { logo: GrafanaLogo, colorLogo: GrafanaColorLogo, fill: 0.994, tile: { background: LIGHT_TILE, color: true } },
  ],
  [
    'posthog',
    {
      logo: PosthogLogo,
      colorLogo: PosthogColorLogo,
      tile: { background: LIGHT_TILE, color: true, mono: '#151515' },
    },
  ],
  ['cloudflare-workers', cloudflare],
  ['cloudflare-observability', cloudflare],
  ['vorn', { logo: TamselMark }],
]);

/** The mark in the text colour; undefined for a service without one. */
export const integrationLogoFor = (slug: string): Logo | undefined => BRANDS.get(slug)?.logo;

/** The mark in its colours. */
export const colorIntegrationLogoFor = (slug: string): Logo | undefined => colorLogos.get(slug);

const colorLogos = new Map([...BRANDS].map(([slug, brand]) => [slug, brand.colorLogo ?? tinted(brand)]));

function tinted({ logo: Mark, brandFill, scale = 1 }: IntegrationBrand): Logo {
  if (!brandFill && scale === 1) return Mark;
  return ({ size = 16, style, ...look }) => (
    <Mark size={size * scale} style={{ ...style, color: brandFill ?? style?.color }} {...look} />
  );
}
