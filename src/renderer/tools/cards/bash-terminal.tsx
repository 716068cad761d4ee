import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useLayoutEffect, useMemo, useRef } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { hasLongWord } from '../../components/ui/long-word';
import { type AnsiStyle, parseAnsi } from '../terminal/ansi';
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
  const box = useRef<HTMLDivElement>(null);
  const isTruncated = tail?.truncated ?? false;
  const wasTruncated = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new piece of output counts
  useLayoutEffect(() => {
    if (isStreaming || wasTruncated.current) box.current?.scrollTo({ top: box.current.scrollHeight });
    wasTruncated.current = isStreaming && isTruncated;
  }, [output, isStreaming, isTruncated]);
  return (
    <ScrollBox ref={box} className={fill ? 'h-full' : 'max-h-50'}>
      <div
        className={`text-small text-terminal-text px-3 py-2.5 font-mono leading-[18px] wrap-anywhere whitespace-pre-wrap ${hasLongWord(output ?? '') ? 'letters-apart' : ''}`}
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

/** Null while nothing is streamed. */
function useStreamTail(chunks: readonly string[] | null): TailWindow | null {
  const latest = useRef<TailWindow>(undefined);
  latest.current = chunks ? advanceTailWindow(chunks, latest.current) : undefined;
  return latest.current ?? null;
}

/** Text with the colours that its program gave it. */
export function AnsiText({ text, initialStyle }: { text: string; initialStyle?: AnsiStyle }) {
  const segments = useMemo(() => parseAnsi(text, initialStyle), [text, initialStyle]);
  return segments.map((segment, index) =>
    segment.style ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: a piece of text is its place
      <span key={index} style={cssFor(segment.style)}>
        {segment.text}
      </span>
    ) : (
      segment.text
    ),
  );
}
