/** What the host knows of its network and of sleep. Functions that take a listener return one that removes it. */
export interface Connectivity {
  isOnline(): boolean;
  /** Calls the listener only when the state really changes. */
  onOnlineChange(listener: (online: boolean) => void): () => void;
  /** Calls the listener when the machine has woken up. Sockets may then be dead without a close event. */
  onResume(listener: () => void): () => void;
  /** Calls the listener for each answer of the gateway: to a request, or `tellOfAnswer`. */
  onAnswer(listener: () => void): () => void;
  /** Sockets call this when they open. */
  tellOfAnswer(): void;
}

export const alwaysOnline: Connectivity = {
  isOnline: () => true,
  onOnlineChange: () => () => {},
  onResume: () => () => {},
  onAnswer: () => () => {},
  tellOfAnswer: () => {},
};
