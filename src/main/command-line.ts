import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { messageOf } from '@vorn/shell/message-of';
import { PROTOCOL_SCHEME } from './app-identity';

export interface CommandLine {
  /** Shows no window on the screen. For tests, and for machines without a screen. */
  headless: boolean;
  /** A folder for user data in place of the usual one. */
  profileDir: string | null;
  /** The port of the gateway for the "local" environment. */
  gatewayPort: number;
  /** Uses the local gateway, whatever the user has set. */
  ownGateway: boolean;
  /** Opens the pages to automated tests, and prints where to attach. */
  testPort: boolean;
  /** Signs in without a person or a browser. */
  walkSignIn: boolean;
  /** A link of the application that the operating system wants opened. */
  link: string | undefined;
}

const USAGE = 'vorn [--headless] [--profile DIR] [--test-port] [LINK]';

/** Reads the command line. Throws an error with a message for the user. */
export function parseCommandLine(args: string[], releaseBuild = __VORN_RELEASE_BUILD__): CommandLine {
  const values = parseOptions(args);
  const { profile, 'gateway-port': gatewayPort, 'walk-sign-in': walkSignIn } = values;
  if (releaseBuild && (gatewayPort !== undefined || walkSignIn)) {
    throw new Error('"--gateway-port" and "--walk-sign-in" belong to development builds.');
  }
  if (gatewayPort !== undefined && !isPort(gatewayPort)) throw new Error(`"${gatewayPort}" is no port.`);
  return {
    headless: values.headless,
    profileDir: profile === undefined ? null : resolve(profile),
    gatewayPort: Number(gatewayPort ?? 8080),
    ownGateway: gatewayPort !== undefined,
    testPort: values['test-port'],
    walkSignIn,
    link: findLink(args),
  };
}

function parseOptions(args: string[]) {
  try {
    return parseArgs({
      args,
      allowPositionals: true, // links
      options: {
        headless: { type: 'boolean', default: false },
        profile: { type: 'string' },
        'test-port': { type: 'boolean', default: false },
        'gateway-port': { type: 'string' },
        'walk-sign-in': { type: 'boolean', default: false },
      },
    }).values;
  } catch (error) {
    throw new Error(`${messageOf(error)}\n\n${USAGE}`);
  }
}

function isPort(text: string) {
  return /^\d+$/.test(text) && Number(text) > 0 && Number(text) < 65536;
}

/** Returns the application's link among the arguments of a launch. */
export function findLink(args: string[]): string | undefined {
  return args.find((argument) => argument.startsWith(`${PROTOCOL_SCHEME}://`));
}
