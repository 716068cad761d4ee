/** Names what an unsaved text belongs to. It doesn't matter which field shows it. What follows the first colon are ids. */
export type TextPlace =
  | `projectName:${string}`
  | `description:${string}`
  /** By project, or `ACCOUNT`. */
  | `instructions:${string}`
  | `threadTitle:${string}`
  /** By its thread and the answer that it is on. */
  | `comment:${string}:${string}`
  /** These two by their thread and the goal. */
  | `objective:${string}:${string}`
  | `successConditions:${string}:${string}`
  | `newTask:`
  | `taskNote:${string}`
  | `deviceName:${string}`
  | `serverName:`
  | `serverUrl:`;

/** The scope of instructions for the whole account. Any other scope is a project's id. */
export const ACCOUNT = 'account';

export type TextKind = TextPlace extends `${infer Kind}:${string}` ? Kind : never;

export function partsOfPlace(place: TextPlace): { kind: TextKind; id: string; part: string } {
  const [kind, id = '', part = ''] = place.split(':');
  return { kind: kind as TextKind, id, part };
}
