/*
 * Runs git commands through the agent's tools, and makes a small example repository if the
 * thread's folder isn't in one. The files are written first, then a shell script commits them one
 * by one, and at last some changes are left uncommitted. The order matters, since the script
 * commits files by name and the later changes need them in the history. Each tool call works in
 * the folder where the thread has been settled, so that has to happen first.
 */
import { GatewayError } from '../server/gateway-error';
import type { Conversation, Scenario } from './conversation';
import type { ToolAnswer } from './tools';

/** Long enough that git commands don't become jobs on a busy machine. */
const wait_seconds = 60;

const bash = (conversation: Conversation, command: string, why: string) =>
  conversation.callTool('bash', { command, wait_seconds }, why);

/** Runs a command, which the message can name: "run git status". */
export const runCommand: Scenario = async (conversation) => {
  // A message without a command falls back to "git status".
  const { outcome, text } = await bash(conversation, conversation.order || 'git status', 'I do that.');
  await conversation.say(outcome === 'success' ? 'Done.' : `That did not work. ${text}`);
};

/**
 * The edits in makeRepository search this text for "COUNT = 24" and "export const isFree =", so
 * both must stay in it, word for word.
 */
const BERTHS = `export interface Berth {
  id: number;
  lengthInMetres: number;
  boat: string | null;
}

const COUNT = 24;

/** Every third one is long enough for a trawler. */
export const berths: Berth[] = Array.from({ length: COUNT }, (_, index) => ({
  id: index + 1,
  lengthInMetres: index % 3 === 0 ? 24 : 12,
  boat: null,
}));

export const isFree = ({ boat }: Berth) => boat === null;

export const freeBerths = () => berths.filter(isFree);

export function findBerth(lengthInMetres: number): Berth | undefined {
  return freeBerths()
    .filter((berth) => berth.lengthInMetres >= lengthInMetres)
    .sort((a, b) => a.lengthInMetres - b.lengthInMetres)[0];
}

export function moor(boat: string, lengthInMetres: number) {
  const berth = findBerth(lengthInMetres);
  if (berth) berth.boat = boat;
  return berth;
}

export function castOff(boat: string) {
  const berth = berths.find((one) => one.boat === boat);
  if (berth) berth.boat = null;
}
`;

/**
 * Paths are relative to the new folder. The script below commits each of these files by its name,
 * so a file that is renamed here must be renamed there.
 */
const FILES = {
  'berths.ts': BERTHS,
  'README.md': '# Harbour\n\nWhich boat lies where.\n',
  'wind.ts':
    "export const directions = ['north', 'east', 'south', 'west'];\n\nexport const isStorm = (beaufort: number) => beaufort > 8;\n",
  'prices.md': '| length | a night |\n|---|---|\n| 12 m | 18 |\n| 24 m | 35 |\n',
};

/** Makes a history with a merged branch, an unmerged one, and a commit that the remote doesn't have. */
const HISTORY = `git init --quiet --initial-branch=main
git config user.name 'Vorn agent'
git config user.email agent@vorn.example
git config commit.gpgsign false
at() {
  export GIT_COMMITTER_DATE="@$(($(date +%s) - $1 * 3600)) +0000"
  export GIT_AUTHOR_DATE="$GIT_COMMITTER_DATE"
}
save() {
  at "$1"
  git add "$2" && git commit --quiet -m "$3"
}
save 90 README.md 'Say what this is'
save 70 berths.ts 'Give every boat a berth'
git checkout --quiet -b weather
save 50 wind.ts 'Know a storm when there is one'
git checkout --quiet main
save 40 prices.md 'Name the prices'
at 30
git merge --quiet --no-ff -m 'Merge the weather' weather
git checkout --quiet -b lights
at 20
git commit --quiet --allow-empty -m 'Plan the lights on the pier'
git checkout --quiet main
git remote add origin https://git.example/harbour
git update-ref refs/remotes/origin/main main
git branch --quiet --set-upstream-to origin/main
echo 'Ask for Ada at the pier.' >> README.md
save 2 README.md 'Say whom to ask'`;

/** Shows the repository in which the thread works, or makes one. The message may name another device. */
export const showRepository: Scenario = async (conversation) => {
  const { devices, threads, userId, threadId } = conversation.place;
  const words = conversation.message.split(/\s+/);
  // The slug has to stand as a word of its own in the same case: "repository worker" finds the
  // device "worker", but "repository worker," doesn't.
  const named = devices.records.list(userId).find(({ slug }) => words.includes(slug));
  // Comes before the first command, so that the search for a repository happens on the named
  // device.
  if (named) threads.settle(userId, threadId, named.device_id, '~');

  const found = await bash(conversation, 'git rev-parse --show-toplevel', 'Is there a repository?');
  // Git fails outside a repository, so any outcome but success is taken to mean that there is
  // none.
  if (found.outcome !== 'success') await makeRepository(conversation);
  await conversation.callTool('open', { reference: '.' }, 'Have a look.');
  await conversation.say('What is not committed yet stands under its changes.');
};

async function makeRepository(conversation: Conversation) {
  const { threads, userId, threadId } = conversation.place;
  // Turns a failed call into an error, which ends the scenario before later steps build on
  // something that isn't there. Trimming removes the line break after the path that "pwd" prints.
  const must = async (answer: Promise<ToolAnswer>) => {
    const { outcome, text } = await answer;
    if (outcome !== 'success') throw new GatewayError(502, 'TOOL_FAILED', text);
    return text.trim();
  };
  const run = (command: string, why: string) => must(bash(conversation, command, why));
  const write = (path: string, content: string) => must(conversation.callTool('write_file', { path, content }, ''));
  const edit = (path: string, old_string: string, new_string: string) =>
    must(conversation.callTool('edit_file', { path, old_string, new_string }, ''));

  const folder = await run('cd "$(mktemp -d harbour-XXXXXX)" && pwd', 'No, so I make one.');
  // Moves the thread into the new folder. The "cd" above holds only for its own command, and the
  // relative paths from here on need the folder.
  threads.settle(userId, threadId, String(conversation.device?.device_id), folder);
  for (const [path, content] of Object.entries(FILES)) await write(path, content);
  await run(HISTORY, 'That is worth some commits.');

  // One file for each kind of change.
  await edit('berths.ts', 'COUNT = 24', 'COUNT = 36');
  // A second change far from the first, so that the file's diff has two separate parts.
  await edit('berths.ts', 'export const isFree =', 'const isFree =');
  // Never added to git, so it shows up as untracked.
  await write('queue.ts', 'export const waiting: string[] = [];\n');
  // Both commands also stage what they do, unlike the edits above. They work only on tracked
  // files, which is why wind.ts has to be back on main through the merge.
  await run('git mv wind.ts weather.ts && git rm --quiet prices.md', 'The prices stand at the pier.');
}
