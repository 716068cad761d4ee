import * as svg from './svg';

/** What frames that draw can be asked for, by name. */
export type Skills = typeof svg & typeof import('./pdf');

export interface Question {
  skill: keyof Skills;
  request: unknown;
}

export type Answer = { result: unknown } | { error: Pick<Error, 'name' | 'message'> };

addEventListener('message', async ({ data: { skill, request }, ports: [port] }: MessageEvent<Question>) => {
  const ask = async () => {
    const skills = (skill in svg ? svg : await import('./pdf')) as Skills;
    port?.postMessage('begins'); // what it takes to load our own code is not the file's fault
    return (skills[skill] as (request: unknown) => Promise<unknown>)(request);
  };
  const answer: Answer = await ask().then(
    (result) => ({ result }),
    ({ name, message }: Error) => ({ error: { name, message } }),
  );
  port?.postMessage(answer);
});
