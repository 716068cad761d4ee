/** The people of all demonstrations, who work on the same things in each. */
const NAMES = ['Ida Strand', 'Olu Reed', 'Kai Moss'] as const;

export const [IDA, OLU, KAI] = NAMES;

export const handleOf = (name: string): string => name.toLowerCase().replaceAll(' ', '-');
