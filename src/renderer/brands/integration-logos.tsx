import { BRANDS, type IntegrationBrand } from './brands';
import type { Logo } from './logo';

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
