/*
 * Keeps the unsent text and files of each composer under its key. An empty composer has no entry,
 * and the readers fill in an empty string or a shared empty list. Changes to files run through one
 * helper, which replaces lists instead of mutating them and leaves the state alone when nothing
 * changed. Uploads report back by composer key and file id, so they may finish after their image
 * is gone.
 */
import { areSame } from '@vorn/client-core/store/are-same';
import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';
import type { AttachedImage, ComposerFile, ImageUploadUpdate } from './composer-file';
import type { SentMessage } from './sent-messages';

type BySlot<Value> = Readonly<Record<string, Value>>;

/** What is in the composers and not sent yet, by composer key. */
export interface ComposerSlice {
  inputDrafts: BySlot<string>;
  attachedFilesBySlot: BySlot<readonly ComposerFile[]>;
  /** What was sent from them, until the gateway has it, in that order. */
  sentMessages: readonly SentMessage[];
  /** The composer in view takes the focus whenever this number grows. */
  chatComposerFocusGeneration: number;

  inputDraft(key: string): string;
  setInputDraft(key: string, text: string): void;
  attachedFiles(key: string): readonly ComposerFile[];
  addAttachment(key: string, file: ComposerFile): void;
  addTextAttachment(key: string, text: string): void;
  removeAttachedFile(key: string, fileId: string): void;
  setImageUploadStatus(key: string, fileId: string, update: ImageUploadUpdate): void;
  requestChatComposerFocus(): void;
}

/**
 * One frozen list for all empty composers: a selector gets the same reference each time, so it
 * doesn't look like a change.
 */
export const EMPTY_FILES: readonly ComposerFile[] = Object.freeze([]);

/**
 * The focus counter is not among these: spreading them over a state empties the composers without
 * setting the counter back.
 */
export const composerSessionDefaults = () => ({
  inputDrafts: {},
  attachedFilesBySlot: {},
  sentMessages: [],
});

export const createComposerSlice: AppSlice<ComposerSlice> = (set, get) => {
  const patchFiles = (key: string, patch: (files: readonly ComposerFile[]) => readonly ComposerFile[]) =>
    set((state) => {
      const bySlot = state.attachedFilesBySlot;
      const before = bySlot[key] ?? EMPTY_FILES;
      const files = patch(before);
      // Filtering and mapping make a new array even for an unknown id. Returning the same state
      // keeps zustand from notifying its subscribers.
      if (areSame(files, before)) return state;
      return { attachedFilesBySlot: files.length > 0 ? { ...bySlot, [key]: files } : withoutKey(bySlot, key) };
    });

  return {
    ...composerSessionDefaults(),
    chatComposerFocusGeneration: 0,

    inputDraft: (key) => get().inputDrafts[key] ?? '',
    setInputDraft: (key, text) =>
      set(({ inputDrafts }) => ({
        inputDrafts: text ? { ...inputDrafts, [key]: text } : withoutKey(inputDrafts, key),
      })),
    attachedFiles: (key) => get().attachedFilesBySlot[key] ?? EMPTY_FILES,
    addAttachment: (key, file) => patchFiles(key, (files) => [...files, file]),
    addTextAttachment: (key, text) =>
      get().addAttachment(key, { id: crypto.randomUUID(), kind: 'paste', name: `paste-${Date.now()}`, text }),
    removeAttachedFile: (key, fileId) => patchFiles(key, (files) => files.filter(({ id }) => id !== fileId)),
    setImageUploadStatus: (key, fileId, update) =>
      patchFiles(key, (files) =>
        files.map((file) => (file.id === fileId && file.kind === 'image' ? withUploadUpdate(file, update) : file)),
      ),
    requestChatComposerFocus: () =>
      set(({ chatComposerFocusGeneration }) => ({ chatComposerFocusGeneration: chatComposerFocusGeneration + 1 })),
  };
};

function withUploadUpdate(image: AttachedImage, update: ImageUploadUpdate): AttachedImage {
  // Only the fields common to every status are copied, so the `error` of a failed upload doesn't
  // survive a later success.
  const { id, kind, name, mimeType, bytes } = image;
  // An uploaded image without a new preview keeps the old one. `previewUrl` comes last in the
  // result because the update may hold it as undefined.
  const previewUrl = (update.status === 'uploaded' && update.previewUrl) || image.previewUrl;
  return { id, kind, name, mimeType, bytes, ...update, previewUrl };
}
