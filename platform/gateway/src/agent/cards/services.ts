import type { PlayedCall } from '../played-calls';
import { askGitHub } from './github';
import { askLinear } from './linear';
import { askSlack } from './slack';
import { askX } from './x';

/** What each can be asked, with good answers. Clients show all of it as cards. */
export const services: ReadonlyMap<string, (now: number) => PlayedCall[]> = new Map([
  ['GitHub', askGitHub],
  ['Linear', askLinear],
  ['Slack', askSlack],
  ['X', askX],
]);

export const cardCalls = (now: number): PlayedCall[] => [...services.values()].flatMap((asked) => asked(now));
