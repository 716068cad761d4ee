import type { Answer, Question, Skills } from '../skills';
import * as svg from './svg';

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
