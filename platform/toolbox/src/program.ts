import { GatewayLink, LINK_TIMES, type LinkEvent } from './gateway-link';
import { parseMessage } from './message';
import { splitRecords } from './split-records';

const CONTROL_PROTOCOL = 1;

type Command =
  | { type: 'config.set'; gateway_url: string; token: string }
  | { type: 'kick'; reason: string }
  | { type: 'park'; reason: string };

/**
 * Runs the toolbox as a child of the application. It reads commands from standard input, reports states on standard
 * output, and logs to standard error.
 */
export function runSupervised(): void {
  const report = (event: LinkEvent | { type: 'hello'; version: string; control_protocol: number }) =>
    process.stdout.write(`${JSON.stringify(event)}\n`);
  const log = (line: string) => process.stderr.write(`${line}\n`);
  const link = new GatewayLink({ ...LINK_TIMES, report, log });

  const obey = (command: Command | null) => {
    if (command?.type === 'config.set') link.configure(command.gateway_url, command.token);
    else if (command?.type === 'kick') link.kick();
    else if (command?.type === 'park') link.park(command.reason);
    else log(`unknown command type=${(command as { type: string } | null)?.type}`);
  };
  const end = () => {
    link.close();
    process.exit();
  };

  report({ type: 'hello', version: __VORN_CLIENT_VERSION__, control_protocol: CONTROL_PROTOCOL });
  process.stdin.on(
    'data',
    splitRecords(0x0a, (line) => obey(parseMessage<Command>(line.toString()))),
  );
  // The streams close when the application ends.
  process.stdin.on('end', end).on('error', end);
  process.stdout.on('error', end);
  process.on('SIGTERM', end);
}
