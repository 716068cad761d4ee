/** Whether the press is Ctrl+S or ⌘S. With Caps Lock on, its key is "S". */
export const isSaveKey = ({
  key,
  ctrlKey,
  metaKey,
  shiftKey,
}: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'shiftKey'>) =>
  key.toLowerCase() === 's' && (ctrlKey || metaKey) && !shiftKey;
