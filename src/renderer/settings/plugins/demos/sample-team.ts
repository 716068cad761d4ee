/** The people in all demonstrations. In each, they work on the same things. */
export const IDA = 'Ida Strand';
export const OLU = 'Olu Reed';
export const KAI = 'Kai Moss';

export const handleOf = (name: string): string => name.toLowerCase().replaceAll(' ', '-');
