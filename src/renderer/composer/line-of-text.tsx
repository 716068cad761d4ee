import type { ReactNode, Ref } from 'react';
import { inOneLine } from '../components/ui/revealed-text';

/** No window is wide enough for more, and a line of a megabyte would freeze it for seconds. */
const MAX_CHARS = 500;

interface LineOfTextProps {
  text: string;
  className?: string;
  ref?: Ref<HTMLSpanElement>;
  /** Comes after the text, on the same line. */
  children?: ReactNode;
}

/** The beginning of a text on one line, which fades at its end. */
export const LineOfText = ({ text, className = '', ref, children }: LineOfTextProps) => (
  <span
    ref={ref}
    className={`min-w-0 flex-1 overflow-hidden mask-r-from-[calc(100%-12px)] pr-3 whitespace-nowrap ${className}`}
  >
    {inOneLine(text, MAX_CHARS)}
    {children}
  </span>
);
