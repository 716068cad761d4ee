/*
 * Puts an `EditorSession` between a person who types at a cursor and a disk that others change,
 * with delays and lost calls on the way. `open` builds the three and records what the session
 * reports through its callbacks. The clock is fake and moves only by `pass`, so `sync`, `flush`
 * and `close` are started with `void` and then given time. One test plays 200 random games and
 * compares words; the others pin down single cases of merging, saving, closing and undoing.
 */
import { diffTexts } from '@vorn/client-core/text/diff-texts';
import { createDice } from '@vorn/client-core/text/test-dice';
import { movedOffset } from '@vorn/client-core/text/text-changes';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EditorSession } from './editor-session';
import { createTestFile } from './test-file';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The async variant also lets promise callbacks run between timers, which the session needs since
 * its reads and writes wait for each other.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/**
 * `seed` is what the session starts from before its first read. `flags` holds the latest report of
 * `onFlags`, while `failures` counts only saves asked for by `flush`.
 */
function open(text: string | null, { seed = text ?? '', autoSave = true } = {}) {
  const disk = createTestFile(text);
  const flags = { unsaved: false, conflicted: false, failures: 0 };
  const session = new EditorSession({
    file: disk.file,
    seedText: seed,
    autoSave,
    onFlags: (unsaved, conflicted) => Object.assign(flags, { unsaved, conflicted }),
    onSaveFailed: () => {
      flags.failures += 1;
    },
  });
  /** Edits the way a text area does. */
  const person = {
    cursor: 0,
    // Replaces the `erase` characters before the cursor by `text`. With the cursor at 5 in "count
    // = 10", `put('er')` gives "counter = 10" and cursor 7. The cursor moves even if the session
    // refuses the edit.
    put(text: string, erase = 0) {
      const { buffer } = session.getSnapshot();
      const start = person.cursor - erase;
      const before = { start: person.cursor, end: person.cursor };
      person.cursor = start + text.length;
      const after = { start: person.cursor, end: person.cursor };
      // `edit` calls the subscriber below before it returns. Without this mark, the cursor that
      // was just set would be moved a second time.
      isOwn = true;
      session.edit(buffer.slice(0, start) + text + buffer.slice(before.end), { before, after });
      isOwn = false;
    },
    undo() {
      isOwn = true;
      person.cursor = session.undo()?.start ?? person.cursor;
      isOwn = false;
    },
  };
  let isOwn = false;
  let shown = session.getSnapshot().buffer;
  session.subscribe(() => {
    const { buffer } = session.getSnapshot();
    // A change from elsewhere carries the cursor along. `shown` is updated after own edits too, so
    // the diff holds just the latest change.
    if (!isOwn) person.cursor = movedOffset(diffTexts(shown, buffer), person.cursor);
    shown = buffer;
  });
  return { disk, session, flags, person };
}

const WORDS = /[a-z]+\d+/g;

/** Lets a person and others write over a bad network, each with words that nobody else writes. */
async function play(seed: number) {
  const roll = createDice(seed);
  const lineEnd = roll(2) === 0 ? '\r\n' : '\n';
  const lines = Array.from({ length: 12 }, (_, i) => `- base${i} alike alike`);
  const { disk, session, person } = open(lines.join(lineEnd) + (roll(2) === 0 ? lineEnd : ''));
  // The person's steps that still hold. An undo takes the last one off, so a word whose erasing
  // was undone is expected again.
  const done: { word: string; isThere: boolean }[] = [];
  const others: string[] = [];
  let isNetworkBad = false;
  disk.delayMs = () => roll(isNetworkBad ? 4000 : 100);
  disk.fate = () =>
    (isNetworkBad ? (['answered', 'never-arrives', 'answer-lost', 'late'] as const)[roll(4)] : null) ?? 'answered';

  for (let turn = 0; turn < 40; turn++) {
    const { buffer } = session.getSnapshot();
    const action = roll(8);
    if (action < 3) {
      // Matches the empty places before a space, a line feed or the end, so no word is typed into
      // the middle of another. In "- base0 alike" these are 1, 7 and 13.
      const ends = [...buffer.matchAll(/(?= |\n|$)/g)].map(({ index }) => index);
      person.cursor = ends[roll(ends.length)] ?? 0;
      const word = `p${turn}`;
      for (const letter of ` ${word}`) {
        person.put(letter);
        await pass(roll(2) === 0 ? 0 : roll(400));
      }
      done.push({ word, isThere: true });
    } else if (action === 3) {
      const word = `base${roll(12)}`;
      // `\b` keeps `base1` from finding `base10`. A word that was erased earlier gives -1, and
      // nothing is recorded.
      const at = buffer.search(new RegExp(`${word}\\b`));
      if (at >= 0) {
        person.cursor = at + word.length;
        person.put('', word.length);
        done.push({ word, isThere: false });
      }
    } else if (action === 4) {
      if (done.pop()) person.undo();
    } else if (action < 7) {
      const word = `o${turn}`;
      const there = (disk.text ?? '').split(lineEnd);
      const line = roll(there.length);
      const old = others[roll(others.length * 2)];
      if (old && disk.text?.includes(old)) {
        disk.put(disk.text.replace(new RegExp(`${old}\\b`), word));
        others.splice(others.indexOf(old), 1);
      } else if (roll(2) === 0) disk.put(there.with(line, `${there[line]} ${word}`).join(lineEnd));
      else disk.put(there.toSpliced(line, 0, word).join(lineEnd));
      others.push(word);
    } else {
      isNetworkBad = !isNetworkBad;
    }
    await pass(600 + roll(2000));
    if (roll(3) === 0) void session.sync();
  }
  isNetworkBad = false;
  // A minute outlasts the longest retry wait of 15 seconds. The sync then fetches what others
  // wrote last, and the second minute lets the merged text be saved.
  await pass(60_000);
  void session.sync();
  await pass(60_000);

  const { buffer, saveState, conflicted } = session.getSnapshot();
  const gone = new Set(done.flatMap(({ word, isThere }) => (isThere ? [] : [word])));
  const own = done.flatMap(({ word, isThere }) => (isThere ? [word] : []));
  const base = lines.map((_, i) => `base${i}`).filter((word) => !gone.has(word));
  // Sorted lists ignore where a word ended up, but catch one that is lost or doubled. The disk
  // must keep its own line ends, while the buffer has line feeds only.
  return {
    found: { words: (buffer.match(WORDS) ?? []).toSorted(), disk: disk.text, saveState, conflicted },
    expected: {
      words: [...own, ...base, ...others].toSorted(),
      disk: buffer.replaceAll('\n', lineEnd),
      saveState: 'synced',
      conflicted: false,
    },
  };
}

test('nobody loses a word, whoever writes when, and whatever the network does', async () => {
  for (let seed = 1; seed <= 200; seed++) {
    const { found, expected } = await play(seed);
    expect(found, `seed ${seed}`).toEqual(expected);
  }
});

test.each(['sync', 'flush'] as const)(
  'a word that both have changed is kept, and saved once the person has seen that (%s)',
  async (find) => {
    const { disk, session, flags, person } = open('count = 10\nend', { autoSave: false });
    person.cursor = 5;
    person.put('er');
    disk.put('total = 12\nend');
    // Neither way may write yet. `flush` took its snapshot before the conflict was known, so the
    // save stops, without counting as failed. In the merge "counter" wins over "total", while the
    // 12 of the others replaces 10.
    void session[find]();
    await pass(500);
    expect(session.getSnapshot()).toMatchObject({ buffer: 'counter = 12\nend', conflicted: true });
    expect(flags).toEqual({ unsaved: true, conflicted: true, failures: 0 });
    expect(disk.text).toBe('total = 12\nend');
    // This time the snapshot that `flush` takes says `conflicted`, which permits the write.
    void session.flush();
    await pass(500);
    expect(disk.text).toBe('counter = 12\nend');
    expect(flags).toMatchObject({ unsaved: false, conflicted: false });
  },
);

test('a file that comes back as it was takes what was typed last', async () => {
  const { disk, session, person } = open('a');
  void session.sync();
  await pass(500);
  person.put('b');
  const { read } = disk.file;
  disk.file.read = async () => ({ variant: 'not_found' });
  void session.sync();
  await pass(2000);
  expect([disk.text, session.getSnapshot().missing]).toEqual(['a', true]);
  disk.file.read = read;
  void session.sync();
  await pass(2000);
  expect(disk.text).toBe('ba');
});

test('while saves fail, the text counts as unsaved, and they go on until it is there', async () => {
  const { disk, session, flags, person } = open('a');
  disk.delayMs = () => 20_000;
  person.put('b');
  // The save starts after 800 ms and counts as failed 5000 ms later, at 5800 ms: not yet at 5000,
  // but at 6000.
  await pass(5000);
  expect(flags.unsaved).toBe(false);
  await pass(1000);
  expect(flags.unsaved).toBe(true);

  disk.delayMs = () => 50;
  disk.fate = () => 'never-arrives';
  await pass(60_000);
  expect(flags).toEqual({ unsaved: true, conflicted: false, failures: 0 });
  void session.flush();
  await pass(500);
  expect(flags.failures).toBe(1);
  await pass(120_000);
  // The waits between tries grow from 2 to 4, 8 and then 15 seconds, so three minutes of failing
  // take few calls.
  expect(disk.calls.length).toBeLessThan(30);
  person.put('c');
  disk.fate = () => 'answered';
  await pass(16_000);
  expect([disk.text, flags.unsaved]).toEqual(['bca', false]);
});

test.each([
  ['a lone CR', 'a\rb', false],
  ['two kinds of line ends', 'a\r\nb\n', false],
  ['bytes that are no text', 'a\ufffdb', false],
  ['more lines than are read at once', 'a\n'.repeat(5001), false],
  ['as many lines as are read at once', 'a\r\n'.repeat(5000), true],
])('a file with %s is only changed if nothing gets lost', async (_, text, isEditable) => {
  const { disk, session, person } = open(text);
  person.put('x');
  void session.flush();
  await pass(500);
  // Both values hang on one flag: a file that could not be written back exactly stays as it was
  // and is closed to edits, while in the last case the x arrives.
  expect([disk.text === text, session.getSnapshot().editable]).toEqual([!isEditable, isEditable]);
});

test('nothing is typed into a file that a save has made too long to be read back, with its carriage returns', async () => {
  // 2000 lines of 98 letters and two line-end characters make 200,000, which can still be edited.
  // Four more are too many, although the buffer, without carriage returns, has only 198,004.
  const { disk, session, person } = open(`${'x'.repeat(98)}\r\n`.repeat(2000));
  person.put('last');
  await pass(2000);
  person.put('lost');
  expect(session.getSnapshot()).toMatchObject({ saveState: 'synced', editable: false });
  expect(disk.text).toHaveLength(200_004);
});

test('a text that has become too long counts as saved once the disk has it, though no answer told so', async () => {
  const { disk, session, person } = open('a');
  disk.fate = () => (disk.calls.at(-1) === 'write' ? 'answer-lost' : 'answered');
  person.put(`${'x'.repeat(99)}\n`.repeat(2001));
  await pass(60_000);
  expect(disk.text).toBe(session.getSnapshot().buffer);
  expect(session.getSnapshot()).toMatchObject({ saveState: 'synced', stranded: false, editable: false });
});

test('a file that is gone keeps its text, and comes back when the person wants it', async () => {
  const { disk, session, flags, person } = open('a');
  void session.sync();
  await pass(500);
  person.put('b');
  disk.put(null);
  void session.sync();
  await pass(60_000);
  person.put('c');
  expect(session.getSnapshot()).toMatchObject({ buffer: 'ba', missing: true });
  expect([disk.text, flags.unsaved]).toEqual([null, true]);
  // `flush` remembers that the user saw the file as missing, which lets the save create it again.
  void session.flush();
  await pass(500);
  expect([disk.text, session.getSnapshot().missing, flags.unsaved]).toEqual(['ba', false, false]);
});

test('a file that has become something else is not written over, and takes what was typed once it is text again', async () => {
  const { disk, session, flags, person } = open('a\nb');
  void session.sync();
  await pass(500);
  disk.put('a\rb');
  // No `sync` follows, so it is the autosave that has to notice the changed file.
  person.put('x');
  await pass(60_000);
  expect(session.getSnapshot()).toMatchObject({ buffer: 'xa\nb', stranded: true, editable: false });
  expect([disk.text, flags.unsaved]).toEqual(['a\rb', true]);
  disk.put('a\nb\nc');
  void session.sync();
  await pass(2000);
  expect([disk.text, session.getSnapshot().editable]).toEqual(['xa\nb\nc', true]);
});

test('what was typed is saved after closing with autosave, and dropped without', async () => {
  for (const autoSave of [true, false]) {
    const { disk, session, flags, person } = open('a', { autoSave });
    person.put('b');
    disk.fate = () => 'never-arrives';
    // With autosave, closing saves at once and repeats the failed try after a wait, when calls are
    // answered again. Without it nothing is pending, so the session ends. The flags are cleared
    // either way.
    void session.close();
    await pass(1000);
    disk.fate = () => 'answered';
    await pass(60_000);
    expect([disk.text, flags.unsaved]).toEqual([autoSave ? 'ba' : 'a', false]);
  }
  const { disk, session, person } = open('a', { autoSave: false });
  person.put('b');
  // This save is still waiting for its turn when `close` is called, and is completed even without
  // autosave.
  void session.flush();
  void session.close();
  await pass(1000);
  expect(disk.text).toBe('ba');
});

test('letters that follow each other quickly are undone together, and a pause begins anew', async () => {
  const { session, person } = open('');
  for (const [text, pauseMs] of [
    ['a', 100],
    ['b', 100],
    ['c', 1000],
    ['d', 0],
  ] as const) {
    person.put(text);
    await pass(pauseMs);
  }
  const shown = () => session.getSnapshot().buffer;
  person.undo();
  expect(shown()).toBe('abc');
  expect(session.undo()).toEqual({ start: 0, end: 0 });
  expect(shown()).toBe('');
  session.redo();
  expect(shown()).toBe('abc');
  person.cursor = 3;
  person.put('x');
  person.put('', 1);
  // Typing x has dropped the "d" that could have been redone. Typing and erasing x comes to
  // nothing, so the single undo below goes from "abc" straight to the empty text.
  expect([session.redo(), shown()]).toEqual([null, 'abc']);
  session.undo();
  expect(shown()).toBe('');
});
