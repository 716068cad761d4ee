import { GatewayError } from '../frame/gateway-error';
import type { Scenario } from './conversation';
import { lookAround } from './look-around';

/** The first word of a message can name one of these. */
const scenarios = new Map<string, Scenario>([['look', lookAround]]);

export function findScenario(name: string): Scenario {
  const scenario = scenarios.get(name);
  if (scenario) return scenario;
  throw new GatewayError(400, 'INVALID_REQUEST', `There are the scenarios ${[...scenarios.keys()].join(', ')}.`);
}

export function scenarioFor(message: string): Scenario {
  const [word = ''] = message.trim().toLowerCase().split(/\s/, 1);
  return scenarios.get(word) ?? lookAround;
}
