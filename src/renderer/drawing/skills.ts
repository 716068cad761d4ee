/** What a page asks of a frame that draws for it. */
export interface Skills {
  /** Returns an SVG of the same size that contains only a picture of this one. */
  drawSvg(svg: Blob): Promise<Blob>;
}

export type Skill = keyof Skills;

export interface Question {
  id: number;
  skill: Skill;
  request: Parameters<Skills[Skill]>[0];
}

export type Answer = { id: number } & ({ result: unknown } | { error: Pick<Error, 'name' | 'message'> });
