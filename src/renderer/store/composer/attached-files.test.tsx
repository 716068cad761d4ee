/*
 * Runs attachments through the real store and image preparation, and replaces just the network
 * request and the lookup of file paths. A test adds files to a composer, waits for the request
 * that `Upload` records, answers it by hand, and polls the store until the attachment has the
 * expected status. `uploads` is shared by the helpers and emptied before each test, so its length
 * counts the requests of the current test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { useStore } from '../app-store';
import { endSession } from '../session/running-session';
import { clearSession } from '../sign-in/end-sign-in';
import { openTestWindow } from '../test-window';
import { addFiles, removeAttachment, retryImageUpload } from './attached-files';
import { isReady } from './composer-file';

const SLOT = 'home';

/** What was uploaded so far. The test answers in the gateway's place. */
let uploads: Upload[] = [];

/**
 * Takes the place of XMLHttpRequest. `send` records the request and leaves it open until the test
 * calls `answer` or `onerror`. `abort` calls `onabort` at once, as code that waits for the request
 * would otherwise hang.
 */
class Upload {
  upload = {};
  status = 0;
  responseText = '';
  body?: Blob;
  isAborted = false;
  open() {}
  setRequestHeader() {}
  getResponseHeader = () => null;
  declare onload: () => void;
  declare onabort: () => void;
  declare onerror: () => void;
  send(body: Blob) {
    this.body = body;
    uploads.push(this);
  }
  abort() {
    this.isAborted = true;
    this.onabort();
  }
  answer(status: number, body: object) {
    this.status = status;
    this.responseText = JSON.stringify(body);
    this.onload();
  }
}

const ref = { blob_id: '00000000-0000-4000-8000-000000000001', name: 'a.png', mime_type: 'image/png', byte_size: 1 };

beforeEach(() => {
  uploads = [];
  vi.stubGlobal('XMLHttpRequest', Upload);
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  // An empty file gets an empty path, which `addReference` treats as a file that is not on this
  // machine.
  vi.spyOn(desktopBridge, 'getPathForFile').mockImplementation(async (file) =>
    file instanceof File && file.size > 0 ? `/home/ada/${file.name}` : '',
  );
  openTestWindow({ store: useStore });
  // Vitest runs the returned function after each test, so no mock or global reaches the next one.
  return () => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  };
});

/**
 * Encodes a real 3 by 2 image, because the preparation has to be able to decode it.
 */
async function picture(name = 'a.png') {
  const canvas = new OffscreenCanvas(3, 2);
  canvas.getContext('2d');
  return new File([await canvas.convertToBlob()], name, { type: 'image/png' });
}

const files = () => useStore.getState().attachedFiles(SLOT);
const only = () => files()[0] ?? expect.fail('Nothing is attached.');
const toasts = () => useStore.getState().toasts.map(({ title }) => title);
/**
 * `count` is the total since the test began, not the number of further requests. The poll wants
 * exactly that many, then returns the latest.
 */
const nextUpload = async (count = 1) => {
  await expect.poll(() => uploads.length).toBe(count);
  return uploads[count - 1] ?? expect.fail();
};

test('files are attached at once and in order, and ready when the gateway has the images', async () => {
  const image = await picture();
  addFiles(SLOT, [new File(['x'], 'notes.txt', { type: 'text/plain' }), image, new File(['%'], 'plan.pdf')]);
  expect(files()).toMatchObject([
    { kind: 'ref', name: 'notes.txt', size: 1, mimeType: 'text/plain' },
    { kind: 'image', name: 'a.png', status: 'uploading' },
    { kind: 'ref', name: 'plan.pdf', mimeType: null },
  ]);
  // Nothing is ready yet: the references wait for their paths and the image for its upload.
  expect(files().some(isReady)).toBe(false);

  const upload = await nextUpload();
  expect(files().map(isReady)).toEqual([true, false, true]);
  expect(files()[0]).toMatchObject({ path: '/home/ada/notes.txt' });
  upload.answer(200, ref);
  await expect.poll(() => files().every(isReady)).toBe(true);
  // `bytes` is the size of the prepared image that was sent, which replaces the size of the
  // original file.
  expect(files()[1]).toMatchObject({ ref, bytes: upload.body?.size, previewUrl: expect.stringMatching(/^blob:/) });
});

test('what cannot be attached goes, and a toast tells of images', async () => {
  // The first has an image type but no image in it, so its preparation fails with a toast. The
  // second is attached as a reference, finds no path, and goes with no more than a console
  // warning.
  addFiles(SLOT, [new File(['no image'], 'broken.png', { type: 'image/png' }), new File([], 'from a page.txt')]);
  expect(files()).toHaveLength(2);
  await expect.poll(files).toEqual([]);
  expect(toasts()).toEqual([`Couldn't add image "broken.png"`]);
});

test('an upload that failed says why, and sends the same bytes again', async () => {
  addFiles(SLOT, [await picture()]);
  const first = await nextUpload();
  first.answer(413, { detail: { code: 'TOO_LARGE', message: 'The disk is full.', retryable: false } });
  await expect.poll(only).toMatchObject({ status: 'failed', error: 'The disk is full.' });

  // Not awaited, since it settles only after the second answer. The status changes before its
  // first await, so the next line can check it directly.
  void retryImageUpload(SLOT, only().id);
  expect(only()).toMatchObject({ status: 'uploading' });
  const second = await nextUpload(2);
  // The retry reads the bytes back from the preview's address, so it needs neither the original
  // file nor a second preparation.
  expect(await second.body?.bytes()).toEqual(await first.body?.bytes());
  second.answer(200, ref);
  await expect.poll(only).toMatchObject({ status: 'uploaded' });
});

test('an upload that never gets an answer fails after three attempts, and says why', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0); // the shortest waits
  addFiles(SLOT, [await picture()]);
  for (const attempt of [1, 2, 3]) (await nextUpload(attempt)).onerror();
  await expect.poll(only).toMatchObject({ status: 'failed', error: "The gateway can't be reached." });
});

test('an image that was removed is not uploaded any further', async () => {
  addFiles(SLOT, [await picture(), await picture('b.png')]);
  await expect.poll(() => uploads.length).toBeGreaterThan(0);
  for (const { id } of files()) removeAttachment(SLOT, id);
  const begun = uploads.length; // b.png may be among them
  expect(uploads.every(({ isAborted }) => isAborted)).toBe(true);
  addFiles(SLOT, [await picture('c.png')]);
  await nextUpload(begun + 1); // prepared after b.png
  expect(files()).toMatchObject([{ name: 'c.png', status: 'uploading' }]);
  // Aborting a preparation makes it fail too, but `drop` finds no composer with the image and so
  // shows no toast.
  expect(toasts()).toEqual([]);
});

test('an image that takes for ever keeps no other waiting once it is removed', async () => {
  // Swallows the first message to the worker, so the preparation of a.png gets no answer. Later
  // messages go through as usual.
  const begin = vi.spyOn(Worker.prototype, 'postMessage').mockImplementationOnce(() => {});
  addFiles(SLOT, [await picture(), await picture('b.png')]);
  await expect.poll(() => begin.mock.calls.length).toBe(1);
  removeAttachment(SLOT, only().id);
  await nextUpload();
  expect(only()).toMatchObject({ name: 'b.png' });
});

test('whoever signs out leaves no picture behind', async () => {
  addFiles(SLOT, [await picture()]);
  await nextUpload();
  const [image] = files();
  if (image?.kind !== 'image') expect.fail();
  // A blob address can be fetched until it is revoked, so the same fetch shows both that the
  // preview existed and that it is gone.
  expect((await fetch(image.previewUrl)).ok).toBe(true);
  clearSession(useStore.setState);
  await expect(fetch(image.previewUrl)).rejects.toThrow();
});

test('an upload ends with the session', async () => {
  addFiles(SLOT, [await picture()]);
  const upload = await nextUpload();
  // The change of runtime aborts the request. Unlike a removed image, this one stays in the
  // composer and shows why it failed.
  endSession();
  expect(upload.isAborted).toBe(true);
  await expect.poll(only).toMatchObject({ status: 'failed', error: 'Not signed in' });
});

test('an upload finds its image in whichever composer it has come to', async () => {
  addFiles('newThread:1', [await picture()]);
  const upload = await nextUpload();
  // Moves the image while its request is open. The upload then has to look the composer up by the
  // file's id: it began in `newThread:1`, and its result must land in `home`.
  useStore.setState(({ attachedFilesBySlot: { 'newThread:1': moved = [] } }) => ({
    attachedFilesBySlot: { [SLOT]: moved },
  }));
  upload.answer(200, ref);
  await expect.poll(only).toMatchObject({ status: 'uploaded' });
});
