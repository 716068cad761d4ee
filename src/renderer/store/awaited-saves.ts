import { createStore } from 'zustand/vanilla';

const awaited = createStore<readonly Promise<unknown>[]>(() => []);

/** Saves that are on their way to the gateway, and would be lost if the window closed now. */
export const awaitedSaves = awaited.getState;
/** Calls the listener when these saves change. Returns a function that removes it. */
export const onAwaitedSaves = awaited.subscribe;

/** `save` must not fail. */
export async function holdWindowFor(save: Promise<unknown>) {
  awaited.setState([...awaitedSaves(), save], true);
  await save;
  awaited.setState(
    awaitedSaves().filter((other) => other !== save),
    true,
  );
}
