import type { Answer, Question, Skills } from '../skills';
import * as svg from './svg';

addEventListener('message', ({ ports: [port] }) => {
  if (!port) return;
  port.onmessage = async ({ data: { id, skill, request } }: MessageEvent<Question>) => {
    const answer: Answer = await ask(skill, request).then(
      (result) => ({ id, result }),
      ({ name, message }: Error) => ({ id, error: { name, message } }),
    );
    port.postMessage(answer);
  };
});

async function ask(skill: Question['skill'], request: unknown): Promise<unknown> {
  const skills = (skill in svg ? svg : await import('./pdf')) as Skills;
  return (skills[skill] as (request: unknown) => Promise<unknown>)(request);
}
