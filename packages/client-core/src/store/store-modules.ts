/** Parts of the store that a host may leave out; one that is off keeps its first state and does nothing. */
export const moduleDefaults = {
  threadFeed: true,
  notifications: true,
  goals: true,
  feedback: true,
  briefing: true,
  integrations: true,
  git: true,
};

export type StoreModules = typeof moduleDefaults;
