import { Line } from '../gallery/line';
import { GmailLogo } from './gmail-logo';
import { BRANDS, colorIntegrationLogoFor, integrationLogoFor } from './integration-brands';
import { IntegrationIcon } from './integration-icon';
import { McpLogo } from './mcp-logo';
import { ModelBrandIcon } from './model-brand-icon';
import { MODEL_BRANDS } from './model-brands';
import { TamselLogo } from './tamsel-logo';

export const title = 'Marks of services';

const slugs = [...BRANDS.keys()];
const marks = slugs.map((slug) => [slug, integrationLogoFor(slug) ?? McpLogo] as const);
const colorMarks = slugs.map((slug) => [slug, colorIntegrationLogoFor(slug) ?? McpLogo] as const);

export default function BrandSamples() {
  return (
    <>
      {[marks, colorMarks].map((row, index) => (
        <Line key={index === 0 ? 'plain' : 'coloured'}>
          {row.map(([slug, Mark]) => (
            <Mark key={slug} />
          ))}
        </Line>
      ))}
      <Line>
        {colorMarks.map(([slug, Mark]) => (
          <Mark key={slug} size={32} />
        ))}
      </Line>
      <Line>
        <GmailLogo />
        <McpLogo />
        <TamselLogo size={48} />
      </Line>
      <Line label="models">
        {MODEL_BRANDS.map((brand) => (
          <ModelBrandIcon key={brand} brand={brand} />
        ))}
      </Line>
      <Line>
        {[...slugs, 'unknown'].map((slug) => (
          <IntegrationIcon key={slug} slug={slug} size={44} />
        ))}
      </Line>
    </>
  );
}
