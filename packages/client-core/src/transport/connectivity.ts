/** What the host knows of its network and of sleep. Every subscription returns its own removal. */
export interface Connectivity {
  isOnline(): boolean;
  /** Hears real changes only. */
  onOnlineChange(listener: (online: boolean) => void): () => void;
  /** The machine woke up: sockets may be dead without having said so. */
  onResume(listener: () => void): () => void;
}

export const alwaysOnline: Connectivity = {
  isOnline: () => true,
  onOnlineChange: () => () => {},
  onResume: () => () => {},
};
