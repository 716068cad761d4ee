import type { PlayedCall } from '../played-calls';
import { askGitHub } from './github';
import { askLinear } from './linear';
import { askSlack } from './slack';
import { askX } from './x';

/** What the agent can ask each service, with good answers. Clients show all of them as cards. */
export const services: ReadonlyMap<string, (now: number) => PlayedCall[]> = new Map([
  ['GitHub', askGitHub],
  ['Linear', askLinear],
  ['Slack', askSlack],
  ['X', askX],
]);

export const cardCalls = (now: number): PlayedCall[] => [...services.values()].flatMap((asked) => asked(now));
