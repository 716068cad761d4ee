import { send, TestClient } from '@vorn/gateway/test-client';

/** The machine that the service lends everyone, without a detour through the application. */
export class SecondDevice {
  constructor(private readonly gateway: string) {}

  /** Runs a command there, as its own shell does. Returns what it prints. */
  async run(command: string): Promise<string> {
    const client = await TestClient.signIn(this.gateway);
    const path = `/api/devices/${await this.#idOnceOnline(client)}/proc/proc.bash`;
    const { status, body } = await client.call('POST', path, { version: 2, input: { command } });
    if (status !== 200 || body.exit_code !== 0) throw new Error(`"${command}" failed: ${JSON.stringify(body)}`);
    return body.output.segments.map(({ text }: { text: string }) => text).join('');
  }

  /** It connects by itself soon after the gateway has started. */
  async #idOnceOnline(client: TestClient): Promise<string> {
    for (;;) {
      const { devices } = (await client.call('GET', '/api/devices')).body;
      const worker = devices.find((device: { is_worker: boolean }) => device.is_worker);
      if (worker.is_online) return worker.device_id;
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }

  /** What is wrong with it from now on, in the gateway's words. */
  async suffer(trouble: object) {
    const answer = await send(`${this.gateway}/_devices`, 'POST', { device: 'worker', ...trouble });
    if (answer.status !== 204) throw new Error(`The device goes on: ${JSON.stringify(answer)}`);
  }
}
