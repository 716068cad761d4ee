/*
 * Chooses the pictures for a service by its slug. Three services have cards of their own, which
 * scroll in a rail, and the rest share one picture built from the entry's name and tools. The
 * landscape is looked up once, so the cards of a service have the same background.
 */
import type { CatalogEntry } from '@vorn/gateway-api/integrations';
import { ScrollRail } from '../scroll-rail';
import { GITHUB_DEMO_CARDS, GitHubPluginDemo } from './github-demo';
import { backgroundForSlug, backgroundPositionFor } from './landscapes';
import { LINEAR_DEMO_CARDS, LinearPluginDemo } from './linear-demo';
import { PluginToolUseDemo } from './plugin-tool-use-demo';
import { X_DEMO_CARDS, XPluginDemo } from './x-demo';

/** What the agent does with a service of the catalog, in pictures. */
export function PluginGallery({ entry }: { entry: CatalogEntry }) {
  const bg = backgroundForSlug(entry.slug);
  switch (entry.slug) {
    case 'x':
      return (
        <ScrollRail>
          {X_DEMO_CARDS.map((card) => (
            <XPluginDemo key={card} card={card} bg={bg} />
          ))}
        </ScrollRail>
      );
    case 'linear':
      return (
        <ScrollRail>
          {LINEAR_DEMO_CARDS.map((card) => (
            <LinearPluginDemo key={card} card={card} bg={bg} />
          ))}
        </ScrollRail>
      );
    case 'github':
      return (
        <ScrollRail>
          {GITHUB_DEMO_CARDS.map((card) => (
            <GitHubPluginDemo key={card} card={card} bg={bg} />
          ))}
        </ScrollRail>
      );
    // Only this picture is given a position for its landscape, because it draws the image itself.
    default:
      return <PluginToolUseDemo entry={entry} bg={bg} backgroundPosition={backgroundPositionFor(bg)} />;
  }
}
