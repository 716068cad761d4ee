import { LongText } from '../../components/ui/long-text';

/** The spacing of a sentence that stands below the header's text. */
const SENTENCE = 'py-2.5 pr-3 pl-9';

interface ToolErrorBodyProps {
  result: string | null;
  /** The message for a call that doesn't say what went wrong. */
  fallback: string;
  /** Sets the spacing. */
  className?: string;
}

export const ToolErrorBody = ({ result, fallback, className = SENTENCE }: ToolErrorBodyProps) => (
  <div className={`text-normal text-primary ${className}`}>
    <LongText text={result?.trim() ? result : fallback} />
  </div>
);

interface EmptyRowProps {
  label: string;
  /** Sets the spacing. */
  className?: string;
}

/** Says that there is nothing to show. */
export const EmptyRow = ({ label, className = SENTENCE }: EmptyRowProps) => (
  <p className={`text-normal text-muted ${className}`}>{label}</p>
);
