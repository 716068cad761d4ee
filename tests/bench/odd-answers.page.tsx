import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { breakField, fieldsOf, valueAt } from '@vorn/gateway/agent/cards/break-fields';
import { cardCalls } from '@vorn/gateway/agent/cards/services';
import type { JsonObject } from '@vorn/gateway/server/fields';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { connectorCall } from '../../src/renderer/connectors/sample-calls';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { SampleToolScope } from '../../src/renderer/tools/sample-tool-scope';
import { ToolRow } from '../../src/renderer/tools/tool-row';
import { rest, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

/** Of a text without a space, of words, and of half a link after the other. */
const LONG_TEXTS = ['x', 'goat ', '[a](<b> '].map((piece) => piece.repeat(2 ** 20 / piece.length));

const view = document.body.appendChild(document.createElement('div'));
view.style.cssText = 'height: 700px; width: 760px; overflow: auto';

/** The holds of the page, in milliseconds, while a text of a service's answer is a megabyte long, and where that was. */
export default async function measure() {
  Object.assign(globalThis, { desktopBridge: { platform: 'linux', getLinkImage: async () => null } });
  await loadMarkdown();
  const holds: { hold: number; place: string }[] = [];
  for (const { input, metadata } of cardCalls(Date.now())) {
    const tool = String(input.tool_name);
    const { structured } = metadata as { structured: JsonObject };
    for (const path of fieldsOf(structured).filter((path) => typeof valueAt(structured, path) === 'string')) {
      const show = () =>
        showEach(LONG_TEXTS.map((text) => connectorCall({ tool, structured: breakField(structured, path, text) })));
      if (!(await seemsToHold(show))) continue;
      const watch = await watchHolds();
      await show();
      holds.push({ hold: await watch.end(), place: `${tool} ${path.join('.')}` });
    }
  }
  return holds.toSorted((a, b) => b.hold - a.hold);
}

async function showEach(calls: readonly ToolCallInfo[]) {
  for (const call of calls) {
    const root = createRoot(view);
    flushSync(() =>
      root.render(
        <SampleToolScope>
          <ToolRow toolCalls={[call]} collapsed={false} skipEntrance />
        </SampleToolScope>,
      ),
    );
    await rest(30);
    root.unmount();
  }
}

/** To watch what the processor does takes a second each time. Without it, other programs count as well. */
async function seemsToHold(act: () => Promise<void>) {
  let hasHeld = false;
  const observer = new PerformanceObserver(() => {
    hasHeld = true;
  });
  observer.observe({ type: 'longtask' });
  await act();
  await rest(20); // it is told later
  observer.disconnect();
  return hasHeld;
}
