import { OctagonX } from 'lucide-react';
import type { ReactNode } from 'react';
import { ErrorBoundary } from '../../components/ui/error-boundary';
import { RowIconSlot } from '../../tools/rows/tool-line';

/** Shows a note in place of a row that can't be drawn, so that all others still are. */
export const MessageErrorBoundary = ({ children }: { children: ReactNode }) => (
  <ErrorBoundary report="[MessageErrorBoundary] message render failed:" fallback={FAILED}>
    {children}
  </ErrorBoundary>
);

const FAILED = (
  <p className="text-normal text-error-ink h-tool-row flex items-center gap-1.5">
    <RowIconSlot className="text-error-ink!">
      <OctagonX size={14} />
    </RowIconSlot>
    This message couldn’t be displayed.
  </p>
);
