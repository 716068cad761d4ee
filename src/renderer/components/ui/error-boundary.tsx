import { CircleSlash } from 'lucide-react';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Blank } from './blank';

interface ErrorBoundaryProps {
  /** The beginning of the line in the log. */
  report: string;
  /** Shown in place of what can't be drawn. */
  fallback: ReactNode;
  children: ReactNode;
}

/** Catches errors while its children are drawn. Tries again when they are others, or with a new key. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error(this.props.report, error, componentStack);
  }

  override componentDidUpdate({ children }: ErrorBoundaryProps, { hasFailed }: { hasFailed: boolean }) {
    if (hasFailed && children !== this.props.children) this.setState({ hasFailed: false });
  }

  override render() {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}

/** Shows a note in place of a view that can't be drawn, and leaves everything around it usable. */
export const Contained = ({ children }: { children: ReactNode }) => (
  <ErrorBoundary report="[window] a view can't be drawn:" fallback={CANT_BE_SHOWN}>
    {children}
  </ErrorBoundary>
);

const CANT_BE_SHOWN = <Blank icon={CircleSlash}>This can't be shown here.</Blank>;
