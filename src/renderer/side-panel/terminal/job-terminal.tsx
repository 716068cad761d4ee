import { FitAddon } from '@xterm/addon-fit';
import { WebLinksAddon } from '@xterm/addon-web-links';
import { Terminal } from '@xterm/xterm';
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { openUrl } from '../../components/ui/open-url';
import { useIsDarkTheme } from '../../components/ui/use-is-dark-theme';
import { useSessionStore } from '../../store/session/session-scope';
import { keepReadable } from './keep-readable';
import { TerminalScrollbar } from './terminal-scrollbar';
import { readTerminalTheme } from './terminal-theme';
import { TerminalWriter } from './terminal-writer';
import '@xterm/xterm/css/xterm.css';
import './terminal.css';

interface JobTerminalProps {
  /** Another job needs another terminal. */
  jobId: string;
  /** Stands before its output. */
  command: string;
  isSeen: boolean;
}

const FONT = 'ui-monospace, "SF Mono", "JetBrains Mono", Menlo, Consolas, monospace';
const FIT_DELAY_MS = 100;

/** Follows the output of a job. Whoever reads further up stays there. */
export default function JobTerminal({ jobId, command, isSeen }: JobTerminalProps) {
  const host = useRef<HTMLDivElement>(null);
  const [{ terminal, fit }] = useState(createTerminal);
  const isDark = useIsDarkTheme();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the scheme sets the colours
  useLayoutEffect(() => {
    terminal.options.theme = readTerminalTheme();
  }, [terminal, isDark]);
  useLayoutEffect(() => {
    terminal.open(host.current as HTMLElement);
    return () => terminal.dispose();
  }, [terminal]);
  useFit(host, fit, isSeen);
  useOutput(terminal, jobId, command, isSeen);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the terminal within takes the focus
    <div className="relative min-h-0 grow py-2.5 pl-3" onKeyDown={(event) => scrollByKey(terminal, event)}>
      <div ref={host} className="h-full" />
      <TerminalScrollbar term={terminal} inset={2} interactive />
    </div>
  );
}

function createTerminal() {
  const openLink = (_: MouseEvent, uri: string) => openUrl(uri);
  const terminal = new Terminal({
    disableStdin: true,
    cursorStyle: 'bar',
    cursorInactiveStyle: 'none',
    fontFamily: FONT,
    fontSize: 12,
    lineHeight: 1.3,
    scrollback: 5000,
    convertEol: true,
    allowTransparency: true,
    linkHandler: { activate: openLink },
  });
  // It has no use for keys: they are the window's.
  terminal.attachCustomKeyEventHandler(() => false);
  keepReadable(terminal);
  const fit = new FitAddon();
  terminal.loadAddon(fit);
  terminal.loadAddon(new WebLinksAddon(openLink));
  return { terminal, fit };
}

const SCROLL_KEYS = new Map<string, (terminal: Terminal) => void>([
  ['ArrowUp', (terminal) => terminal.scrollLines(-1)],
  ['ArrowDown', (terminal) => terminal.scrollLines(1)],
  ['PageUp', (terminal) => terminal.scrollPages(-1)],
  ['PageDown', (terminal) => terminal.scrollPages(1)],
  ['Home', (terminal) => terminal.scrollToTop()],
  ['End', (terminal) => terminal.scrollToBottom()],
]);

function scrollByKey(terminal: Terminal, event: KeyboardEvent) {
  const scroll = SCROLL_KEYS.get(event.key);
  if (!scroll || event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
  event.preventDefault();
  scroll(terminal);
}

/** Gives the terminal as many columns and rows as there is room for, but only while it shows: a narrow one loses lines. */
function useFit(host: { current: HTMLElement | null }, fit: FitAddon, isSeen: boolean) {
  useLayoutEffect(() => {
    if (!isSeen || !host.current) return;
    fit.fit();
    let timer: ReturnType<typeof setTimeout>;
    const sizes = new ResizeObserver(() => {
      clearTimeout(timer);
      timer = setTimeout(() => fit.fit(), FIT_DELAY_MS);
    });
    sizes.observe(host.current);
    return () => {
      sizes.disconnect();
      clearTimeout(timer);
    };
  }, [host, fit, isSeen]);
}

function useOutput(terminal: Terminal, jobId: string, command: string, isSeen: boolean) {
  const session = useSessionStore();
  const preface = useRef('');
  const output = useRef<ReturnType<ReturnType<typeof session.getState>['followJobOutput']>>(null);
  const [writer] = useState(() => new TerminalWriter(terminal));
  // The first piece can be there at once, and the command stands before it.
  useEffect(() => {
    preface.current = formatCommandPreface(command);
    output.current?.restart();
  }, [command]);
  useEffect(() => {
    writer.write(preface.current);
    const followed = session.getState().followJobOutput(jobId, {
      onPiece: (piece) => writer.write(piece),
      onRestart() {
        writer.clear();
        writer.write(preface.current);
      },
    });
    output.current = followed;
    return () => {
      output.current = null;
      followed.end();
    };
  }, [session, writer, jobId]);
  useEffect(() => output.current?.setSeen(isSeen), [isSeen]);
}

const DIM = '\u001b[2m';
const RESET = '\u001b[0m';

export function formatCommandPreface(command: string) {
  if (!command) return '';
  return `${DIM}$${RESET} ${command.replaceAll('\n', '\r\n  ')}\r\n`;
}
