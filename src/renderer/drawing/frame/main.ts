import * as svg from './svg';

/** What frames that draw can be asked for, by name. */
export type Skills = typeof svg & typeof import('./pdf');

export interface Question {
  skill: keyof Skills;
  request: unknown;
}

export type Answer = { result: unknown } | { error: Pick<Error, 'name' | 'message'> };

addEventListener('message', async ({ data, ports: [port] }: MessageEvent<Question>) => {
  const answer: Answer = await ask(data).then(
    (result) => ({ result }),
    ({ name, message }: Error) => ({ error: { name, message } }),
  );
  port?.postMessage(answer);
});

async function ask({ skill, request }: Question): Promise<unknown> {
  const skills = (skill in svg ? svg : await import('./pdf')) as Skills;
  return (skills[skill] as (request: unknown) => Promise<unknown>)(request);
}
