import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { ArrowRight, CircleMinus } from 'lucide-react';
import type { ReactNode } from 'react';
import { useFileLink } from '../../markdown/links/file-link';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { deviceFileTarget } from '../describe-tool';
import { minorToolIcon } from '../minor-tool-icons';
import { RowProvenance } from '../provenance/row-provenance';
import {
  friendlyThreadLabel,
  isNoProjectScope,
  isThreadScope,
  isThreadVfsPath,
  isThreadVfsRoot,
  slugifyProjectName,
  threadVfsProjectSlug,
} from '../thread-history-paths';
import type { MinorToolDescriptor } from '../tool-descriptor';
import { ConnectorLogo } from './connector-rows';
import { PathPill } from './path-pill';
import { ProjectGlyph, ThreadPill } from './thread-pill';
import { CallVerb, ToolLine, Word } from './tool-line';

interface MinorToolCallRowProps {
  tc: ToolCallInfo;
  d: MinorToolDescriptor;
}

const SEARCH_TOOLS: ReadonlySet<string> = new Set(['grep', 'search_files']);

const textOrNull = (value: unknown) => (typeof value === 'string' && value !== '' ? value : null);

/** What was done, to what, and on which device. */
export function MinorToolCallRow({ tc, d }: MinorToolCallRowProps) {
  const { path } = tc.args;
  return (
    <ToolLine icon={<MinorIcon tc={tc} />}>
      {isThreadVfsPath(path) ? <ThreadPhrase tc={tc} d={d} path={path} /> : <FilePhrase tc={tc} d={d} />}
      <RowProvenance tc={tc} />
    </ToolLine>
  );
}

/** The arguments that name the service whose logo stands in the icon's place. */
const INTEGRATION_TOOL_ARGS = new Map([
  ['connect_integration', ['slug', 'name']],
  ['find_integration', ['query']],
]);

function MinorIcon({ tc }: { tc: ToolCallInfo }) {
  const Icon = minorToolIcon(tc);
  const names = INTEGRATION_TOOL_ARGS.get(tc.name);
  if (!names) return <Icon size={14} strokeWidth={2} />;
  const slugs = names.flatMap((name) => textOrNull(tc.args[name])?.trim().toLowerCase() ?? []);
  return <ConnectorLogo slugs={slugs} />;
}

function FilePhrase({ tc, d }: MinorToolCallRowProps) {
  const openers = useFileLink();
  const { name, args, target } = tc;
  const file = deviceFileTarget(tc);
  const openTarget =
    openers && file && target?.type === 'single'
      ? () => openers.openFileOnDevice(target.device_id, file.path, file.kind)
      : undefined;
  const phrase = <CallVerb tc={tc} category={d.category} />;

  if (SEARCH_TOOLS.has(name)) {
    const [pattern, path] = [textOrNull(args.pattern) ?? textOrNull(args.query), textOrNull(args.path)];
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

  const [source, destination] = [textOrNull(args.source), textOrNull(args.destination)];
  if (name === 'copy_file' && source && destination) {
    const openOn = (deviceId: string | undefined, path: string) =>
      openers && deviceId !== undefined ? () => openers.openFileOnDevice(deviceId, path, 'file') : undefined;
    const ends = target?.type === 'transfer' ? target : null;
    return (
      <>
        {phrase}
        <PathPill text={source} maxWidth={300} onOpen={openOn(ends?.source_device_id, source)} />
        <ArrowRight size={12} className="text-faint shrink-0" />
        <PathPill text={destination} maxWidth={300} onOpen={openOn(ends?.destination_device_id, destination)} />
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

/** A pattern of stars alone, or for the file that each thread's folder holds, says nothing to the user. */
const MECHANICAL_PATTERN_RE = /^[*/]*$|trace\.jsonl/;

/** The agent reads threads as if they were files. */
function ThreadPhrase({ tc, d, path }: MinorToolCallRowProps & { path: string }) {
  const { name, args } = tc;
  const isGlob = name === 'glob';
  const verb = (inProgress: string, done: string) => (
    <CallVerb tc={tc} category={(isRunning) => (isRunning ? inProgress : done)} />
  );
  const scope = <ThreadScopePill tc={tc} path={path} />;

  if (isGlob || SEARCH_TOOLS.has(name)) {
    const pattern = textOrNull(args.pattern);
    return (
      <>
        {verb('Searching', 'Searched')}
        {pattern && !(isGlob && MECHANICAL_PATTERN_RE.test(pattern)) && <PathPill text={pattern} maxWidth={200} />}
        <Word>in</Word>
        {scope}
      </>
    );
  }
  const phrase = <CallVerb tc={tc} category={d.category} />;
  const isBrowsing = name === 'list_files';
  if (isThreadVfsRoot(path)) return isBrowsing ? verb('Browsing all projects', 'Browsed all projects') : phrase;
  const isLookup = isBrowsing && isThreadScope(path);
  return (
    <>
      {isLookup ? verb('Looking up thread', 'Looked up thread') : phrase}
      {isBrowsing && !isLookup && <Word>in</Word>}
      {scope}
    </>
  );
}

/** The thread, else the project, else what the path calls it. */
function ThreadScopePill({ tc, path }: { tc: ToolCallInfo; path: string }) {
  const metadata = tc.resultMetadata?.type === 'thread_vfs' ? tc.resultMetadata : null;
  const slug = threadVfsProjectSlug(path);
  const project = useVornStore(
    ({ projects }) =>
      projects.find(({ id }) => id === metadata?.projectId) ??
      (slug === null ? undefined : projects.find(({ name }) => name && slugifyProjectName(name) === slug)) ??
      null,
  );
  const threadId = metadata?.threadId;
  if (threadId) {
    return (
      <ThreadPill
        threadId={threadId}
        project={project}
        previewKey={tc.toolUseId}
        onOpen={() => useStore.getState().openPage({ type: 'thread', id: threadId })}
      />
    );
  }
  if (project) {
    return (
      <ProjectScope icon={<ProjectGlyph project={project} size={12} />} label={project.name || 'Untitled project'} />
    );
  }
  if (isNoProjectScope(path)) return <ProjectScope icon={<CircleMinus size={12} />} label="No project" />;
  const label = friendlyThreadLabel(path);
  return isThreadVfsRoot(path) ? <Word>{label}</Word> : <PathPill text={label} maxWidth={360} />;
}

const ProjectScope = ({ icon, label }: { icon: ReactNode; label: string }) => (
  <span className="text-muted flex min-w-0 items-center gap-1">
    {icon}
    <span className="max-w-40 truncate">{label}</span>
  </span>
);
