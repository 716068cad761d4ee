export const isOpenInNewTabClick = ({ metaKey, ctrlKey }: Pick<MouseEvent, 'metaKey' | 'ctrlKey'>) =>
  metaKey || ctrlKey;
