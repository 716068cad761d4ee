import type { AppSlice } from '../app-state';
import { boundAppStore } from '../bound-app-store';

/** Text that the user has handed over, like a message or an answer. */
export interface SentText {
  text: string;
  /** The thread to which it goes, if that exists already. */
  threadId: string | null;
  /** The composer that it has left. Absent if it was written elsewhere. */
  slot?: string;
}

interface AwaitedSave {
  save: Promise<unknown>;
  /** What the user would have to write again if this were lost. */
  sent?: SentText;
}

export interface AwaitedSavesSlice {
  /** What is on its way to the gateway, and would be lost if the window closed now. */
  awaitedSaves: readonly AwaitedSave[];
}

export const awaitedSavesSessionDefaults = () => ({ awaitedSaves: [] });

export const createAwaitedSavesSlice: AppSlice<AwaitedSavesSlice> = awaitedSavesSessionDefaults;

/** Keeps the window open until `save` has succeeded or failed. */
export async function holdWindowFor(save: Promise<unknown>, sent?: SentText) {
  const { setState } = boundAppStore();
  const hasContent = sent && (sent.text || sent.slot); // a message may have only attachments
  const awaited = { save: Promise.allSettled([save]), sent: hasContent ? sent : undefined };
  setState(({ awaitedSaves }) => ({ awaitedSaves: [...awaitedSaves, awaited] }));
  await awaited.save;
  setState(({ awaitedSaves }) => ({ awaitedSaves: awaitedSaves.filter((other) => other !== awaited) }));
}
