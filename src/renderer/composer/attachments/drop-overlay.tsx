import { FilePlus2 } from 'lucide-react';

/** Covers the input box while files are dragged over it. */
export const DropOverlay = () => (
  <div className="border-line-strong text-medium text-highlight rounded-medium pointer-events-none absolute inset-1.5 z-1 flex items-center justify-center gap-2 border border-dashed">
    <FilePlus2 size={16} />
    Drop to attach
  </div>
);
