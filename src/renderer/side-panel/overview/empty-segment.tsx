import { Blank } from '../../components/ui/blank';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';

interface EmptySegmentProps {
  label: string;
  /** The gateway has answered. */
  isKnown: boolean;
}

/** Stands in place of an empty list. */
export const EmptySegment = ({ label, isKnown }: EmptySegmentProps) =>
  isKnown ? (
    <Blank>
      <p className="text-small">{label}</p>
    </Blank>
  ) : (
    <LoadingBlank />
  );
