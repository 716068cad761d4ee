import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { useAttachmentIntake } from './use-attachment-intake';

const onAttached = vi.fn();
const box = page.getByRole('group');
const editor = page.getByRole('textbox');

function Box() {
  const { isDraggedOver, boxProps, onPaste, pickFiles, fileInput } = useAttachmentIntake('home', { onAttached });
  return (
    <fieldset {...boxProps}>
      {isDraggedOver && 'Drop to attach'}
      <textarea onPaste={onPaste} />
      <button type="button" onClick={pickFiles}>
        Attach files
      </button>
      {fileInput}
    </fieldset>
  );
}

const notes = new File(['x'], 'notes.txt');
const plan = new File(['%'], 'plan.pdf');
const picture = new File(['x'], 'image.png', { type: 'image/png' });
const attached = () =>
  useStore
    .getState()
    .attachedFiles('home')
    .map((file) => (file.kind === 'paste' ? file.text.length : file.name));

beforeEach(async () => {
  onAttached.mockReset();
  vi.spyOn(desktopBridge, 'getPathForFile').mockResolvedValue('/home/ada/file');
  openTestWindow({ store: useStore });
  await render(<Box />);
  return () => vi.restoreAllMocks();
});

function carry(...things: (File | string)[]) {
  const data = new DataTransfer();
  for (const thing of things) {
    if (typeof thing !== 'string') data.items.add(thing);
    else data.setData(thing.startsWith('<') ? 'text/html' : 'text/plain', thing);
  }
  return data;
}

function drag(type: string, dataTransfer: DataTransfer, to: Element | null = null) {
  const event = new DragEvent(type, { dataTransfer, relatedTarget: to, bubbles: true, cancelable: true });
  editor.element().dispatchEvent(event);
  return event.defaultPrevented;
}

test('files that are dropped are attached in order; texts are left to the editor', async () => {
  const files = carry(notes, plan);
  expect(drag('dragover', files)).toBe(true);
  await expect.element(box).toHaveTextContent('Drop to attach');
  drag('dragleave', files, page.getByRole('button').element());
  await expect.element(box).toHaveTextContent('Drop to attach');
  drag('dragleave', files, document.body);
  await expect.element(box).not.toHaveTextContent('Drop to attach');

  drag('dragover', files);
  expect(drag('drop', files)).toBe(true);
  await expect.element(box).not.toHaveTextContent('Drop to attach');
  expect(attached()).toEqual(['notes.txt', 'plan.pdf']);
  expect(onAttached).toHaveBeenCalledOnce();

  expect(drag('dragover', carry('A sentence'))).toBe(false);
  expect(drag('drop', carry('A sentence'))).toBe(false);
  await expect.element(box).not.toHaveTextContent('Drop to attach');
});

test.each([
  { what: 'a short text', pasted: ['x'.repeat(999)], isTaken: false, result: [] },
  { what: 'a long text', pasted: ['x'.repeat(1000)], isTaken: true, result: [1000] },
  {
    what: 'a picture with its address',
    pasted: ['https://example.org/a.png', '<img src="https://example.org/a.png">', picture],
    isTaken: true,
    result: [expect.stringMatching(/^pasted-image-\d+\.jpg$/)],
  },
  {
    what: 'a table with its picture',
    pasted: ['Ferry\t10:00', '<table><td>Ferry<td>10:00</table>', picture],
    isTaken: false,
    result: [],
  },
])('$what is pasted', ({ pasted, isTaken, result }) => {
  const event = new ClipboardEvent('paste', { clipboardData: carry(...pasted), bubbles: true, cancelable: true });
  editor.element().dispatchEvent(event);
  expect(event.defaultPrevented).toBe(isTaken);
  expect(attached()).toEqual(result);
});

test('files are picked, the same one again after it was removed', async () => {
  const input = document.querySelector('input[type=file]') as HTMLInputElement;
  const click = vi.spyOn(input, 'click').mockReturnValue();
  await page.getByRole('button', { name: 'Attach files' }).click();
  expect(click).toHaveBeenCalledOnce();
  for (const count of [1, 2]) {
    await userEvent.upload(input, notes);
    expect(attached()).toHaveLength(count);
    expect(input.value).toBe('');
  }
  expect(onAttached).toHaveBeenCalledTimes(2);
});
