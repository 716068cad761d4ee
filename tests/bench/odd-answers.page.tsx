import { breakField, fieldsOf, valueAt } from '@vorn/gateway/agent/cards/break-fields';
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { htmlishToMarkdown } from '../../src/renderer/connectors/htmlish-to-markdown';
import { cleanTruncatedDescription, linkifyDescription } from '../../src/renderer/connectors/linear/description';
import { SlackText } from '../../src/renderer/connectors/slack/slack-text';
import { tweetTextParts } from '../../src/renderer/connectors/x/tweet-text';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { prBodySnippet } from '../../src/renderer/references/pull-request-snippet';
import { cards, pages } from '../shown-answers';
import { least } from './bench-row';
import { rest, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const repeat = (piece: string, length: number) => piece.repeat(length / piece.length);

/** Texts of a megabyte: without a space, of words, and of unfinished links. */
const LONG_TEXTS = ['x', 'goat ', '[a](<b> '].map((piece) => repeat(piece, 2 ** 20));

/** Each begins something, like a tag or a link, that never ends. */
const OPENERS =
  '<|<a|<a href="|<h1>|<b>|<b|<!--|<issue |</|<@U|<http:|[|![|](|[a](|`|```|&|&amp;|:|:a|a:|@|@a |#|$|*|**|_|-|http://|"|\n|\n\n| |\t|\n |x'.split(
    '|',
  );

const conversions: Record<string, (text: string) => unknown> = {
  'HTML in markdown': htmlishToMarkdown,
  'the first lines of a pull request': prBodySnippet,
  'a description of Linear': (text) => linkifyDescription(cleanTruncatedDescription(text)),
  'a message of Slack': (text) => SlackText({ text, query: 'goat path' }),
  'a tweet': (text) => tweetTextParts(text, { stripTrailingLink: true, stripLeadingMentions: true }),
};

const view = document.body.appendChild(document.createElement('div'));
view.style.cssText = 'height: 700px; width: 760px; overflow: auto';

/** A time in milliseconds, and what took that long. */
interface Cost {
  time: number;
  of: string;
}

const greatest = (costs: readonly Cost[]) =>
  costs.reduce((most, cost) => (cost.time > most.time ? cost : most), { time: 0, of: 'nothing' });

/**
 * Returns the longest that it takes to convert 64 KB of any text, and the longest hold of the page while a text in an
 * answer is a megabyte long.
 */
export default async function measure() {
  Object.assign(globalThis, { desktopBridge: { platform: 'linux', getLinkImage: async () => null } });
  await loadMarkdown();
  return { conversion: greatest(timeConversions()), hold: greatest(await watchLongTexts()) };
}

const timeConversions = (): Cost[] =>
  Object.entries(conversions).flatMap(([name, convert]) =>
    OPENERS.map((opener) => {
      const text = repeat(opener, 2 ** 16);
      const times = Array.from({ length: 3 }, () => {
        const start = performance.now();
        convert(text);
        return performance.now() - start;
      });
      return { time: least(times), of: `${name}, ${JSON.stringify(opener)}` };
    }),
  );

async function watchLongTexts() {
  const holds: Cost[] = [];
  for (const [name, { answer, draw }] of [...cards, ...pages]) {
    for (const path of fieldsOf(answer).filter((path) => typeof valueAt(answer, path) === 'string')) {
      const show = () => showEach(LONG_TEXTS.map((text) => draw(breakField(answer, path, text))));
      if (!(await seemsToHold(show))) continue;
      const watch = await watchHolds();
      await show();
      holds.push({ time: await watch.end(), of: `${name} ${path.join('.')}` });
    }
  }
  return holds;
}

async function showEach(drawn: readonly ReactNode[]) {
  for (const one of drawn) {
    const root = createRoot(view);
    flushSync(() => root.render(one));
    await rest(30);
    root.unmount();
  }
}

/**
 * Returns whether the page was held for a moment, maybe by other programs. This check is quick, while recording the
 * processor's time takes a second.
 */
async function seemsToHold(act: () => Promise<void>) {
  let hasHeld = false;
  const observer = new PerformanceObserver(() => {
    hasHeld = true;
  });
  observer.observe({ type: 'longtask' });
  await act();
  await rest(20); // a long task is reported later
  observer.disconnect();
  return hasHeld;
}
