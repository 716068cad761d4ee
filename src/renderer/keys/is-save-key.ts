import { latinLetter } from './latin-letter';

type Press = Pick<KeyboardEvent, 'keyCode' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

/** Whether the press is Ctrl+S or ⌘S. */
export const isSaveKey = (press: Press) =>
  latinLetter(press) === 's' && (press.ctrlKey || press.metaKey) && !press.shiftKey;
