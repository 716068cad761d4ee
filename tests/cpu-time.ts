/** How many ms an action keeps the processor busy. Other programs on the machine hardly change that. */
export function cpuTime(action: () => unknown) {
  const begin = process.cpuUsage();
  action();
  return process.cpuUsage(begin).user / 1000;
}
