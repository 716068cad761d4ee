/** What frames that draw can be asked for, by name. */
export type Skills = typeof import('./frame/svg') & typeof import('./frame/pdf');

export type Skill = keyof Skills;

export interface Question {
  skill: Skill;
  request: Parameters<Skills[Skill]>[0];
}

export type Answer = { result: unknown } | { error: Pick<Error, 'name' | 'message'> };
