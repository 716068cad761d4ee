import { parseRefToken } from '@vorn/gateway-api/markers';
import { scanInline } from './scan-inline';

/** The text with what its links say and the keys of its citations, for places that show plain text. */
export const stripTitleLinks = (text: string) =>
  scanInline(scanInline(text, '[').map(textOf).join(''), '⟦')
    .map((part) => (part.type === 'citation' ? parseRefToken(part.text).key : part.text))
    .join('');

const textOf = ({ text }: { text: string }) => text;
