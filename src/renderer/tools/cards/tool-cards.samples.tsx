/*
 * Lists sample calls and draws a card for each, so that the states of a card can be seen side by
 * side: finished, running, pending, failed and cancelled. The calls are fixed data made by
 * `sampleCall`, whose last argument overrides parts of the call. SampleCard looks up descriptor
 * and renderer as the app does, but leaves out the jobs.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { describe } from '../describe-tool';
import { SampleToolScope, sampleCall } from '../sample-tool-scope';
import { importantRenderer } from './important-renderers';
import { ImportantToolCard } from './important-tool-card';

export const title = 'Tool cards';

/**
 * The edit sample derives its new text from this one with two replacements, each of which changes
 * the first match only. The fare becomes `booking.fare + booking.extras` and the result `fare *
 * 0.25`, so two of the four lines differ. If the wording here changes, the searched texts `.fare`
 * and `fare :` must still occur.
 */
const OWED = `export function owed(booking: Booking, sailing: Sailing) {
  const fare = booking.fare;
  return sailing.wait > 60 ? fare : 0;
}`;
const LETTER = `# To everyone who was booked twice on Sunday

You had a seat, and somebody else had it too. That was our mistake.`;

const onServer = { target: { type: 'single', device_id: 'server' } } as const;
const failed = { outcome: 'error', isError: true } as const;

/**
 * Some samples are uneven on purpose of their state: the first has two questions but one answer,
 * and the failed command reports far more bytes than its `stdout` holds, as truncated output does.
 */
const CALLS: readonly ToolCallInfo[] = [
  sampleCall(
    'ask_user',
    { questions: [{ question: 'Do extras such as a bicycle count?' }, { question: 'Which Sunday shall I replay?' }] },
    { target: null, resultMetadata: { type: 'ask_user', answers: ['Yes, everything they paid'] } },
  ),
  sampleCall('ask_user', { questions: [] }, { status: 'running', result: null, outcome: null, target: null }),
  sampleCall(
    'edit_file',
    {
      path: 'src/refunds/owed.ts',
      old_string: OWED,
      new_string: OWED.replace('.fare', '.fare + booking.extras').replace('fare :', 'fare * 0.25 :'),
    },
    { resultMetadata: { type: 'edit_file', startLine: 98, replacements: 1, path: 'src/refunds/owed.ts' } },
  ),
  sampleCall('write_file', { path: 'letters/booked-twice.md', content: LETTER }),
  sampleCall(
    'edit_file',
    { path: 'src/refunds/rules.json', old_string: 'a', new_string: 'b' },
    {
      ...failed,
      ...onServer,
      result: 'old_string was found 4 times. Give more of the lines around it, or replace all.',
    },
  ),
  sampleCall(
    'bash',
    { command: 'npm run replay -- --day 2026-05-10' },
    {
      ...failed,
      ...onServer,
      resultMetadata: {
        type: 'bash',
        exitCode: 2,
        outputTruncated: true,
        durationMs: 4000,
        stdout: '\u001b[32m✓\u001b[m 06:10 Skerry → Mainland, 88 seats\n\u001b[31m✗\u001b[m 12:10 has no tide table\n',
        stderr: null,
        stdoutTotalBytes: 2_500_000,
        stderrTotalBytes: 0,
      },
    },
  ),
  sampleCall('bash', { command: 'npm run replay' }, { outcome: 'cancelled', result: 'Cancelled.' }),
  sampleCall(
    'bash',
    { command: 'npm run replay -- \\\n--day 2026-05-17' },
    {
      status: 'running',
      result: null,
      outcome: null,
      promoted: true,
      outputChunks: ['08:20 Skerry\n', '10:40 Skerry\n'],
    },
  ),
  sampleCall(
    'edit_file',
    { path: 'src/tides/load.ts', old_string: 'a', new_string: 'b' },
    { status: 'pending', result: null, outcome: null, target: null },
  ),
];

/**
 * The cards are keyed by `toolUseId`, so no two calls may share one. Only the cancelled call
 * begins closed.
 */
export default function ToolCardSamples() {
  return (
    <SampleToolScope>
      {CALLS.map((call) => (
        <div key={call.toolUseId} className="w-full">
          <SampleCard tc={call} collapsed={call.outcome === 'cancelled'} />
        </div>
      ))}
    </SampleToolScope>
  );
}

/**
 * With no job passed, the promoted command is drawn from its own output chunks. Unlike
 * ToolCallCollapsible, this throws for a tool of a lesser tier instead of drawing nothing.
 */
function SampleCard({ tc, collapsed }: { tc: ToolCallInfo; collapsed: boolean }) {
  const descriptor = describe(tc.name);
  const renderer = importantRenderer(tc.name);
  if (descriptor.tier !== 'important' || !renderer) throw new Error(`The tool "${tc.name}" has no card.`);
  return <ImportantToolCard tc={tc} d={descriptor} r={renderer} collapsed={collapsed} job={undefined} />;
}
