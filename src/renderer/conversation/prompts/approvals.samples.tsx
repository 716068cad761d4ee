import { useState } from 'react';
import type { Provenance } from '../../tools/provenance/provenance';
import { ToolApprovalCard } from './approvals-by-tool';
import { TextBelow } from './use-text-below';

export const title = 'Approvals';

const SCRIPT = `ssh harbour 'cd /srv/booking && git pull --ff-only' \\
  && ssh harbour 'systemctl --user restart booking' \\
  && curl -sf https://booking.skerry.example/health`;
const BEFORE = `export const GRACE = 1 * MINUTE;

export function paymentWindow(sailing: Sailing) {
  return sailing.day === 'Sunday' ? 15 * MINUTE : 5 * MINUTE;
}`;
const AFTER = BEFORE.replace('sailing: Sailing', '{ day, holiday }: Sailing').replace(
  "sailing.day === 'Sunday'",
  "day === 'Sunday' || holiday",
);
const questions = [
  {
    question: 'Does Whit Monday run the Sunday plan?',
    options: [{ label: 'Sunday plan' }, { label: 'Weekday plan' }, { label: 'Ask the harbour office' }],
  },
  { question: 'May I close the old seat endpoint on Friday?' },
];

const LINKS = [{ argument: 'path', path: '/home/mira/.ssh/id_ed25519' }];

const CALLS = [
  { name: 'bash', args: { command: SCRIPT } },
  { name: 'bash', args: { command: `${SCRIPT}\n`.repeat(20) } },
  { name: 'bash', args: { command: 'cat notes.\u202Etxt\u202C; r\u200Bm -rf build' } },
  { name: 'edit_file', args: { path: 'src/time.ts', old_string: BEFORE, new_string: AFTER } },
  {
    name: 'write_file',
    args: {
      path: 'data/holidays/whit-monday.json',
      content: '{ "day": "2027-05-17", "plan": "sunday", "bar": "open" }',
    },
  },
  { name: 'delete_file', args: { path: `${'exports/of-the-year-2019/'.repeat(12)}passengers-with-parrots.csv` } },
  { name: 'read_file', args: { path: 'docs/changes.md' } },
  { name: 'copy_file', args: { source: '/srv/exports/2026-05/sunday.csv', destination: '~/Desktop/sunday.csv' } },
  { name: 'grep', args: { path: 'src', pattern: 'holdSeat\\(.*guest', file_pattern: '*.ts' } },
  { name: 'ask_user', args: { person: 'Jonas Ek', questions } },
  { name: 'call_tool', args: { tool_name: 'mcp_linear_create_issue', args: { team: 'Booking', priority: 2 } } },
];

const on = (deviceKind: Provenance['deviceKind'], deviceName: string): Provenance => ({
  deviceName,
  deviceSlug: deviceKind,
  deviceKind,
  timestamp: null,
  modelName: 'Tern',
  modelSlug: 'tern',
});
const laptop = on('laptop', 'Mira’s laptop');
const server = on('server', 'harbour');

export default function ApprovalSamples() {
  const [allowed, setAllowed] = useState(4);
  const card = (index: number) => ({
    tool: CALLS[index] as (typeof CALLS)[number],
    provenance: laptop,
    transferProvenance: { source: server, destination: laptop },
    onAllow: () => setAllowed(index),
    onDeny: () => setAllowed(-1),
    onCancel: () => setAllowed(-1),
    isAllowSelected: index === allowed,
  });
  return (
    <>
      {CALLS.map((call, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never move
        <div key={index} className="w-full">
          <TextBelow value={{ isOpen: call.name === 'delete_file', open() {} }}>
            <ToolApprovalCard
              {...card(index)}
              links={call.name === 'read_file' ? LINKS : []}
              steps={call.name === 'edit_file' ? { index: 1, count: 3, onBack() {}, onForward() {} } : undefined}
            />
          </TextBelow>
        </div>
      ))}
    </>
  );
}
