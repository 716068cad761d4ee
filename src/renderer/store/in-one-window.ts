/** Runs the task while no other window of this machine runs one of the same name. */
export const inOneWindow = <Answer>(name: string, task: () => Promise<Answer>): Promise<Answer> =>
  navigator.locks.request(name, task);
