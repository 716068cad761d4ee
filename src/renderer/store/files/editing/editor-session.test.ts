import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EditorSession } from './editor-session';
import { createDice } from './test-dice';
import { createTestDisk } from './test-disk';
import { translateCursor } from './translate-cursor';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

function open(text: string | null, { seed = text ?? '', autoSave = true } = {}) {
  const disk = createTestDisk(text);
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
  /** As a text area does it. */
  const person = {
    cursor: 0,
    put(text: string, erase = 0) {
      const { buffer } = session.getSnapshot();
      const start = person.cursor - erase;
      const before = { start: person.cursor, end: person.cursor };
      person.cursor = start + text.length;
      const after = { start: person.cursor, end: person.cursor };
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
    if (!isOwn) person.cursor = translateCursor(shown, buffer, person.cursor);
    shown = buffer;
  });
  return { disk, session, flags, person };
}

const WORDS = /[a-z]+\d+/g;

/** A person and others write words that nobody else writes, over a bad network. */
async function play(seed: number) {
  const roll = createDice(seed);
  const lineEnd = roll(2) === 0 ? '\r\n' : '\n';
  const lines = Array.from({ length: 12 }, (_, i) => `- base${i} alike alike`);
  const { disk, session, person } = open(lines.join(lineEnd) + (roll(2) === 0 ? lineEnd : ''));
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
  await pass(60_000);
  void session.sync();
  await pass(60_000);

  const { buffer, saveState, conflicted } = session.getSnapshot();
  const gone = new Set(done.flatMap(({ word, isThere }) => (isThere ? [] : [word])));
  const own = done.flatMap(({ word, isThere }) => (isThere ? [word] : []));
  const base = lines.map((_, i) => `base${i}`).filter((word) => !gone.has(word));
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
