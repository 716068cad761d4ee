/** Also with Caps Lock on, which makes it an "S". */
export const isSaveKey = ({
  key,
  ctrlKey,
  metaKey,
  shiftKey,
}: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'shiftKey'>) =>
  key.toLowerCase() === 's' && (ctrlKey || metaKey) && !shiftKey;
