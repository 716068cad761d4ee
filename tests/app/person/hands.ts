import { setTimeout as wait } from 'node:timers/promises';
import type { Locator, Page } from 'playwright';

/** Longer than prompts and running work ignore clicks after they have come or changed. */
export const SETTLING_MS = 700;

/** How long a button is down in each half of a double click. */
const DOUBLE_CLICK_MS = 60;

/** How long a step may take, if it may fail because its target can vanish meanwhile. */
export interface Patience {
  timeout: number;
}

/**
 * What people do at any place of the window. Each other file of this folder adds the words for one place to those of
 * another file, and `Person` has them all.
 */
export class Hands {
  /** `window.page` changes after a crash. With `readsSubagent`, the transcript is a subagent's in the side panel. */
  constructor(
    protected readonly window: { readonly page: Page },
    protected readonly readsSubagent = false,
    private readonly clicks = 1,
  ) {}

  protected async press(button: Locator, patience?: Patience) {
    if (this.clicks === 1) return button.click(patience);
    await button.hover(patience);
    const box = await button.boundingBox();
    if (!box) throw new Error('The button has gone.');
    const place = { x: box.x + box.width / 2, y: box.y + box.height / 2, button: 'left' as const };
    const session = await this.page.context().newCDPSession(this.page);
    // A busy machine may take a second for each half. With these times, it is a double click all the same.
    let time = Date.now();
    for (const clickCount of [1, 2]) {
      for (const type of ['mousePressed', 'mouseReleased'] as const) {
        await session.send('Input.dispatchMouseEvent', { type, ...place, clickCount, timestamp: time / 1000 });
        await wait(DOUBLE_CLICK_MS);
        time += DOUBLE_CLICK_MS;
      }
    }
    await session.detach();
  }

  /** Presses what may just have come up. Clicks that are too early to be meant for it don't count. */
  protected async pressWhenSeen(button: Locator, patience?: Patience) {
    await button.waitFor(patience);
    await this.settle();
    await this.press(button, patience);
  }

  /** Waits until clicks count for what has just come or moved. A busy window draws it late. */
  protected async settle() {
    await this.page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
    await wait(SETTLING_MS);
  }

  get page(): Page {
    return this.window.page;
  }

  /** All text in the window. */
  screen(): Promise<string> {
    return this.page.locator('body').innerText();
  }

  protected button(name: string): Locator {
    return this.page.getByRole('button', { name, exact: true });
  }

  protected field(name: string): Locator {
    return this.page.getByRole('textbox', { name, exact: true });
  }

  /** The text in a field. */
  textIn(field: Locator): Promise<string> {
    return field.inputValue();
  }

  /** Presses Tab, or Shift+Tab, until the control with this name has the focus. */
  async tabTo(name: string, key: 'Tab' | 'Shift+Tab' = 'Tab') {
    const focused = this.page.locator(':focus');
    const wanted = focused.and(this.button(name).or(this.field(name)));
    for (let step = 0; step < 40; step++) {
      await this.page.keyboard.press(key);
      if ((await wanted.count()) > 0) return;
    }
    throw new Error(`No key leads to "${name}".`);
  }

  async paste(text: string) {
    await this.page.locator(':focus').evaluate((field, text) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/plain', text);
      field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    }, text);
  }

  /** Composes a word with an input method, in these steps. */
  async compose(...steps: string[]) {
    const session = await this.page.context().newCDPSession(this.page);
    for (const text of steps) {
      await session.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    }
    await session.send('Input.insertText', { text: String(steps.at(-1)) });
    await session.detach();
  }

  /** Changes the time zone while the person is away, and comes back to the window. */
  async moveTo(timezoneId: string) {
    const session = await this.page.context().newCDPSession(this.page);
    await session.send('Emulation.setTimezoneOverride', { timezoneId }); // lasts as long as the session
    await this.comeBack();
  }

  /** Tells the window whether it is in use. The browser without a screen takes all windows to be. */
  async setInUse(isInUse: boolean) {
    await this.page.evaluate((isInUse) => {
      document.hasFocus = () => isInUse;
      dispatchEvent(new Event(isInUse ? 'focus' : 'blur'));
    }, isInUse);
  }

  /** Returns to the window from another program, like a shell. */
  async comeBack() {
    await this.page.evaluate(() => dispatchEvent(new Event('focus')));
  }

  /** Returns for how many milliseconds at most the window drew nothing meanwhile. */
  async longestPauseDuring(act: () => Promise<unknown>): Promise<number> {
    const watch = await this.page.evaluateHandle(() => {
      const watch = { longest: 0, last: performance.now() };
      requestAnimationFrame(function look(now) {
        watch.longest = Math.max(watch.longest, now - watch.last);
        watch.last = now;
        requestAnimationFrame(look);
      });
      return watch;
    });
    await act();
    return watch.evaluate(({ longest }) => longest);
  }
}
