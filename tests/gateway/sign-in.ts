import { TestClient } from '@vorn/gateway/test-client';
import { createHttpPort, type HttpPort } from '@vorn/gateway-api/http-port';
import { createFetchPlatform, RestClient, type RestConfig } from '@vorn/gateway-api/rest-client';
import type { VThread } from '@vorn/gateway-api/thread';
import { parseServerPendingPrompt, type ServerPendingPrompt } from '@vorn/gateway-api/thread-event-prompts';
import { threads } from '@vorn/gateway-api/threads';

/** Signs a person in. `http` is for the client's functions, `client` calls the gateway without them. */
export async function signIn(url: string, person = 0) {
  const client = await TestClient.signIn(url, person);
  const config: RestConfig = {
    baseURL: () => url,
    authToken: () => client.token,
    clientVersion: '1.0.0+test',
    extraHeaders: {},
    waitForOnline: async () => true,
  };
  return { client, config, http: createHttpPort(config, new RestClient(createFetchPlatform(config))) };
}

/** Returns one of the threads that a new gateway starts with. */
export async function findSample(http: HttpPort, title: string): Promise<VThread> {
  const sample = (await threads.listAll(http)).items.find((thread) => thread.title === title);
  if (!sample) throw new Error(`There is no sample "${title}".`);
  return sample;
}

/** Returns the prompt that a thread waits for. */
export async function openPrompt(http: HttpPort, threadId: string): Promise<ServerPendingPrompt> {
  const prompt = parseServerPendingPrompt((await threads.get(http, threadId)).pendingPrompts[0]);
  if (!prompt) throw new Error('The thread waits for nobody.');
  return prompt;
}
