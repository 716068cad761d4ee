/*
 * Shows the plug-in tiles side by side in their various states, without a store or a gateway. The
 * entries and the failed test go through the gateway's schemas, so the tiles get parsed data as
 * the page does, and a sample that breaks a schema throws when this module loads.
 */
import { CatalogEntrySchema, TestResultSchema } from '@vorn/gateway-api/integrations';
import { CompactTile, CustomServerRow, NewServerTile, PluginTile, TileGrid } from './plugin-tiles';

export const title = 'Plugins';

const entry = (slug: string, display_name: string, description: string, more: object = {}) =>
  CatalogEntrySchema.parse({ slug, display_name, description, category: '', storage: 'mcp', connected: true, ...more });

const slack = entry('slack', 'Slack', 'Read channels, find what was said, answer in your name');
const sentry = entry('sentry', 'Sentry', 'Errors, and the change that brought them');
const cameras = entry('cameras', 'Harbour cameras', '', { source: 'custom', tool_count: 4 });
/**
 * A name of 10,000 letters without a space, to show how a tile copes with text that has no place
 * to break. Neither connected nor tested, it is `unknown` to `describeCustomStatus`.
 */
const longName = entry('long', 'Lighthouse'.repeat(1000), '', { source: 'custom', connected: false });
const refused = TestResultSchema.parse({ connected: false, error: 'The server did not answer within 10 s' });

/**
 * Stands in for the click handlers, so the samples react to nothing.
 */
const ignore = async () => {};

export default function PluginsSamples() {
  return (
    <>
      <div className="grid w-full grid-cols-2 gap-3">
        {(['none', 'checking', 'bad', 'ok'] as const).map((tone) => (
          <PluginTile key={tone} entry={slack} tone={tone} onOpen={ignore} />
        ))}
      </div>
      <div className="w-full">
        <TileGrid
          tiles={[
            <CompactTile key="plugin" entry={sentry} tone="ok" onOpen={ignore} />,
            <CustomServerRow key="ok" entry={cameras} test={undefined} testing={false} onOpen={ignore} />,
            <CustomServerRow key="checking" entry={cameras} test={undefined} testing onOpen={ignore} />,
            <CustomServerRow key="bad" entry={cameras} test={refused} testing={false} onOpen={ignore} />,
            <CustomServerRow key="unknown" entry={longName} test={undefined} testing={false} onOpen={ignore} />,
            <NewServerTile key="new" onClick={ignore} />,
          ]}
        />
      </div>
    </>
  );
}
