import { selectThreadRows } from '@vorn/client-core/threads/thread-selectors';
import type { VProject } from '@vorn/gateway-api/projects';
import { isThreadNeedsAttention, type VThread } from '@vorn/gateway-api/thread';
import { CircleMinus } from 'lucide-react';
import { type PointerEvent, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { ProjectIcon } from '../components/project-icon';
import { FloatingLayer } from '../components/ui/floating-layer';
import { useWindowKeys } from '../keys/use-window-keys';
import { isWindowCovered, watchKeys } from '../keys/window-keys';
import { useStore } from '../store/app-store';
import { currentRuntime } from '../store/session/running-session';
import { useVornStore } from '../store/session/session-scope';
import { orderedProjects } from '../store/sidebar/ordered-projects';
import { projectDisplayTitle } from '../store/sidebar/project-title';
import { type StoreView, storeView } from '../store/store-view';
import { createWheelSteps } from './wheel-steps';

/** A project to switch to. Null stands for the threads without a project. */
type ProjectStop = VProject | null;

const keyOf = (stop: ProjectStop) => stop?.id ?? null;

/** Returns the selected project first, then the others, with those used latest in front. */
function switcherStops(view: StoreView): ProjectStop[] {
  const { selectedProject, projectMru } = view.app;
  const projects = orderedProjects(view);
  const byKey = new Map<string | null, ProjectStop>(projects.map((project) => [project.id, project]));
  byKey.set(null, null);
  const keys = new Set([keyOf(selectedProject), ...projectMru, ...byKey.keys()]);
  return [...keys].filter((key) => byKey.has(key)).map((key) => byKey.get(key) ?? null);
}

/** Returns the index of the stop that is `delta` places from the selected project. */
function stopBeside(stops: readonly ProjectStop[], delta: number): number {
  const selectedKey = keyOf(useStore.getState().selectedProject);
  const index = stops.findIndex((stop) => keyOf(stop) === selectedKey);
  return wrapped(index + delta, stops.length);
}

const wrapped = (index: number, length: number) => (index + length) % length;

/** Switches to the next or previous project of the menu. */
export function cycleProject(delta: 1 | -1) {
  if (!currentRuntime()) return;
  const stops = [...orderedProjects(storeView()), null];
  if (stops.length > 1) commitStop(stops[stopBeside(stops, delta)] ?? null);
}

/** Switches to a stop's project. The project may have changed since, and may even be gone. */
function commitStop(stop: ProjectStop) {
  const { app, domain } = storeView();
  const project = stop && domain.projects.find(({ id }) => id === stop.id);
  if (project !== undefined) app.switchProject(project);
}

/** Returns the keys of projects with a thread that waits for the user, or that has ended unseen. */
function useProjectsWithNews(): ReadonlySet<string | null> {
  const threads = useVornStore(selectThreadRows);
  const unread = useVornStore((state) => state.unackedSeqByThread);
  return useMemo(() => {
    const hasNews = ({ id, kind, status, suspendedReason }: VThread) =>
      kind !== 'subagent' &&
      (isThreadNeedsAttention(status, suspendedReason) ||
        (unread.has(id) && !['failed', 'running', 'pending'].includes(status)));
    return new Set(threads.filter(hasNews).map(({ projectId }) => projectId));
  }, [threads, unread]);
}

interface SwitcherState {
  stops: readonly ProjectStop[];
  index: number;
}

const isMac = desktopBridge.platform === 'darwin';

/** Whether an event presses "`" with the system's shortcut key, and without the other system's. */
function isGestureKeydown({ code, altKey, metaKey, ctrlKey }: KeyboardEvent) {
  return code === 'Backquote' && !altKey && (isMac ? metaKey && !ctrlKey : ctrlKey && !metaKey);
}

const isGestureCommitKeyup = ({ key }: KeyboardEvent) => key === (isMac ? 'Meta' : 'Control');

/** Opens at the first press of the shortcut. Releasing the modifier switches to the highlighted project. */
export function ProjectSwitcher() {
  const [state, setState] = useState<SwitcherState | null>(null);
  const cycle = (delta: 1 | -1) => {
    if (state) return setState({ ...state, index: wrapped(state.index + delta, state.stops.length) });
    if (isWindowCovered()) return;
    const stops = switcherStops(storeView());
    if (stops.length > 1) setState({ stops, index: stopBeside(stops, delta) });
  };
  const onMenuCycle = useEffectEvent(cycle);
  useWindowKeys('navigation', (event) => {
    if (state || !isGestureKeydown(event)) return false;
    cycle(event.shiftKey ? -1 : 1);
    return true;
  });
  useEffect(() => {
    // On macOS, the application's menu handles these keys.
    const removals = [
      desktopBridge.onMenuProjectSwitcherCycle(() => onMenuCycle(1)),
      desktopBridge.onMenuProjectSwitcherCycleBack(() => onMenuCycle(-1)),
    ];
    return () => removals.forEach((remove) => void remove());
  }, []);
  if (!state) return null;
  return (
    <OpenSwitcher
      {...state}
      onCycle={cycle}
      onHighlight={(index) => setState({ ...state, index })}
      onClose={() => setState(null)}
    />
  );
}

interface OpenSwitcherProps extends SwitcherState {
  onCycle(delta: 1 | -1): void;
  onHighlight(index: number): void;
  onClose(): void;
}

function OpenSwitcher({ stops, index, onCycle, onHighlight, onClose }: OpenSwitcherProps) {
  const panel = useRef<HTMLDivElement>(null);
  const withNews = useProjectsWithNews();
  const rest = usePointerRest(index, onHighlight);
  const commit = (stop: ProjectStop | undefined) => {
    onClose();
    if (stop !== undefined) commitStop(stop);
  };

  useWindowKeys('projectSwitcher', (event) => {
    if (event.key === 'Escape') onClose();
    else if (isGestureKeydown(event)) onCycle(event.shiftKey ? -1 : 1);
    else return false;
    return true;
  });
  const onRelease = useEffectEvent((event: KeyboardEvent) => {
    if (isGestureCommitKeyup(event)) commit(stops[index]);
  });
  const onWindowLeft = useEffectEvent(onClose);
  useEffect(() => watchKeys({ onRelease, onWindowLeft }), []);

  const onSteps = useEffectEvent((steps: number) =>
    onHighlight(Math.min(Math.max(index + steps, 0), stops.length - 1)),
  );
  useEffect(() => {
    const stepsOf = createWheelSteps(performance.now());
    const turn = (event: WheelEvent) => {
      event.preventDefault(); // keeps everything behind the switcher from scrolling
      const steps = stepsOf(event);
      if (steps !== 0) onSteps(steps);
    };
    addEventListener('wheel', turn, { capture: true, passive: false });
    return () => removeEventListener('wheel', turn, { capture: true });
  }, []);

  useLayoutEffect(() => panel.current?.focus({ preventScroll: true }), []);

  return (
    <FloatingLayer
      focusBorrower={panel}
      role="dialog"
      aria-label="Project switcher"
      className="z-popover duration-hover pointer-events-none fixed inset-0 flex items-center justify-center bg-black/25 transition-opacity starting:opacity-0"
    >
      <div
        ref={panel}
        tabIndex={-1}
        onPointerMove={rest.leaveTiles}
        className="border-line bg-popover-bg shadow-modal rounded-dialog duration-hover pointer-events-auto flex max-h-[calc(100%-2rem)] max-w-[80%] flex-wrap justify-center overflow-y-auto border p-2 transition-transform ease-out outline-none starting:scale-95"
      >
        {stops.map((stop, place) => (
          <Tile
            key={stop?.id ?? null}
            stop={stop}
            isHighlighted={place === index}
            hasNews={withNews.has(stop?.id ?? null)}
            onClick={() => commit(stop)}
            {...rest.over(place)}
          />
        ))}
      </div>
    </FloatingLayer>
  );
}

interface TileProps {
  stop: ProjectStop;
  isHighlighted: boolean;
  hasNews: boolean;
  onClick(): void;
  onPointerMove(event: PointerEvent): void;
  onPointerLeave(): void;
}

function Tile({ stop, isHighlighted, hasNews, ...handlers }: TileProps) {
  const tile = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (isHighlighted) tile.current?.scrollIntoView({ block: 'nearest' });
  }, [isHighlighted]);
  return (
    <button
      ref={tile}
      type="button"
      tabIndex={-1}
      aria-current={isHighlighted}
      className="text-small text-muted aria-[current=true]:bg-surface-active aria-[current=true]:text-highlight rounded-large flex size-20 shrink-0 flex-col items-center justify-center gap-2 px-0.5"
      {...handlers}
    >
      <span className="relative">
        {stop ? <ProjectIcon icon={stop.icon} size={22} /> : <CircleMinus size={22} strokeWidth={1.5} />}
        {hasNews && (
          <span role="img" aria-label="Has news" className="bg-accent absolute -top-1 -right-2 size-2 rounded-full" />
        )}
      </span>
      <span className="max-w-full truncate">{stop ? projectDisplayTitle(stop) : 'No project'}</span>
    </button>
  );
}

/**
 * Lets the pointer highlight a tile only after it has moved there. A resting pointer does not count: the switcher may
 * have opened under it, or keys may have moved the highlight away.
 */
function usePointerRest(index: number, onHighlight: (index: number) => void) {
  const hovered = useRef<number>(null);
  const resting = useRef<number | 'unknown' | null>('unknown');
  const takenByPointer = useRef(index);
  useLayoutEffect(() => {
    if (index === takenByPointer.current) return;
    // Keys, the menu or the wheel have moved the highlight.
    takenByPointer.current = index;
    if (hovered.current !== null) resting.current = hovered.current;
    else if (resting.current !== 'unknown') resting.current = null;
  }, [index]);
  return {
    over: (place: number) => ({
      onPointerMove(event: PointerEvent) {
        event.stopPropagation();
        hovered.current = place;
        if (resting.current === 'unknown') resting.current = place;
        if (resting.current === place) return;
        resting.current = null;
        takenByPointer.current = place;
        if (place !== index) onHighlight(place);
      },
      onPointerLeave() {
        if (hovered.current === place) hovered.current = null;
        if (resting.current === place) resting.current = null;
      },
    }),
    leaveTiles() {
      hovered.current = null;
      resting.current = null;
    },
  };
}
