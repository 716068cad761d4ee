import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { describeCall, isTerminalCall } from '../describe-tool';
import { MinorToolCallRow } from './minor-tool-call-row';
import { BlobRow, LinkRow, SubagentRow } from './opening-rows';
import { SleepRow } from './sleep-row';
import { TerminalRow } from './terminal-row';
import { WaitForDeviceRow } from './wait-for-device-row';

/** A call that takes one line. */
export function MinorRow({ tc }: { tc: ToolCallInfo }) {
  if (isTerminalCall(tc)) return <TerminalRow tc={tc} />;
  const descriptor = describeCall(tc);
  if (descriptor.tier !== 'minor') return null;
  switch (tc.name) {
    case 'sleep':
      return <SleepRow tc={tc} />;
    case 'wait_for_device':
      return <WaitForDeviceRow tc={tc} />;
    case 'spawn_agent':
    case 'fast_search':
      return <SubagentRow tc={tc} />;
    case 'link':
      return <LinkRow tc={tc} />;
    case 'read_blob':
    case 'create_blob':
      return <BlobRow tc={tc} />;
    default:
      return <MinorToolCallRow tc={tc} d={descriptor} />;
  }
}
