/*
 * Takes the side panel through a fixed course: type in a large file, change it on the device, open
 * and close many files, then scroll a long PDF. A plain textarea, measured before the app is
 * mounted, gives typing a baseline. The steps build on each other through one root, one store and
 * one map of file contents, so their order matters. Holds are watched around the opening, merging
 * and reading, and the heap is read between closed files.
 */
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { makePdf } from '../../src/renderer/files/viewers/pdf/test-pdf';
import { PdfViewer } from '../../src/renderer/files/viewers/pdf-viewer';
import { createBridgeStandIn } from '../../src/renderer/gallery/bridge-stand-in';
import { SidePanelBody } from '../../src/renderer/side-panel/side-panel-body';
import { fileStore } from '../../src/renderer/store/files/file-store';
import { fileRef } from '../../src/renderer/store/files/resource-ref';
import { closePanelTab } from '../../src/renderer/store/side-panel/close-tab-with-files';
import { selectSidePanelForThread } from '../../src/renderer/store/side-panel/side-panel-slice';
import { heapInUse } from './heap-in-use';
import { openTextDevice } from './text-device';
import { openHistoryStore } from './thread-store';
import { rest, until, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const THREAD = '00000000-0000-4000-8000-000000000001';
const DEVICE = '00000000-0000-4000-8000-000000000002';
const LONG = '/long.ts';
const LINES = 4900;
const PAGES = 500;

/**
 * Lines of 35 to 38 characters add up to 185,090, so the limit of 199,900 cuts nothing off unless
 * the lines grow.
 */
const longText = Array.from({ length: LINES }, (_, line) => `const value${line} = compute(${line % 7}, 'text');\n`)
  .join('')
  .slice(0, 199_900);

/**
 * Measures typing in a large file, opening, merging and scrolling one, and the memory that closed files leave behind.
 */
export default async function measure(fileCounts: number[]) {
  const box = document.body.appendChild(document.createElement('textarea'));
  box.style.cssText = 'width: 600px; height: 700px; white-space: pre';
  box.value = longText;
  const typeInMiddle = (area: HTMLTextAreaElement) => {
    area.focus();
    // Position 100,000 lies a little past the middle, so there is much text on both sides of the
    // cursor.
    area.setSelectionRange(100_000, 100_000);
    return typeLetters();
  };
  const bare = await typeInMiddle(box);
  box.remove();

  Object.assign(globalThis, { desktopBridge: createBridgeStandIn({ detectEditors: async () => [] }) });
  bindAppStore(useStore);
  startSession().store = openHistoryStore(() => []).store;
  const files = new Map([[LONG, longText]]);
  // The map is looked up at each call, so a later change to it is what the next read returns.
  // Paths outside it get a text of about 10,000 characters that starts with their own name.
  openTextDevice((path) => files.get(path) ?? `// ${path}\n${longText.slice(0, 10_000)}`);
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'display: flex; flex-direction: column; height: 700px; width: 600px';
  const root = createRoot(view);
  root.render(<SidePanelBody threadId={THREAD} />);

  await openFile('/warm-up.ts'); // the first file is slower
  await rest(1000);
  const opening = await watchHolds();
  await openFile(LONG);
  await rest(1500); // until the lines have their colours
  const opened = await opening.end();
  const typed = await typeInMiddle(areaInView() as HTMLTextAreaElement);

  const merging = await watchHolds();
  // The map changes before the invalidation, so that a read which follows finds the new text.
  // Every seventh line, 700 in all, goes from 3 to 33, and 'compute(33' occurs nowhere in the
  // earlier text, so its appearance shows that the change has arrived.
  files.set(LONG, longText.replace(/compute\(3/g, 'compute(33'));
  fileStore().invalidate(fileRef(DEVICE, LONG));
  await until(() => areaInView()?.value.includes('compute(33'));
  await rest(1000);
  const merged = await merging.end();
  closeFile();

  const heaps: number[] = [];
  // Counts of 10 and 50 would read the heap after the 10th and the 50th file. They must be
  // positive whole numbers in rising order, since the loop ends only when each has been met.
  // Numbered paths make every file a new one.
  for (let count = 1; heaps.length < fileCounts.length; count++) {
    await openFile(`/file-${count}.ts`);
    closeFile();
    if (count === fileCounts[heaps.length]) heaps.push(await heapInUse());
  }

  const size = { width: 595, height: 842 };
  const pdf = makePdf(Array.from({ length: PAGES }, (_, index) => ({ ...size, text: [`This is page ${index + 1}.`] })));
  const reading = await watchHolds();
  // Rendering into the same root takes the side panel away, so the viewer has the view to itself.
  root.render(<PdfViewer blob={pdf} name="plan.pdf" />);
  await until(() => view.textContent?.includes(`/ ${PAGES}`));
  const scroller = view.querySelector('.overflow-auto') as HTMLElement;
  for (let step = 1; step <= 20; step++) {
    // The height is read anew at each step, as it may change while pages are drawn. The last step
    // asks for more than is possible, and the browser stops at the end.
    scroller.scrollTop = (scroller.scrollHeight * step) / 20;
    await rest(100);
  }
  const read = await reading.end();
  root.unmount();
  endSession();
  return { bare, typed, opened, merged, read, heaps };
}

/**
 * Looks for the textarea afresh on each call and skips hidden ones, so callers need not hold on to
 * an element that may be replaced.
 */
const areaInView = () => [...document.querySelectorAll('textarea')].find((area) => area.checkVisibility());

async function openFile(path: string) {
  useStore.getState().revealSidePanelTab(THREAD, { kind: 'file', path, deviceId: DEVICE }, path);
  // The label has to match as well as the text being there, or the area of the file before could
  // pass for the new one: '/file-3.ts' waits for 'file-3.ts'. An empty file would never satisfy
  // this.
  await until(() => areaInView()?.ariaLabel === path.slice(1) && areaInView()?.value);
}

function closeFile() {
  const { activeTabId } = selectSidePanelForThread(useStore.getState(), THREAD);
  // Without an active tab nothing is closed.
  if (activeTabId) closePanelTab(THREAD, activeTabId);
}
