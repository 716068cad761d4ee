import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../app-store';
import { reachability } from '../gateway/reachability';
import { finishAllSaves } from '../leaving/last-saves';
import { sessionStateDefaults } from '../sign-in/session-defaults';
import { openTestWindow } from '../test-window';
import type { SaveText } from './text-saves';
import { useAutoSave } from './use-auto-save';

interface Save {
  place: string;
  text: string;
  known: readonly string[];
  answer(isStored: boolean): void;
}

const saves: Save[] = [];

function Field({ place, stored, save }: { place: string; stored: string; save?: SaveText }) {
  const waitForAnswer: SaveText = (text, known) => new Promise((answer) => saves.push({ place, text, known, answer }));
  const { value, onChange, onBlur } = useAutoSave(`description:${place}`, stored, save ?? waitForAnswer);
  return <input aria-label="text" value={value} onChange={({ target }) => onChange(target.value)} onBlur={onBlur} />;
}

async function openField(stored = 'old', save?: SaveText) {
  openTestWindow({ store: useStore });
  saves.length = 0;
  const screen = await render(<Field place="a" stored={stored} save={save} />);
  const field = screen.getByRole('textbox');
  const show = (place: string, text: string) => screen.rerender(<Field place={place} stored={text} save={save} />);
  onTestFinished(() => {
    for (const { answer } of saves) answer(true);
    useStore.setState(sessionStateDefaults());
  });
  return { screen, field, show };
}

const isSaving = () =>
  Object.values(useStore.getState().unsavedTexts).some(({ state }) => state === 'due' || state === 'saving');
const sent = () => saves.map(({ place, text }) => `${place}: ${text}`);

test('saves once after a pause, once when the field is left, and not what was typed and taken back', async () => {
  const { field, show } = await openField();
  await field.click();
  document.execCommand('insertText', false, '!');
  document.execCommand('delete'); // at once: keys of the test's browser may come so late that the text is saved meanwhile
  await vi.waitUntil(() => !isSaving());
  await userEvent.fill(field, 'old12');
  await vi.waitUntil(() => saves.length > 0);
  expect(sent()).toEqual(['a: old12']);
  await show('a', 'old12');
  saves[0]?.answer(true);
  await vi.waitUntil(() => !isSaving());
  await userEvent.type(field, '3');
  await userEvent.tab();
  expect(saves).toHaveLength(2);
  saves[1]?.answer(true);
  await vi.waitUntil(() => !isSaving());
  expect(sent()).toEqual(['a: old12', 'a: old123']);
});

test('each place keeps its own text, also in a field that stays in focus', async () => {
  const { field, show } = await openField();
  await userEvent.type(field, '1');
  await show('b', 'other');
  await expect.element(field).toHaveValue('other');
  await vi.waitUntil(() => saves.length > 0);
  saves[0]?.answer(false);
  await vi.waitUntil(() => !isSaving());
  await userEvent.type(field, '2');
  await show('a', 'old');
  await expect.element(field).toHaveValue('old1');
  await vi.waitUntil(() => saves.length > 2); // tried again, since nobody else has changed the text
  expect(sent()).toEqual(['a: old1', 'b: other2', 'a: old1']);
});

test('what could not be saved is there again, and is saved anew as a change of the text on which it is based', async () => {
  const { screen, field } = await openField();
  await userEvent.type(field, '1');
  await screen.unmount();
  await vi.waitUntil(() => saves.length > 0);
  saves[0]?.answer(false);
  await vi.waitUntil(() => !isSaving());
  const back = await render(<Field place="a" stored="by others" />);
  await expect.element(back.getByRole('textbox')).toHaveValue('old1');
  await vi.waitUntil(() => saves.length > 1);
  expect(saves.map(({ text, known }) => [text, known])).toEqual([
    ['old1', ['old']],
    ['old1', ['old', 'old1']],
  ]);
});

test('after an outage, all texts are saved, whatever is in view', async () => {
  const { show, field } = await openField();
  for (const place of ['a', 'b']) {
    await show(place, 'old');
    await userEvent.type(field, '1');
    await vi.waitUntil(() => saves.at(-1)?.place === place);
    saves.at(-1)?.answer(false);
    await vi.waitUntil(() => !isSaving());
  }
  saves.length = 0;
  reachability.noteOutage();
  reachability.tellOfAnswer();
  await vi.waitUntil(() => saves.length > 1);
  expect(sent().sort()).toEqual(['a: old1', 'b: old1']);
});

test('after an outage, a text waits until another window has saved its own in the same place', async () => {
  const { field } = await openField();
  await userEvent.type(field, '1');
  await vi.waitUntil(() => saves.length > 0);
  saves[0]?.answer(false);
  await vi.waitUntil(() => !isSaving());
  const other = Promise.withResolvers<void>();
  void navigator.locks.request('description:a', () => other.promise);
  reachability.noteOutage();
  reachability.tellOfAnswer();
  await vi.waitUntil(async () => (await navigator.locks.query()).pending?.length);
  expect(saves).toHaveLength(1);
  other.resolve();
  await vi.waitUntil(() => saves.length > 1);
});

test('a field follows what others write, even in focus, unless it holds something unsaved', async () => {
  const { field, show } = await openField();
  await field.click();
  await show('a', 'by others');
  await expect.element(field).toHaveValue('by others');
  await userEvent.type(field, ' ');
  await vi.waitUntil(() => saves.length > 0);
  await show('a', 'by more');
  await expect.element(field).toHaveValue('by others ');
  saves[0]?.answer(true);
  await expect.element(field).toHaveValue('by more');
});

test('a space before the next word stays, though it is not stored', async () => {
  const { field, show } = await openField('', (text) => Promise.resolve(text !== ''));
  await userEvent.fill(field, 'Ferry ');
  await show('a', 'Ferry');
  await vi.waitUntil(() => !isSaving());
  await expect.element(field).toHaveValue('Ferry ');
  await userEvent.tab();
  await expect.element(field).toHaveValue('Ferry');
  await field.click();
  await expect.element(field).toHaveValue('Ferry');
});

test('a text that is nothing to store stays until the field is left', async () => {
  const { field } = await openField('old', () => null);
  await userEvent.fill(field, '');
  await vi.waitUntil(() => useStore.getState().unsavedTexts['description:a']?.state === 'declined');
  await expect.element(field).toHaveValue('');
  await userEvent.tab();
  await expect.element(field).toHaveValue('old');
});

test.each(['Ask about the ', ''])('a look into another window saves “%s”, and leaves it in its field', async (text) => {
  const { field, show } = await openField('old', (text) => (text ? Promise.resolve(true) : null));
  await userEvent.fill(field, text);
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  field.element().dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
  await vi.waitUntil(() => !isSaving(), { timeout: 500 }); // sooner than after a pause
  await show('a', text.trim() || 'old');
  hasFocus.mockRestore();
  await expect.element(field).toHaveValue(text);
  await userEvent.tab();
  await expect.element(field).toHaveValue(text.trim() || 'old');
});

test('of two saves the later holds, and a window that closes waits for it', async () => {
  const { field } = await openField();
  await userEvent.type(field, '1');
  void finishAllSaves();
  await vi.waitUntil(() => saves.length > 0);
  await userEvent.type(field, '2');
  const finished = vi.fn();
  void finishAllSaves()?.then(finished);
  saves[0]?.answer(true);
  await vi.waitUntil(() => saves.length > 1);
  expect(finished).not.toHaveBeenCalled();
  await expect.element(field).toHaveValue('old12');
  saves[1]?.answer(true);
  await vi.waitUntil(() => finished.mock.calls.length > 0);
  expect(finishAllSaves()).toBeNull();
  expect(sent()).toEqual(['a: old1', 'a: old12']);
});
