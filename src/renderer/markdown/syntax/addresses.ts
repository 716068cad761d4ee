/** Ends an address, for the parser takes it for a space. It has no width, and is gone once the text is parsed. */
export const ADDRESS_END = '\uFEFF';

const PUNCTUATION = '“”、。〈-】！-／：-？';
/** Matches a bare address and the punctuation behind it. Those of links, as in "[a](https://a.b)", have an end. */
const ADDRESS_RE = new RegExp(String.raw`(?<!\]\(|<)(https?://[^\s<>()\`\\⟦${PUNCTUATION}]*)([${PUNCTUATION}]?)`, 'g');

/** Ends addresses as people do in Chinese, without a space: "见 https://a.b，谢谢". */
export const endAddresses = (text: string) =>
  text.replace(ADDRESS_RE, (all, address: string, next: string) => (next ? address + ADDRESS_END + next : all));
