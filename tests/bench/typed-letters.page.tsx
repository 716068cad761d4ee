import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { ConversationView } from '../../src/renderer/conversation/conversation-view';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { addFiles } from '../../src/renderer/store/composer/attached-files';
import { rowEvents } from './sample-records';
import { openHistoryStore } from './thread-store';
import { paintedRows, rest } from './watch-holds';
import '../../src/renderer/styles/app.css';

const THREAD = '00000000-0000-4000-8000-000000000001';
const STEP = '00000000-0000-4000-8000-000000000002';
const ROWS = 5000;
/** How long streamed text goes on after it has arrived, since it is shown more slowly. */
const FLOW_MS = 4000;
const DRAFT = 'What I meant to say is a little longer than usual. '.repeat(400).slice(0, 20_000);

/**
 * Returns how long letters take in a bare text area, and in the composer of a long thread: alone, while the agent
 * writes, and while an image is attached.
 */
export default async function measure() {
  const box = document.body.appendChild(document.createElement('textarea'));
  box.style.cssText = 'width: 850px; height: 200px';
  box.value = DRAFT;
  box.focus();
  const bare = await typeLetters();
  box.remove();

  Object.assign(globalThis, {
    desktopBridge: { platform: 'linux', getDeviceId: async () => null, onPowerResume: () => () => {} },
  });
  bindAppStore(useStore);
  await loadMarkdown();
  const history = rowEvents(ROWS, 100);
  const { store, state, receive } = openHistoryStore(() => history);
  startSession().store = store;
  await state().openThread(THREAD);
  const slot = `thread:${THREAD}`;
  useStore.getState().setInputDraft(slot, DRAFT);
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'display: flex; flex-direction: column; height: 700px; width: 900px';
  const root = createRoot(view);
  root.render(<ConversationView threadId={THREAD} isActive isCovered={false} />);
  await paintedRows(view, ROWS);
  await rest(500);

  const alone = await typeLetters();
  useStore.getState().setInputDraft(slot, '');
  const writing = setInterval(
    () => receive(JSON.stringify({ type: 'task.stream', durable: false, event_id: STEP, chunk: 'and so on ' })),
    20,
  );
  await rest(1000); // the first words are slower
  const besideAgent = await typeLetters();
  clearInterval(writing);
  await rest(FLOW_MS);
  const picture = await drawPicture();
  const typing = typeLetters();
  await rest(500); // until the recording has started
  addFiles(slot, [picture]);
  const besideImage = await typing;

  const written = useStore.getState().inputDraft(slot).length;
  if (written !== besideAgent.length + besideImage.length)
    throw new Error(`${written} letters have arrived in the composer.`);
  root.unmount();
  endSession();
  return { bare, alone, besideAgent, besideImage };
}

/** Draws a picture as large as a camera's, without plain areas, which would be quick to compress. */
async function drawPicture(): Promise<File> {
  const canvas = new OffscreenCanvas(4000, 3000);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Nothing can be drawn.');
  for (let line = 0; line < 3000; line++) {
    context.fillStyle = `hsl(${line} 60% ${30 + (line % 50)}%)`;
    context.fillRect((line * 37) % 4000, line, 2000, 1 + (line % 7));
  }
  return new File([await canvas.convertToBlob()], 'picture.png', { type: 'image/png' });
}
