/*
 * Shows the plug-in pictures one below the other for a fixed set of entries. An entry with the
 * source "custom" gets the server picture with its tool names, and the others get the gallery.
 */
import { CatalogEntrySchema } from '@vorn/gateway-api/integrations';
import { CustomServerDemo } from './custom-server-demo';
import { PluginGallery } from './plugin-gallery';

export const title = 'Plug-ins at work';

export default function DemoSamples() {
  return (
    <>
      {ENTRIES.map((entry) => (
        <div key={entry.slug} className="w-full overflow-hidden pr-6">
          {entry.source === 'custom' ? (
            <CustomServerDemo entry={entry} toolNames={entry.toolNames} />
          ) : (
            <PluginGallery entry={entry} />
          )}
        </div>
      ))}
    </>
  );
}

/**
 * Takes the gateway's snake_case and parses it, so the components receive entries with `toolNames`
 * and defaults like real ones.
 */
const sampleEntry = (slug: string, display_name: string, tool_names: string[] = [], source = 'catalog') =>
  CatalogEntrySchema.parse({
    slug,
    display_name,
    tool_names,
    source,
    description: '',
    category: '',
    storage: 'mcp',
    connected: true,
  });

/**
 * The last entry tries long text: pickRandomTools has no limit on length, so its very long tool
 * name does reach the picture.
 */
const ENTRIES = [
  sampleEntry('github', 'GitHub'),
  sampleEntry('linear', 'Linear'),
  sampleEntry('x', 'X'),
  sampleEntry('google', 'Google', ['search_mail', 'create_calendar_event', 'read_file', 'send_mail']),
  sampleEntry('grafana', 'Grafana', ['query_metrics']),
  sampleEntry('notion', 'Notion'),
  sampleEntry(
    'harbour',
    'Cameras of the harbour office and its three outer piers',
    ['take_a_picture_from_every_camera_on_the_outer_piers', 'zoom'],
    'custom',
  ),
];
