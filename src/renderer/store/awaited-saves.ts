import { createStore } from 'zustand/vanilla';

const awaited = createStore<readonly Promise<unknown>[]>(() => []);

/** What is on its way to the gateway, and lost if the window goes before. */
export const awaitedSaves = awaited.getState;
/** The listener hears when they change. Returns what removes it. */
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
