/*
 * Draws a gallery of tool rows from made-up calls, one ToolRow for each step. The steps cover
 * notes, then files, connectors and waiting, then the web, with finished, running and failed calls
 * mixed. The contexts around the rows supply what a transcript otherwise would.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { ToolRow } from '../conversation/rows/tool-row';
import { sampleOpeners, sampleSources } from '../markdown/sample-sources';
import { FileLinkContext } from '../store/file-link';
import { MarkdownSourcesContext } from '../store/markdown-context';
import { failed, running, SampleToolScope, sampleCall } from './sample-tool-scope';

export const title = 'Tool lines';

/**
 * Spread into a call's other fields, this marks it as having no device to name.
 */
const nowhere = { target: null };
/**
 * The const assertion keeps 'transfer' as a literal type, which a plain object would widen to
 * string.
 */
const betweenDevices = {
  target: { type: 'transfer', source_device_id: 'server', destination_device_id: 'laptop' },
} as const;
/**
 * The search sample lists this same result four times, so its entries share one address and a list
 * cannot tell them apart by that.
 */
const law = {
  title: 'Passenger rights at sea',
  url: 'https://harbour-law.example/rights',
  highlights: ['Whoever is turned away at the gangway may choose between the next sailing and the full fare.'],
  image: null,
};
/**
 * Stands for a page that could not be fetched: it has an error and neither title nor snippet,
 * leaving its address as the only name.
 */
const forum = {
  ...{ cite_id: undefined, title: '', url: 'https://ferry-forum.example/t/4411', snippet: '' },
  ...{ image: null, error: 'This page is gone.' },
};

/** The tool calls of each step of the agent. */
const STEPS: readonly (readonly ToolCallInfo[])[] = [
  [
    sampleCall('grep', { path: 'memory://', pattern: 'refund*' }),
    sampleCall('read_file', { path: 'memory://ferry/refunds.md' }),
    sampleCall('edit_file', { path: 'memory://ferry/booked-twice.md' }, running),
  ],
  [
    sampleCall('read_file', { path: 'boarding-list.pdf' }),
    sampleCall('copy_file', { source: '/srv/sunday.csv', destination: '~/sunday.csv' }, betweenDevices),
    sampleCall('delete_file', { path: '/srv/exports/2026-05/everything-that-was-booked-last-summer.csv' }, failed),
    sampleCall('create_blob', { path: 'booked-twice.csv', blob_id: 'b1' }),
    sampleCall('mcp_linear_create_issue', {}, nowhere),
    sampleCall('sleep', { duration_seconds: 300 }, { ...nowhere, dispatchedAt: null }),
    sampleCall('mcp_github_add_comment', {}, { ...running, ...nowhere }),
    sampleCall('wait_for_device', { device: 'laptop' }, { ...running, ...nowhere }),
  ],
  [
    sampleCall('web_search', {}, failed),
    sampleCall('list_files', { path: '/srv' }),
    sampleCall(
      'web_search',
      {},
      { resultMetadata: { type: 'web_search', query: 'booked seat denied', results: [law, law, law, law] } },
    ),
    sampleCall('web_fetch', {}, { resultMetadata: { type: 'web_fetch', pages: [forum] } }),
  ],
];

/**
 * Each step is keyed by its first call's toolUseId, so a step needs at least one call, and those
 * ids must differ between steps. A row that calls useToolScope throws when no ToolScopeContext
 * surrounds it.
 */
export default function ToolLineSamples() {
  return (
    <MarkdownSourcesContext value={sampleSources}>
      <FileLinkContext value={sampleOpeners}>
        <SampleToolScope>
          {STEPS.map((calls) => (
            <div key={calls[0]?.toolUseId} className="w-full">
              <ToolRow toolCalls={calls} collapsed={false} skipEntrance />
            </div>
          ))}
        </SampleToolScope>
      </FileLinkContext>
    </MarkdownSourcesContext>
  );
}
