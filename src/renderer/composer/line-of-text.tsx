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
  <span ref={ref} className={`faded-line flex-1 ${className}`}>
    {inOneLine(text, MAX_CHARS)}
    {children}
  </span>
);
