import type { Todo } from '../resources/briefings';

/** The content of everyone's account in a new gateway. */

interface SampleTodo extends Partial<Omit<Todo, 'id' | 'taskId'>> {
  text: string;
  /** The title of the thread that the to-do is about. */
  thread?: string;
}

export const connections = ['google', 'github', 'linear', 'slack'] as const;
/** The connection that has expired, so that the user must sign in again. */
export const brokenConnection = 'slack';

export const settings = {
  has_completed_onboarding: true,
  global_instructions: 'Write dates as 3 May. Ask before you send anything to other people.',
  /** Later entries are marked as unread. */
  last_seen_changelog_at: '2026-11-01T08:00:00.000Z',
};

export const briefing: { hoursAgo: number; lede: string; todos: readonly SampleTodo[] } = {
  hoursAgo: 2,
  lede: `The trail map opens in under a second now, as the [speed report](https://example.com/trail-map/speed) says. ⟦github_pr:example/trail-map#42⟧ is approved and only waits for its last check.

For the trails that close in autumn (⟦linear:MAP-17⟧) one thing is missing, and only you know it: **the day from which on a trail counts as closed**.

Four people asked about the sofa that you want to give away. \`price-list.pdf\` never reached the printer in the shop.`,
  todos: [
    {
      text: 'Say when a trail counts as closed',
      detail: 'The huts close on 1 October. Snow comes earlier in some years.',
      source: 'suggested',
      origin: 'vorn',
      thread: 'Which trails may close in autumn?',
    },
    { text: 'Merge ⟦github_pr:example/trail-map#42⟧', source: 'suggested', origin: 'github', who: 'Noor Haddad' },
    {
      text: 'Put the dates from [the huts](https://example.com/huts) into **one** table, before the printed map goes out on Friday',
      source: 'suggested',
      origin: 'linear',
      who: 'Noor Haddad',
    },
    {
      text: 'Tell Mette which day she can fetch the sofa',
      detail: 'She has a van on Thursday and on Saturday morning.',
      source: 'suggested',
      origin: 'gmail',
      who: 'Mette Lund',
    },
    { text: 'Choose a day to paint the kitchen', source: 'suggested', origin: 'slack', who: '#new-flat' },
    { text: 'Order boxes for the move', detail: 'About 40, and two for clothes', pinned: true },
    { text: 'Send the new price list to the printer', bucket: 'completed' },
    { text: 'Renew the parking permit', source: 'suggested', origin: 'calendar', bucket: 'completed' },
    { text: 'Read about new map projections', source: 'suggested', origin: 'news', bucket: 'recently_deleted' },
  ],
};

interface Workday {
  daysAgo: number;
  /** Tokens that the model has read, in thousands. */
  read: number;
  written: number;
  /** Without it, the usual model. */
  model_id?: string;
}

/** The agent's token usage on some days of the past weeks. */
export const workdays: readonly Workday[] = [
  { daysAgo: 1, read: 410, written: 22 },
  { daysAgo: 2, read: 640, written: 31, model_id: 'tamsel-deep' },
  { daysAgo: 4, read: 180, written: 9 },
  { daysAgo: 5, read: 820, written: 40, model_id: 'tamsel-deep' },
  { daysAgo: 8, read: 530, written: 18 },
  { daysAgo: 9, read: 260, written: 12 },
  { daysAgo: 12, read: 700, written: 35, model_id: 'tamsel-deep' },
  { daysAgo: 16, read: 150, written: 6 },
  { daysAgo: 19, read: 480, written: 27 },
  { daysAgo: 23, read: 350, written: 15 },
];
