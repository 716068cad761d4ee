import { send, TestClient } from '@vorn/gateway/test-client';

/** The cloud machine that the service lends everyone, used directly and not through the application. */
export class SecondDevice {
  constructor(private readonly gateway: string) {}

  /** Runs a command in the machine's shell. Returns what it prints. */
  async run(command: string): Promise<string> {
    const client = await TestClient.signIn(this.gateway);
    const path = `/api/devices/${await this.#idOnceOnline(client)}/proc/proc.bash`;
    const { status, body } = await client.call('POST', path, { version: 2, input: { command } });
    if (status !== 200 || body.exit_code !== 0) throw new Error(`"${command}" failed: ${JSON.stringify(body)}`);
    return body.output.segments.map(({ text }: { text: string }) => text).join('');
  }

  /** Returns the machine's id once it is online, which takes a moment after the gateway's start. */
  async #idOnceOnline(client: TestClient): Promise<string> {
    for (;;) {
      const { devices } = (await client.call('GET', '/api/devices')).body;
      const worker = devices.find((device: { is_worker: boolean }) => device.is_worker);
      if (worker.is_online) return worker.device_id;
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }

  /** Gives the device a fault from now on, in the gateway's terms. */
  async suffer(trouble: object) {
    const answer = await send(`${this.gateway}/_devices`, 'POST', { device: 'worker', ...trouble });
    if (answer.status !== 204) throw new Error(`The device goes on: ${JSON.stringify(answer)}`);
  }
}
