import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { type FocusEvent, type UIEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { hasLongWord } from '../../components/ui/long-word';
import { type AnsiSegment, type AnsiStyle, parseAnsi } from '../terminal/ansi';
import { cssFor } from '../terminal/ansi-colors';
import { bashContent } from '../terminal/bash-content';
import { advanceTailWindow, type TailWindow } from '../terminal/tail-window';
import { ScrollBox } from './scroll-box';

interface BashTerminalProps {
  tc: ToolCallInfo;
  /** Fills its container, which tells how the command ended. */
  fill?: boolean;
}

/** A command with what it wrote; while it runs, the end of that. */
export function BashTerminal({ tc, fill = false }: BashTerminalProps) {
  const isStreaming = tc.status === 'running';
  const tail = useStreamTail(isStreaming ? (tc.outputChunks ?? (tc.result === null ? [] : [tc.result])) : null);
  const { command, body, marker, exitCode } = bashContent(tc);
  const output = tail ? tail.text : body;
  const isTruncated = tail?.truncated ?? false;
  const follow = useFollowedOutput(output, isStreaming, isTruncated);
  return (
    <ScrollBox {...follow} className={fill ? 'h-full' : 'max-h-50'}>
      <div
        className={`text-small text-terminal-text py-2.5 pr-(--free-edge,12px) pl-3 font-mono leading-[18px] wrap-anywhere whitespace-pre-wrap ${hasLongWord(output ?? '') ? 'letters-apart' : ''}`}
      >
        {command && (
          <div className="text-highlight">
            <span className="text-faint">$ </span>
            {command.replaceAll('\n', '\n  ')}
          </div>
        )}
        {tc.promoted && <div className="text-faint">Continued in background</div>}
        {isTruncated && <div className="text-faint">… earlier output hidden while running</div>}
        {marker && !fill && <div className="text-faint">{marker}</div>}
        {output && <AnsiText text={output} initialStyle={tail?.initialStyle} />}
        {exitCode !== null && exitCode !== 0 && !fill && <div className="text-error-ink">Exit: {exitCode}</div>}
        {isStreaming && !fill && (
          <div className="text-dim font-ui flex items-center gap-2">
            <Spinner size={12} /> {tc.promoted ? 'Running in background' : 'Running'}
          </div>
        )}
      </div>
    </ScrollBox>
  );
}

/**
 * Keeps the end of a running command's output in view, unless its reader has scrolled up. What a command wrote is read
 * from its beginning, but for one that ended under the reader's eyes with only the end of its output there.
 */
function useFollowedOutput(output: string | null, isStreaming: boolean, isTruncated: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const place = useRef({ top: 0, follows: true });
  const wasTruncated = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new piece of output counts
  useLayoutEffect(() => {
    const { current: box } = ref;
    if (box && place.current.follows && (isStreaming || wasTruncated.current)) box.scrollTop = box.scrollHeight;
    wasTruncated.current = isStreaming && isTruncated;
  }, [output, isStreaming, isTruncated]);
  return {
    ref,
    onScroll({ currentTarget: { scrollTop, scrollHeight, clientHeight } }: UIEvent) {
      // More may have been written since the box was scrolled to its end, so only a way up counts as leaving it.
      const isAtEnd = scrollHeight - clientHeight - scrollTop < 2;
      place.current = { top: scrollTop, follows: isAtEnd || (place.current.follows && scrollTop >= place.current.top) };
    },
    onFocus({ currentTarget }: FocusEvent) {
      if (!isStreaming) currentTarget.scrollTop = 0;
    },
  };
}

/** Null while nothing is streamed. */
function useStreamTail(chunks: readonly string[] | null): TailWindow | null {
  const latest = useRef<TailWindow>(undefined);
  latest.current = chunks ? advanceTailWindow(chunks, latest.current) : undefined;
  return latest.current ?? null;
}

/** Text with the colours that its program gave it. */
export function AnsiText({ text, initialStyle }: { text: string; initialStyle?: AnsiStyle }) {
  const sections = useMemo(() => sectionsOf(parseAnsi(text, initialStyle)), [text, initialStyle]);
  return sections.map((segments, index) => (
    <div
      // biome-ignore lint/suspicious/noArrayIndexKey: a section is its place in the text
      key={index}
      className="not-last:[content-visibility:auto]"
      style={{ containIntrinsicHeight: `auto ${lineCount(segments) * 18}px` }}
    >
      {segments.map((segment, place) =>
        segment.style ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: a piece of text is its place
          <span key={place} style={cssFor(segment.style)}>
            {segment.text}
          </span>
        ) : (
          segment.text
        ),
      )}
    </div>
  ));
}

/** More than a running command shows. */
const SECTION_CHARS = 40_000;

/** Cuts long texts at the ends of lines, so that only what is in view is laid out. */
function sectionsOf(segments: readonly AnsiSegment[]): AnsiSegment[][] {
  const sections: AnsiSegment[][] = [[]];
  let chars = 0;
  for (const { text, style } of segments) {
    let start = 0;
    while (chars + text.length - start > SECTION_CHARS) {
      const end = text.indexOf('\n', start + Math.max(0, SECTION_CHARS - chars)) + 1;
      if (end === 0) break;
      sections.at(-1)?.push({ text: text.slice(start, end), style });
      sections.push([]);
      chars = 0;
      start = end;
    }
    if (start === text.length) continue;
    sections.at(-1)?.push({ text: text.slice(start), style });
    chars += text.length - start;
  }
  return sections;
}

const lineCount = (segments: readonly AnsiSegment[]) =>
  segments.reduce((lines, { text }) => lines + text.split('\n').length - 1, 0);
