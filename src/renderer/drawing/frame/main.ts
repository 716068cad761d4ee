import type { Answer, Question, Skills } from '../skills';
import * as pdf from './pdf';
import * as svg from './svg';

const skills: Skills = { ...svg, ...pdf };

addEventListener('message', ({ ports: [port] }) => {
  if (!port) return;
  port.onmessage = async ({ data: { id, skill, request } }: MessageEvent<Question>) => {
    const ask: (request: never) => Promise<unknown> = skills[skill];
    const answer: Answer = await ask(request as never).then(
      (result) => ({ id, result }),
      ({ name, message }: Error) => ({ id, error: { name, message } }),
    );
    port.postMessage(answer);
  };
});
