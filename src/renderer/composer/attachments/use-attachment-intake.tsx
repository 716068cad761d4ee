import { type ClipboardEvent, type DragEvent, useRef, useState } from 'react';
import { useStore } from '../../store/app-store';
import { addFiles } from '../../store/composer/attached-files';

/** In characters. Longer texts become attachments when they are pasted. */
const PASTE_TEXT_THRESHOLD = 1000;

/**
 * Takes files and long texts into a composer: dropped on its box, pasted into its editor, or picked. `onAttached` gives
 * the editor the focus again.
 */
export function useAttachmentIntake(slot: string, { onAttached }: { onAttached(): void }) {
  const [isDraggedOver, setIsDraggedOver] = useState(false);
  const picker = useRef<HTMLInputElement>(null);

  const onDragOver = (event: DragEvent) => {
    if (!hasFiles(event)) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
    setIsDraggedOver(true);
  };
  const onDragLeave = (event: DragEvent<HTMLElement>) => {
    if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setIsDraggedOver(false);
  };
  const onDrop = (event: DragEvent) => {
    if (!hasFiles(event)) return;
    event.preventDefault();
    setIsDraggedOver(false);
    addFiles(slot, [...event.dataTransfer.files]);
    onAttached();
  };

  const onPaste = (event: ClipboardEvent) => {
    const { items } = event.clipboardData;
    const image = [...items].find(({ type }) => type.startsWith('image/'))?.getAsFile();
    const text = event.clipboardData.getData('text/plain');
    if (image && !isPictureOfText(event.clipboardData))
      addFiles(slot, [new File([image], `pasted-image-${Date.now()}.jpg`, { type: image.type })]);
    else if (text.length >= PASTE_TEXT_THRESHOLD) useStore.getState().addTextAttachment(slot, text);
    else return;
    event.preventDefault();
  };

  return {
    isDraggedOver,
    boxProps: { onDragOver, onDragLeave, onDrop },
    onPaste,
    pickFiles: () => picker.current?.click(),
    fileInput: (
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        onChange={({ currentTarget }) => {
          addFiles(slot, [...(currentTarget.files ?? [])]);
          currentTarget.value = ''; // else picking the same file again would change nothing
          onAttached();
        }}
      />
    ),
  };
}

/** True for a picture that shows the copied text itself, as spreadsheets and word processors add it. */
function isPictureOfText(data: DataTransfer) {
  const { body } = new DOMParser().parseFromString(data.getData('text/html'), 'text/html');
  return [body.textContent, data.getData('text/plain')].every((text) => text.trim());
}

const hasFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes('Files');
