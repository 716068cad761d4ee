import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { ArrowRight } from 'lucide-react';
import { describeCall, isSearchCall, isTerminalCall } from '../describe-tool';
import { firstText } from '../first-text';
import { minorToolIcon, namesOfShownLogo } from '../minor-tool-icons';
import { RowProvenance } from '../provenance/row-provenance';
import { isThreadVfsPath } from '../thread-history-paths';
import type { MinorToolDescriptor } from '../tool-descriptor';
import { AttachmentRow } from './attachment-row';
import { ConnectorLogo } from './connector-rows';
import { LinkRow } from './link-row';
import { PathPill, usePathOpeners } from './path-pill';
import { SleepRow } from './sleep-row';
import { SubagentRow } from './subagent-row';
import { TerminalRow } from './terminal-row';
import { ThreadPhrase } from './thread-phrase';
import { CallVerb, ToolLine, Word } from './tool-line';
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
      return <AttachmentRow tc={tc} />;
    default:
      return <MinorToolCallRow tc={tc} d={descriptor} />;
  }
}

interface MinorToolCallRowProps {
  tc: ToolCallInfo;
  d: MinorToolDescriptor;
}

/** What was done, to what, and on which device. */
function MinorToolCallRow({ tc, d }: MinorToolCallRowProps) {
  const { path } = tc.args;
  return (
    <ToolLine icon={<MinorIcon tc={tc} />}>
      {isThreadVfsPath(path) ? <ThreadPhrase tc={tc} d={d} path={path} /> : <FilePhrase tc={tc} d={d} />}
      <RowProvenance tc={tc} />
    </ToolLine>
  );
}

function MinorIcon({ tc }: { tc: ToolCallInfo }) {
  const Icon = minorToolIcon(tc);
  const slugs = namesOfShownLogo(tc);
  return slugs ? <ConnectorLogo slugs={slugs} /> : <Icon size={14} strokeWidth={2} />;
}

function FilePhrase({ tc, d }: MinorToolCallRowProps) {
  const { name, args } = tc;
  const { openTarget, openSource, openDestination } = usePathOpeners(tc);
  const phrase = <CallVerb tc={tc} category={d.category} />;

  if (isSearchCall(tc)) {
    const [pattern, path] = [firstText(args.pattern, args.query), firstText(args.path)];
    return (
      <>
        {phrase}
        {pattern && <PathPill text={pattern} maxWidth={200} />}
        {path && (
          <>
            <Word>in</Word>
            <PathPill text={path} maxWidth={300} onOpen={openTarget} />
          </>
        )}
      </>
    );
  }

  const [source, destination] = [firstText(args.source), firstText(args.destination)];
  if (name === 'copy_file' && source && destination) {
    return (
      <>
        {phrase}
        <PathPill text={source} maxWidth={200} onOpen={openSource} />
        <ArrowRight size={12} className="text-faint shrink-0" />
        <PathPill text={destination} maxWidth={200} onOpen={openDestination} />
      </>
    );
  }

  const detail = d.detail(tc);
  return (
    <>
      {phrase}
      {detail && <PathPill text={detail} maxWidth={400} onOpen={openTarget} />}
    </>
  );
}
