import { useEffect, useState } from 'react';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';

const PLACEHOLDERS = [
  'vorn everywhere!',
  'vorn at your service...',
  "let's build something...",
  'ask away...',
  'what are we making today?',
  "what's the plan?",
  "let's get to work...",
  'what can I help with?',
  'describe your task...',
  'how can I assist?',
];
/** For the thread of a subagent. */
export const SUBAGENT_PLACEHOLDER = 'Send follow-up with subagent';
const MS_PER_LETTER = 50;

/**
 * Returns a random placeholder, which stays the same while the component is mounted. `isTyped` lets it appear letter by
 * letter.
 */
export function usePlaceholder(isTyped: boolean): string {
  const [text] = useState(() => PLACEHOLDERS[Math.floor(Math.random() * PLACEHOLDERS.length)] ?? '');
  const [length, setLength] = useState(() => (isTyped && !prefersReducedMotion() ? 0 : text.length));
  useEffect(() => {
    if (length >= text.length) return;
    const timer = setTimeout(() => setLength(length + 1), MS_PER_LETTER);
    return () => clearTimeout(timer);
  }, [length, text]);
  return text.slice(0, length);
}
