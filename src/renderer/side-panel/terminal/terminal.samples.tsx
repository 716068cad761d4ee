import type { OutputFollower } from '@vorn/client-core/automation/job-output-streams';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { type ReactNode, Suspense } from 'react';
import { running, SampleToolScope, sampleCall } from '../../tools/sample-tool-scope';
import { formatCommandPreface } from './job-tab-view';
import { OutputTerminal } from './load-terminal';
import { TerminalFooter } from './terminal-footer';

export const title = 'Side panel: what a job writes';

const COMMAND = 'npm run import:stops -- --since yesterday';

/** `{32:text}` is green text. */
const OUTPUT = `
{33:npm notice} The harbour’s certificate ends in 9 days

{1:Harbour office} 412 stops changed since 04:00
{2:04:00} asked the harbour office          {32:200} in 812 ms
{2:04:00} asked the lighthouse keeper       {31:timeout}

{32:✓} North quay      {32:████████████████████}  96 of 96
{33:!} Outer islands   {33:█████████████}{2:░░░░░░░}  61 of 94
{31:✗} Lighthouses     {2:░░░░░░░░░░░░░░░░░░░░}   0 of 18

Nothing was written. See https://docs.skerry.example/import#118
`.replace(/\{(\d+):([^}]*)\}/g, '\u001b[$1m$2\u001b[0m');

function follow({ onPiece }: OutputFollower) {
  onPiece(OUTPUT);
  return { setSeen() {}, restart() {}, end() {} };
}

const ended = (exitCode: number, rest: Partial<ToolCallInfo> = {}) =>
  sampleCall(
    'bash',
    { command: COMMAND },
    {
      resultMetadata: {
        type: 'bash',
        exitCode,
        outputTruncated: exitCode === 1,
        durationMs: 4000,
        stdout: '',
        stderr: null,
        stdoutTotalBytes: 1_258_291,
        stderrTotalBytes: 0,
      },
      target: { type: 'single', device_id: 'server' },
      ...rest,
    },
  );

export default function TerminalSamples() {
  return (
    <SampleToolScope>
      <Panel>
        <div className="flex h-75 flex-col">
          <Suspense>
            <OutputTerminal follow={follow} preface={formatCommandPreface(COMMAND)} isSeen />
          </Suspense>
        </div>
        <TerminalFooter tc={ended(1)} />
      </Panel>
      <Panel>
        <TerminalFooter tc={ended(0, running)} />
        <TerminalFooter tc={ended(0)} />
        <TerminalFooter tc={ended(2, { target: null })} />
      </Panel>
    </SampleToolScope>
  );
}

const Panel = ({ children }: { children: ReactNode }) => (
  <div className="bg-popover-bg border-line-faint w-full border">{children}</div>
);
