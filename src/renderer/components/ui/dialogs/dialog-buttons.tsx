import type { ReactNode } from 'react';

/**
 * The last row of a dialog. In a low window it stays in view, and the content scrolls beneath it and fades there. A line
 * tells that the content goes on, since the fade may fall between two of its parts.
 */
export const DialogButtons = ({ children }: { children: ReactNode }) => (
  <div className="from-surface-modal scroll-line-b sticky -bottom-6 -mb-6 flex flex-wrap justify-end gap-2 bg-linear-to-t from-[calc(100%-20px)] to-transparent pt-5 pb-6">
    {children}
  </div>
);
