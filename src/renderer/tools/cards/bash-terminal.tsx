import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { breakLoneCarriageReturns } from '@vorn/client-core/text/line-endings';
import {
  type FocusEvent,
  type RefObject,
  type UIEvent,
  useLayoutEffect,
  useMemo,
  useReducer,
  useRef,
  useState,
} from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { copyAsWritten, LongText } from '../../components/ui/long-text';
import { hasLongWord } from '../../components/ui/long-word';
import { useNearViewport } from '../../components/ui/near-viewport';
import { quickToDraw } from '../../components/ui/quick-text';
import { keepWordsInPlace, revealHidden } from '../../components/ui/revealed-text';
import { cssFor } from '../terminal/ansi-colors';
import { bashContent } from '../terminal/bash-content';
import { type AnsiSegment, type AnsiStyle, parseAnsi } from '../terminal/parse-ansi';
import { advanceTailWindow, type TailWindow } from '../terminal/tail-window';
import { ScrollBox } from './scroll-box';

interface BashTerminalProps {
  tc: ToolCallInfo;
  /** Fills its container, which itself tells how the command ended. */
  fill?: boolean;
}

/**
 * A command with its output. While it runs, only the end of the output shows. It stands still for a reader who has
 * scrolled up, until they are back at its end.
 */
export function BashTerminal({ tc, fill = false }: BashTerminalProps) {
  const isStreaming = tc.status === 'running';
  const place = useRef<Place>({ top: 0, isAtEnd: true });
  const tail = useStreamTail(
    isStreaming ? (tc.outputChunks ?? (tc.result === null ? [] : [tc.result])) : null,
    !place.current.isAtEnd,
  );
  const { command, body, marker, exitCode } = bashContent(tc);
  const shownCommand = useMemo(() => keepWordsInPlace(revealHidden(command)), [command]);
  const output = tail ? tail.text : body;
  const isTruncated = tail?.truncated ?? false;
  const follow = useFollowedOutput(place, output, isStreaming);
  return (
    <ScrollBox {...follow} className={`${fill ? 'h-full' : 'max-h-50'} ${isStreaming ? '[overflow-anchor:none]' : ''}`}>
      <div
        className={`text-small text-terminal-text py-2.5 pr-(--free-edge,12px) pl-3 font-mono leading-[18px] wrap-anywhere whitespace-pre-wrap ${hasLongWord(output ?? '') ? 'letters-apart' : ''}`}
      >
        {command && (
          <div className="text-highlight relative pl-[2ch]">
            <span className="text-faint absolute left-0 select-none">$ </span>
            <LongText text={shownCommand} />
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

/** Where the reader is. */
interface Place {
  top: number;
  isAtEnd: boolean;
}

/**
 * Keeps the end of a running command's output in view, also once it ends, unless the reader has scrolled up. The output
 * of a finished command begins at its top.
 */
function useFollowedOutput(place: RefObject<Place>, output: string | null, isStreaming: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const wasStreaming = useRef(false);
  const [, catchUp] = useReducer((times: number) => times + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new piece of output counts
  useLayoutEffect(() => {
    const { current: box } = ref;
    if (box && place.current.isAtEnd && (isStreaming || wasStreaming.current)) {
      box.scrollTop = box.scrollHeight;
      // The reader may scroll up by less than was just written.
      place.current.top = box.scrollTop;
    }
    wasStreaming.current = isStreaming;
  }, [output, isStreaming]);
  return {
    ref,
    onScroll({ currentTarget: { scrollTop, scrollHeight, clientHeight } }: UIEvent) {
      const before = place.current;
      // More may have been written since the box was scrolled to its end. So only scrolling up counts as leaving the
      // end.
      const isAtEnd = scrollHeight - clientHeight - scrollTop < 2 || (before.isAtEnd && scrollTop >= before.top);
      place.current = { top: scrollTop, isAtEnd };
      if (isAtEnd && !before.isAtEnd) catchUp();
    },
    onFocus({ currentTarget }: FocusEvent) {
      if (!isStreaming) currentTarget.scrollTop = 0;
    },
  };
}

/** Null while nothing is streamed. */
function useStreamTail(chunks: readonly string[] | null, standsStill: boolean): TailWindow | null {
  const latest = useRef<TailWindow>(undefined);
  if (!chunks) latest.current = undefined;
  else if (!standsStill || !latest.current) latest.current = advanceTailWindow(chunks, latest.current);
  return latest.current ?? null;
}

/** Text with the colours that its program gave it. */
export function AnsiText({ text, initialStyle }: { text: string; initialStyle?: AnsiStyle }) {
  // A progress bar redraws itself after lone carriage returns. Without line breaks there, it would be one long word.
  const sections = useMemo(
    () => sectionsOf(parseAnsi(quickToDraw(breakLoneCarriageReturns(text)), initialStyle)),
    [text, initialStyle],
  );
  return (
    <div onCopy={copyAsWritten}>
      {sections.map((segments, index) => (
        <AnsiSection
          key={sections.length > 1 ? index : 'whole'}
          segments={segments}
          isAtEdge={index === 0 || index >= sections.length - 2}
        />
      ))}
    </div>
  );
}

interface AnsiSectionProps {
  segments: readonly AnsiSegment[];
  /** Whether it is the first section or one of the last. These are read first, so they have their colours at once. */
  isAtEdge: boolean;
}

/**
 * A part of a long text, which gets its colours once it comes near the view. Each coloured piece is an element, and a
 * text can have a hundred thousand.
 */
function AnsiSection({ segments, isAtEdge }: AnsiSectionProps) {
  const [watched, isNear] = useNearViewport();
  const [isColored, setIsColored] = useState(isAtEdge);
  if (isNear && !isColored) setIsColored(true);
  const text = segments.map((segment) => segment.text).join('');
  return (
    <div
      ref={isColored ? undefined : watched}
      className="not-last:[content-visibility:auto]"
      style={{ containIntrinsicHeight: `auto ${(text.split('\n').length - 1 || 1) * 18}px` }}
    >
      {isColored
        ? segments.map((segment, place) =>
            segment.style ? (
              // biome-ignore lint/suspicious/noArrayIndexKey: a piece of text is its place
              <span key={place} style={cssFor(segment.style)}>
                {segment.text}
              </span>
            ) : (
              segment.text
            ),
          )
        : text}
    </div>
  );
}

/** Shorter texts are a single section, and so is all that a running command shows. */
const WHOLE_CHARS = 40_000;
const SECTION_CHARS = 8000;

/** Cuts long texts, so that only what is in view is laid out: after a line break, or within a line that is too long. */
function sectionsOf(segments: readonly AnsiSegment[]): AnsiSegment[][] {
  const length = segments.reduce((sum, { text }) => sum + text.length, 0);
  if (length <= WHOLE_CHARS) return [[...segments]];
  const sections: AnsiSegment[][] = [];
  let [section, room]: [AnsiSegment[], number] = [[], SECTION_CHARS];
  for (const { text, style } of segments) {
    for (let start = 0; start < text.length; ) {
      // Past half of its room, a section ends with the next line.
      const lineEnd = text.indexOf('\n', start + Math.max(0, room - SECTION_CHARS / 2)) + 1 || text.length;
      const end = Math.min(lineEnd, start + room);
      section.push({ text: text.slice(start, end), style });
      room -= end - start;
      start = end;
      if (room <= 0 || (room <= SECTION_CHARS / 2 && text[end - 1] === '\n')) {
        sections.push(section);
        [section, room] = [[], SECTION_CHARS];
      }
    }
  }
  if (section.length > 0) sections.push(section);
  return sections;
}
