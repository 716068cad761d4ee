import type { StandardItem } from '../menu';

/** Messages from a page to the main process. */
export type PageMessage =
  | { type: 'request'; id: number; channel: string; args: unknown[] }
  | { type: 'one-way'; channel: string; args: unknown[] }
  /** A piece of a byte array, in base64. A later message contains the array. */
  | { type: 'piece'; id: number; data: string }
  | LongMessage;

/** Messages from the main process to a page. */
export type MainMessage =
  | { type: 'answer'; id: number; value: unknown }
  | { type: 'failure'; id: number; error: string }
  | { type: 'event'; channel: string; payload: unknown }
  | LongMessage;

/** Another message whose text is sent as bytes, since that is faster for long texts. */
interface LongMessage {
  type: 'long';
  text: Uint8Array;
}

/** The one-way channels on which the shell's script in the page reports events. */
export interface PageReports {
  'shell:focus': [focused: boolean];
  'shell:bounds': [];
  /** The user has chosen an item that the main process runs, or pressed its shortcut. */
  'shell:menu': [id: number];
  'shell:mouse-navigation': [direction: 'back' | 'forward'];
  'shell:navigation': [url: string];
  'shell:window-open': [url: string];
}

/** The application's menu in the form that pages get. */
export interface PageMenu {
  menus: { title: string; items: (PageMenuItem | 'separator')[] }[];
  /** Shortcuts that the page hands over, even while no menu is drawn. */
  shortcuts: [shortcut: string, id: number][];
  /** What items raise in the page itself, by their ids. The page hands over all others. */
  events: Record<number, string>;
}

export interface PageMenuItem {
  id: number;
  label: string;
  /** The shortcut in the form that people read; empty if there is none. */
  keys: string;
  standard?: StandardItem;
}
