import { parseRefToken } from '@vorn/gateway-api/markers';
import { scanInline } from './scan-inline';

/** Returns plain text: links become their words, and citations their keys. */
export const stripTitleLinks = (text: string) =>
  scanInline(scanInline(text, '[').map(textOf).join(''), '⟦')
    .map((part) => (part.type === 'citation' ? parseRefToken(part.text).key : part.text))
    .join('');

const textOf = ({ text }: { text: string }) => text;
