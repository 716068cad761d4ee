import type { StandardItem } from '../menu';

/** What a page tells the main process. */
export type PageMessage =
  | { type: 'request'; id: number; channel: string; args: unknown[] }
  | { type: 'one-way'; channel: string; args: unknown[] }
  /** The next base64 piece of a byte array that a later message contains. */
  | { type: 'piece'; id: number; data: string }
  | LongMessage;

/** What the main process tells a page. */
export type MainMessage =
  | { type: 'answer'; id: number; value: unknown }
  | { type: 'failure'; id: number; error: string }
  | { type: 'event'; channel: string; payload: unknown }
  | LongMessage;

/** The text of another message, which is quicker on its way as bytes. */
interface LongMessage {
  type: 'long';
  text: Uint8Array;
}

/** One-way channels on which the shell's own script reports what happens to a page. */
export interface PageReports {
  'shell:focus': [focused: boolean];
  'shell:bounds': [];
  /** An item was chosen, or its shortcut pressed. */
  'shell:menu': [id: number];
  'shell:mouse-navigation': [direction: 'back' | 'forward'];
  'shell:navigation': [url: string];
  'shell:window-open': [url: string];
}

/** The application's menu on its way to the pages. */
export interface PageMenu {
  menus: { title: string; items: (PageMenuItem | 'separator')[] }[];
  /** Taken from the page, also while nothing is drawn. */
  shortcuts: [shortcut: string, id: number][];
}

export interface PageMenuItem {
  id: number;
  label: string;
  /** Its shortcut as people read it; empty when it has none. */
  keys: string;
  standard?: StandardItem;
}
