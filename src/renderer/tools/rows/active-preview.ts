import { createContext, useContext } from 'react';

interface ActivePreview {
  /** Names the open preview; null while none is. */
  activeKey: string | null;
  activate(key: string | null): void;
}

/** Of the previews in a list of rows, one is open. */
export const ActivePreviewContext = createContext<ActivePreview>({ activeKey: null, activate() {} });

export const useActivePreview = () => useContext(ActivePreviewContext);
