import { ArrowRight, ArrowUp } from 'lucide-react';

/** What the send button does next: send the message, or go on to the next question. */
export const VARIANTS = {
  send: { icon: ArrowUp, tooltip: 'Send' },
  next: { icon: ArrowRight, tooltip: 'Next' },
};
