import { OctagonX } from 'lucide-react';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { RowIconSlot } from '../../tools/rows/tool-line';

/** Contains what goes wrong while one row is drawn. */
export class MessageErrorBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('[MessageErrorBoundary] message render failed:', error, componentStack);
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <p className="text-normal text-error-ink h-tool-row flex items-center gap-1.5">
        <RowIconSlot className="text-error-ink!">
          <OctagonX size={14} />
        </RowIconSlot>
        This message couldn’t be displayed.
      </p>
    );
  }
}
