/** What frames that draw can be asked for, by name. */
export type Skills = typeof import('./frame/svg') & typeof import('./frame/pdf');

export type Skill = keyof Skills;

export interface Question {
  id: number;
  skill: Skill;
  request: Parameters<Skills[Skill]>[0];
}

export type Answer = { id: number } & ({ result: unknown } | { error: Pick<Error, 'name' | 'message'> });

/** The styles that put a piece of a page's text in its place, in the order in which a frame tells their values. */
export const TEXT_STYLES = ['left', 'top', 'font-family', '--font-height', '--scale-x', '--rotate'];
