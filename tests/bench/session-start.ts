/*
 * Measures what a session start adds to fetching a long thread list. A gateway's data file is
 * first filled with the records of a busy account, then a page connects to that gateway with its
 * port and token and times both ways. The ratio of the two times becomes the only row, and the
 * temporary folder with the data file goes once the row is made.
 */
import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import { startGateway } from '@vorn/gateway/start-gateway';
import { TestClient } from '@vorn/gateway/test-client';
import { setLocalGatewayPort } from '@vorn/gateway-api/environments';
import type { BenchRow } from './bench-row';
import { runInPage } from './run-in-page';
import { projectRecords, threadRecords, workspaceRecords } from './sample-records';
import type { default as measure } from './session-start.page';
import { withTemporaryFolder } from './temporary-folder';

const THREADS = 10_000;

/** Compares how soon a busy account sees its threads with merely fetching and reading the same pages. */
export default async function sessionStart(): Promise<BenchRow[]> {
  return withTemporaryFolder(async (folder) => {
    const { gateway, token } = await openBusyAccount(join(folder, 'state'));
    setLocalGatewayPort(gateway.port); // the page's security policy then allows this port
    const entry = join(import.meta.dirname, 'session-start.page.ts');
    const { list, session } = await runInPage<ReturnType<typeof measure>>(entry, { port: gateway.port, token });
    // Closed before the folder that holds its data file is removed.
    await gateway.close();
    return [
      {
        name: 'session start to a list of 10 000 threads, against the list alone',
        ratio: session / list,
        bound: 2,
        figures: { 'list alone': `${list.toFixed(0)} ms`, 'from session start': `${session.toFixed(0)} ms` },
      },
    ];
  });
}

/** Starts a gateway with a busy account. The gateway's file holds one record per line. */
async function openBusyAccount(data: string) {
  // This first gateway is only there to create the account: the sign-in gives the user id that the
  // records below are filed under, and the token that the page later uses with the second gateway.
  const empty = await startGateway({ port: 0, data });
  const client = await TestClient.signIn(empty.url);
  const { user } = (await client.call('GET', '/api/session')).body;
  // The records are appended between the two gateways' runs, so the second one finds them in the
  // file when it starts.
  await empty.close();
  const tables = {
    projects: projectRecords(),
    workspaces: workspaceRecords(THREADS),
    threads: threadRecords(THREADS),
  };
  for (const [table, records] of Object.entries(tables)) {
    // For a user id of 7, a thread becomes ["threads/7", its id, the record]. Each line ends with
    // its own newline, so the next table's append begins on a new line.
    const lines = records.map((record) => `${JSON.stringify([`${table}/${user.id}`, record.id, record])}\n`);
    await appendFile(data, lines.join(''));
  }
  return { gateway: await startGateway({ port: 0, data }), token: client.token };
}
