/*
 * Mounts an editable diff of generated code in a scrolling box, once for each number of changes
 * and once with every line changed. For the former it puts the cursor in the middle of the text
 * and collects the times of typed letters; for the latter it watches how long the page is held
 * while the diff opens and is scrolled through. All diffs share one box, so each must be closed
 * before the next opens.
 */
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { createBridgeStandIn } from '../../src/renderer/gallery/bridge-stand-in';
import { EditableDiffBody } from '../../src/renderer/git/diff/editable-diff-body';
import { openTextDevice } from './text-device';
import { openHistoryStore } from './thread-store';
import { rest, until, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const DEVICE = '00000000-0000-4000-8000-000000000002';
const LINES = 4900;

const lineOf = (line: number) => `const value${line} = compute(${line % 7}, 'text');\n`;
/**
 * The function textOf is hoisted, but it reads LINES and lineOf, so this line has to stay below
 * both.
 */
const headText = textOf(() => false);

/**
 * Measures typing in a diff with each of these numbers of changes, and opening a diff in which every line is changed.
 */
export default async function measure(changeCounts: number[]) {
  Object.assign(globalThis, { desktopBridge: createBridgeStandIn({ detectEditors: async () => [] }) });
  bindAppStore(useStore);
  startSession().store = openHistoryStore(() => []).store;
  const texts = new Map<string, string>();
  openTextDevice((path) => texts.get(path) ?? '');
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'height: 700px; width: 600px; overflow-y: auto';

  async function open(path: string, text: string) {
    // The text is stored before the diff is rendered, because the device answers with an empty
    // text for a path that it doesn't know.
    texts.set(path, text);
    const root = createRoot(view);
    root.render(
      <EditableDiffBody
        sessionKey={path}
        filename={path.slice(1)}
        path={path}
        deviceId={DEVICE}
        oldText={headText}
        docContent={text}
        docToken={`${path} ${text.length}`}
        emptyNote=""
      />,
    );
    await until(() => view.querySelector('ins, del'));
    await rest(1500); // until the lines have their colours
    return () => root.unmount();
  }

  const typed: number[][] = [];
  for (const count of changeCounts) {
    // For 1000 changes the step is 4, and every fourth line below 4000 is changed. Without that
    // upper end, 1225 of the 4900 lines would be.
    const step = Math.floor(LINES / count);
    const close = await open(
      `/${count}-changes.ts`,
      textOf((line) => line % step === 0 && line < step * count),
    );
    view.scrollTop = view.scrollHeight / 2;
    await rest(500);
    const middle = view.getBoundingClientRect().top + 350;
    const areas = [...view.querySelectorAll('textarea')];
    // Takes the first text area that reaches below the middle of the box, which is 700 px high, so
    // that typing happens in a part that is in view.
    const area = areas.find((one) => one.getBoundingClientRect().bottom > middle) as HTMLTextAreaElement;
    area.focus({ preventScroll: true });
    area.setSelectionRange(5, 5);
    typed.push(await typeLetters());
    close();
  }

  const opening = await watchHolds();
  const close = await open(
    '/all.ts',
    textOf(() => true),
  );
  for (let step = 1; step <= 10; step++) {
    // The height is read again at each step, since it can change while the diff is drawn.
    view.scrollTop = (view.scrollHeight * step) / 10;
    await rest(100);
  }
  const opened = await opening.end();
  close();
  endSession();
  return { typed, opened };
}

function textOf(isChanged: (line: number) => boolean): string {
  // The unchanged text has 185 090 characters and stays whole. With "new " before every line it
  // would have 204 690, so only that one is cut, within a line.
  return Array.from({ length: LINES }, (_, line) => (isChanged(line) ? `new ${lineOf(line)}` : lineOf(line)))
    .join('')
    .slice(0, 199_900);
}
