const LONGEST_NAME = 28;
/** The lengths of names that are looked for. Short and long ones in turn look better than equal ones. */
const TARGET_LENGTHS = [13, 20, 11];
const DEMO_TOOL_SLOTS = 4;

/** Chooses the tools that a plug-in's picture names. */
export function pickTools(names: readonly string[]): string[] {
  const left = names.filter((name) => name.length <= LONGEST_NAME);
  return TARGET_LENGTHS.flatMap((target) => {
    const distances = left.map((name) => Math.abs(name.length - target));
    return left.splice(distances.indexOf(Math.min(...distances)), 1);
  });
}

/** Chooses four tools at random, the longest name first. */
export function pickRandomTools(names: readonly string[], random: () => number = Math.random): string[] {
  const shuffled = [...names];
  for (let i = shuffled.length - 1; i > 0; i--) {
    const j = Math.floor(random() * (i + 1));
    [shuffled[i], shuffled[j]] = [shuffled[j] as string, shuffled[i] as string];
  }
  return shuffled.slice(0, DEMO_TOOL_SLOTS).sort((a, b) => b.length - a.length);
}
