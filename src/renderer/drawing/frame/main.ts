import type { Answer, Question, Skills } from '../skills';
import { drawSvg, svgToPng } from './svg';

const skills: Skills = { drawSvg, svgToPng };

addEventListener('message', ({ ports: [port] }) => {
  if (!port) return;
  port.onmessage = async ({ data: { id, skill, request } }: MessageEvent<Question>) => {
    const answer: Answer = await skills[skill](request as never).then(
      (result) => ({ id, result }),
      ({ name, message }: Error) => ({ id, error: { name, message } }),
    );
    port.postMessage(answer);
  };
});
