/** The people of all demonstrations, who work on the same things in each. */
export const IDA = 'Ida Strand';
export const OLU = 'Olu Reed';
export const KAI = 'Kai Moss';

export const handleOf = (name: string): string => name.toLowerCase().replaceAll(' ', '-');
